#include "store/project_profiles.h"

#include "shell/services/file_handles.h"
#include "shell/services/not_built.h"
#include "shell/services/number_format.h"
#include "shell/services/program_texts.h"

// --- names ---------------------------------------------------------------------------------------

namespace {

constexpr int SmallestProfile = 18, SmallestRelief = 129;  // bytes; shorter files hold nothing

std::string InProject(const TFileName& name) { return ProjectFolder() + name.base + name.extension; }

std::string Resolve(std::string_view name, int smallest, bool mayComeLater)
{
    const auto parts = SplitFileName(name);
    if (parts.base.empty()) return {};
    const auto inside = InProject(parts);
    if (FileByteSize(inside) >= smallest || (parts.folder.empty() && mayComeLater)) return inside;
    return !parts.folder.empty() && FileByteSize(name) >= smallest ? std::string(name) : "";
}

std::string RelativeName(std::string_view name, std::string_view nameOfNone)
{
    const auto parts = SplitFileName(name);
    if (parts.base.empty()) return std::string(nameOfNone);
    return SystemPath(parts.folder) == SystemPath(ProjectFolder()) ? parts.base + parts.extension : std::string(name);
}

}  // namespace

std::string ProjectFolder() { return DataFolder + "PROJECT\\"; }

std::string ResolveProjectFile(std::string_view name)
{
    if (SplitFileName(name).base.empty()) InfoBox("Dateinamen\r\n" + std::string(name) + "\r\nnicht gefunden!");
    return Resolve(name, SmallestProfile, true);
}

std::string ResolveProjectReliefFile(std::string_view name) { return Resolve(name, SmallestRelief, false); }
std::string ProjectRelativeName(std::string_view name) { return RelativeName(name, ".PLI"); }
std::string ProjectRelativeReliefName(std::string_view name) { return RelativeName(name, ".HRL"); }

void DeleteProjectTempFile(bool created, bool accepted, std::string_view name)
{
    if (created && !accepted && !name.empty() && SystemPath(ExtractFileFolder(name)) == SystemPath(ProjectFolder())) DeleteFileIfThere(name);
}

std::string NextFreeProjectName(std::string_view name, int type)
{
    const bool nameless = name.empty() || name == "Standard.LG1" || ExtractFilePart(name, 'E') == ".000";       // .000: built-in profiles
    if (!nameless || (type != ProfileMirror && type != ProfileLine)) return std::string(name);
    std::string free;
    for (int number = 1; number <= 10000; number++) {
        free = ProjectFolder() + (type == ProfileMirror ? "SPIE" : "LINE") + ZeroPaddedLongText(number, 4) + ".PLI";
        if (!FileThere(free)) break;
    }
    return free;
}

std::string DefaultToolProfileFile(std::string_view, const TScreenRegion&, int) { NotBuilt("DefaultToolProfileFile"); return {}; }
std::string ResolveAndShowProfile(std::string_view, const TScreenRegion&) { NotBuilt("ResolveAndShowProfile"); return {}; }
std::string ChooseProjectFileByType(std::string_view, const TScreenRegion&, int) { NotBuilt("ChooseProjectFileByType"); return {}; }
bool GenerateProfileToVekAR2(int, float, float) { NotBuilt("GenerateProfileToVekAR2"); return false; }
