#include "vectorops/profiles/project_profiles.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <vector>

#include "platform/files.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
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
    return FreeProjectName(type == ProfileMirror ? "SPIE" : "LINE", ".PLI");
}

// --- copies --------------------------------------------------------------------------------------

static std::vector<std::string> Copies;

std::string TakeIntoProject(std::string_view name)
{
    const auto parts = SplitFileName(name);
    if (ExtractFileFolder(ProjectRelativeName(name)).empty()) return std::string(name);
    ErrorCode = 0;
    const auto bytes = ReadWholeFile(name);
    auto copy = ProjectFolder() + parts.base + parts.extension;
    for (int n = 2; FileThere(copy) && ReadWholeFile(copy) != bytes; n++)
        copy = ProjectFolder() + parts.base + '-' + std::to_string(n) + parts.extension;
    if (ErrorCode > 0) return "";
    if (FileThere(copy)) return copy;
    if (!WriteWholeFile(copy, bytes)) return "";
    Copies.push_back(copy);
    return copy;
}

TProjectCopies::TProjectCopies() { Copies.clear(); }

TProjectCopies::~TProjectCopies()
{
    const auto objects = ReadAllObjectProperties();
    for (const auto& copy : Copies) {
        const auto isNamed = [name = ProjectRelativeName(copy)](const auto& object) { return object.second.find(name) != std::string::npos; };
        if (std::ranges::none_of(objects, isNamed)) DeleteFileIfThere(copy);
    }
    Copies.clear();
}

// --- numbers -------------------------------------------------------------------------------------

static constexpr int HighestProjectNumber = 9999;
static constexpr size_t PlaceOfNumber = 72;                // in the project box's part of its block, behind what profile_box.cpp keeps there

static int LastUsedNumber()
{
    const auto tools = GetParam(ProfileToolBlock);
    int32_t number;
    std::memcpy(&number, tools.projectBox + PlaceOfNumber, sizeof number);
    return std::clamp(number, 0, HighestProjectNumber);
}

std::string FreeProjectName(std::string_view prefix, std::string_view extension)
{
    const int used = LastUsedNumber();
    const auto objects = ReadAllObjectProperties();
    std::string name;
    for (int i = 0; i < HighestProjectNumber; i++) {
        name = std::string(prefix) + ZeroPaddedLongText((used + i) % HighestProjectNumber + 1, 4) + std::string(extension);
        const bool isNamed = std::ranges::any_of(objects, [&](const auto& object) { return object.second.find(name) != std::string::npos; });
        if (!isNamed && !FileThere(ProjectFolder() + name)) break;
    }
    return ProjectFolder() + name;
}

void KeepProjectNumbers()
{
    int32_t used = LastUsedNumber();
    for (const std::string prefix : {"SPIE", "LINE", "LEITK", "PixRel"})
        for (const auto& file : FindEntries(ProjectFolder() + prefix + "????.*")) {
            int number = 0;
            std::from_chars(file.name.data() + prefix.size(), file.name.data() + file.name.size(), number);
            used = std::max(used, number);
        }
    auto tools = GetParam(ProfileToolBlock);
    std::memcpy(tools.projectBox + PlaceOfNumber, &used, sizeof used);
    PutParam(ProfileToolBlock, tools);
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
