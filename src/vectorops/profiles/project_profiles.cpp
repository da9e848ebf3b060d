#include "vectorops/profiles/project_profiles.h"

#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "vectorops/profiles/profile_curves.h"
#include "vectorops/profiles/section_profiles.h"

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
    if (SplitFileName(name).base.empty()) InfoBox(GetProgramText(5563) + "\r\n" + std::string(name) + "\r\n" + GetProgramText(5564));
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

// --- profiles ------------------------------------------------------------------------------------

namespace {

constexpr int BuiltinSteps = 40;

}  // namespace

std::string DefaultToolProfileFile(std::string_view name, const TScreenRegion& box, int type)
{
    std::string file(name);
    if (name.empty() || !FileThere(ResolveProjectFile(name))) {
        const auto builtin = ResolveBuiltinProfile(type == ProfileMirror ? "#Rad001.000" : "#Rad003.000", BuiltinSteps);
        file = NextFreeProjectName("", type);
        if (file.empty() || !CopyVectorFile(builtin, file, CopyAnew)) return {};
    }
    ShowProfilePreview(ResolveProjectFile(file), box);
    return file;
}

std::string ResolveAndShowProfile(std::string_view name, const TScreenRegion& box)
{
    const auto file = ResolveBuiltinProfile(name, BuiltinSteps);
    ShowProfilePreview(file, box);
    return file;
}

bool GenerateProfileToVekAR2(int shape, float width, float second) { return WriteProfileFile(shape, "VekAR2.TMP", width, second); }
