#include "vectorops/profile_curves.h"

#include "shell/services/not_built.h"

std::string ResolveBuiltinProfile(std::string_view name, int) { NotBuilt("ResolveBuiltinProfile"); return std::string(name); }
bool WriteProfileFile(int, std::string_view, float, float) { NotBuilt("WriteProfileFile"); return false; }
