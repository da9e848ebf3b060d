#include "formats/laser/ldp_project.h"

#include <algorithm>

#include "documents/lg1_export.h"
#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/import_export.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/forms/file_dialog.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"

namespace {

constexpr int MostPaths = 100;
constexpr std::string_view Extension = ".LDP";

#pragma pack(push, 1)
struct TLdpHeader {
    TText<31> mark = "LDRIVER-Projekt-Datei";
    int16_t version[2] = {1, 1};
    int16_t paths[2] = {};                    // the same twice
    TText<13> name;
    int32_t points = 0;
};
struct TLdpTrailer {
    uint8_t reserved[13] = {};
    TText<18> writer = "Voxa";
};
struct TLdpBox { float minX = 0, minY = 0, maxX = 0, maxY = 0; };
struct TLdpPath {
    float SnR = 0, FrS = 0, FrK = 0, VXY = 0, FEt = 0, Off = 0, cuttingWidth = 0, Spd = 0, StZ = 0;
    uint8_t reserved1[4] = {};
    int16_t FWi = 0, WSt = 0;
    uint8_t reserved2[4] = {};
    int32_t firstPoint = 0, points = 0;
    TLdpBox plate;
    TText<21> toolName;
    float length = 0;
    int32_t color = 0x800000;
    uint8_t reserved3[5] = {};
    TLdpBox plateAgain;
    uint8_t reserved4 = 0;
    int16_t plungeFeed = 0;                   // millimetres a minute
    uint8_t reserved5[2] = {};
};
#pragma pack(pop)
static_assert(sizeof(TLdpHeader) == 58 && sizeof(TLdpTrailer) == 32 && sizeof(TLdpPath) == 128);
static_assert(offsetof(TLdpPath, firstPoint) == 48 && offsetof(TLdpPath, length) == 94 && offsetof(TLdpPath, plungeFeed) == 124);

template <size_t N>
TText<N> WithBlanksBehind(std::string_view text)
{
    TText<N> padded = TextToAnsi(text);
    std::fill(padded.characters + padded.size(), padded.characters + N, ' ');
    return padded;
}

int16_t Whole(double value) { return int16_t(RoundedWithin(value, INT16_MIN, INT16_MAX)); }

void DescribeTool(TLdpPath& path, TToolRecord tool)
{
    path.SnR = tool.SnR;
    path.FrS = tool.FrS;
    path.FrK = tool.FrK;
    path.VXY = tool.VXY;
    path.FEt = tool.FEt;
    path.Off = tool.Off;
    path.Spd = tool.Spd;
    path.StZ = tool.StZ;
    path.FWi = Whole(tool.FWi);
    path.WSt = Whole(tool.WSt);
    path.plungeFeed = Whole(tool.EVZ * 1000.0);
    path.toolName = WithBlanksBehind<21>(TrimTrailingBlanks(tool.FrText) + '\0');
    path.cuttingWidth = CuttingRadius(tool);
}

struct TLdpProject {
    TVectorArray points;
    std::vector<TLdpPath> paths;
};

TLdpProject ProjectOf(const TVectorArray& records, const TLdpBox& plate)
{
    TLdpProject project;
    TLdpPath outside, *path = &outside;       // of points that belong to no path
    TToolRecord tool;
    for (const auto& r : records) {
        ApplyPathHeaderRecord(r, tool);
        if (r.kind == KindToolShape)
            path = &project.paths.emplace_back(TLdpPath{.firstPoint = int32_t(project.points.size()), .plate = plate, .plateAgain = plate});
        else if (r.kind == KindToolCorner) path->color = WholeOfFloat(r.z);
        else if (r.kind == KindToolNumber) DescribeTool(*path, tool);
        else if (r.kind == KindPathEnd) path = &outside;
        if (r.kind != KindContour && !IsLineTo(r)) continue;
        if (IsLineTo(r) && !project.points.empty()) path->length += PointDistance(project.points.back(), r);
        path->points++;
        project.points.push_back(r);
    }
    return project;
}

// --- the user's side -----------------------------------------------------------------------------

bool SaveProject(std::string_view file, std::string_view name)
{
    constexpr int messageTooManyPaths = 1290;
    if (name.empty()) return false;
    if (FileHasPathRecords(file) && !ConvertLinesForLg1(file, false, 1)) return false;
    const auto records = RecordsToExport(file);
    if (!records) return false;
    if (std::ranges::count(*records, KindToolShape, [](const TVectorRecord& r) { return r.kind; }) > MostPaths) {
        InfoBox(GetProgramText(messageTooManyPaths));
        return false;
    }
    return WriteExportFile(name, WriteLdpProject(*records, FileBaseName(name) + ExtractFilePart(name, 'E'), PlateExtents));
}

std::string DefaultFile()                     // empty when its folder is gone
{
    const auto name = GetParam(LdpFileBlock).str();
    return !name.empty() && DirectoryThere(ExtractFileFolder(name)) ? name : "";
}

void ChooseDefaultLdpFile()
{
    const auto name = RunFileDialog(ExtractFileFolder(DefaultFile()), Extension, 0, SaveAs);
    if (!name.empty()) PutParam(LdpFileBlock, TText<255>(name));
}

bool WriteLdpToDefault(std::string_view file)
{
    if (DefaultFile().empty()) {
        InfoBox(GetProgramText(2387));
        ChooseDefaultLdpFile();
    }
    const auto name = DefaultFile();
    LastFileAnswer = FileNotAsked;            // the menu may have asked for another default before
    if ((FileExistsPlain(name) && !AskYesNo(TextLines({120, 121, 122}))) || !SaveProject(file, name)) return false;
    TellOutputFile(name);
    return true;
}

}  // namespace

std::string WriteLdpProject(const TVectorArray& records, std::string_view ownName, const TExtentsRecord& plate)
{
    const auto project = ProjectOf(records, {plate.min.x, plate.min.y, plate.max.x, plate.max.y});
    const auto paths = int16_t(project.paths.size());
    std::string bytes;
    AddBytes(bytes, TLdpHeader{.paths = {paths, paths}, .name = WithBlanksBehind<13>(ownName), .points = int32_t(project.points.size())});
    for (const auto& point : project.points) AddBytes(bytes, point);
    AddBytes(bytes, TLdpTrailer{});
    for (const auto& path : project.paths) AddBytes(bytes, path);
    for (int16_t place = 0; place <= paths; place++) AddBytes(bytes, place);       // the order in which they are burnt
    return bytes;
}

void ExportLdpProject(std::string_view file)
{
    enum { UnderNewName = 1, OverDefault, ChooseDefault };
    enum { Ready = 17, Missing = 19, FileName = 33 };      // colours of an entry
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(2381), .PictureName = "LANG", .PictureWidth = 142, .PictureHeight = 50,
                          .HintLines = {GetProgramText(2381), GetProgramText(2383)}};
    bool wentOut = false;
    do {
        const auto name = DefaultFile();
        menu.Entries = {
            {GetProgramText(2383), "LANGIcon"},
            {GetProgramText(2384), "FilterLANG", name.empty() ? Missing : Ready},
            {name.empty() ? "LDP " + GetProgramText(1706) : name, "FilterLANG", FileName},
        };
        switch (ShowPopupMenu(menu)) {
        case UnderNewName: wentOut = SaveProject(file, AskExportFile(Extension)); break;
        case OverDefault: wentOut = WriteLdpToDefault(file); break;
        case ChooseDefault: ChooseDefaultLdpFile(); break;
        }
    } while (menu.Chosen == ChooseDefault);
    ErrorCode = wentOut ? 0 : int(ErrorAborted);           // however the menu was left
}
