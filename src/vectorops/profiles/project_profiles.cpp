#include "vectorops/profiles/project_profiles.h"

#include "services/file_handles.h"
#include "services/folders.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "vectorops/profiles/profile_curves.h"
#include "vectorops/profiles/section_profiles.h"

// --- names ---------------------------------------------------------------------------------------


std::string ResolveProjectFile(std::string_view name)
{
    constexpr int smallest = 18;              // bytes; shorter files hold nothing
    const auto parts = SplitFileName(name);
    if (parts.base.empty()) return InfoBox(GetProgramText(5563) + "\r\n" + std::string(name) + "\r\n" + GetProgramText(5564)), "";
    const auto inside = ProjectFolder() + parts.base + parts.extension;
    if (parts.folder.empty() || FileByteSize(inside) >= smallest) return inside;
    return FileByteSize(name) >= smallest ? std::string(name) : "";
}

std::string ProjectRelativeName(std::string_view name)
{
    const auto parts = SplitFileName(name);
    if (parts.base.empty()) return ".PLI";
    return SystemPath(parts.folder) == SystemPath(ProjectFolder()) ? parts.base + parts.extension : std::string(name);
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
