#include "store/project_profiles.h"

#include "shell/services/not_built.h"

std::string ProjectFolder() { NotBuilt("ProjectFolder"); return {}; }
std::string ResolveProjectFile(std::string_view) { NotBuilt("ResolveProjectFile"); return {}; }
std::string ResolveProjectReliefFile(std::string_view) { NotBuilt("ResolveProjectReliefFile"); return {}; }
std::string ProjectRelativeName(std::string_view) { NotBuilt("ProjectRelativeName"); return {}; }
std::string ProjectRelativeReliefName(std::string_view) { NotBuilt("ProjectRelativeReliefName"); return {}; }
void DeleteProjectTempFile(bool, bool, std::string_view) { NotBuilt("DeleteProjectTempFile"); }
std::string NextFreeProjectName(std::string_view, int) { NotBuilt("NextFreeProjectName"); return {}; }
std::string DefaultToolProfileFile(std::string_view, const TScreenRegion&, int) { NotBuilt("DefaultToolProfileFile"); return {}; }
std::string ResolveAndShowProfile(std::string_view, const TScreenRegion&) { NotBuilt("ResolveAndShowProfile"); return {}; }
std::string ChooseProjectFileByType(std::string_view, const TScreenRegion&, int) { NotBuilt("ChooseProjectFileByType"); return {}; }
bool GenerateProfileToVekAR2(int, float, float) { NotBuilt("GenerateProfileToVekAR2"); return false; }
