#include "reliefmachining/hole_patterns.h"

#include <algorithm>

#include "edit/overlay.h"
#include "machining/machined_path.h"
#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "paths/holes.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_drawing.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_dialog.h"
#include "ui/drawing.h"
#include "ui/forms/text_editor.h"
#include "ui/help_texts.h"
#include "ui/palettes.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/size_in_proportion.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int TextTitle = 4054, TextPoints = 4057, TextAllPoints = 4063, MessageToolTooWide = 1425;
constexpr float Drilled = 0.001f, SmallestHole = 0.1f;

bool ToolFits(const TToolRecord& tool, float diameter) { return diameter / 2 - CuttingRadius(tool) >= -Drilled; }

// The classes take the upper half of the layers.
std::optional<int> FirstClassLayer()
{
    constexpr int messageTooFew = 4029, messageRaised = 1514, messageInUse = 4028, textLayers = 817;
    if (HighestLayer < 2 * MostHoleClasses - 1) {
        InfoBox(TextLines({messageTooFew, messageRaised}));
        EnsureLayerCount(2 * MostHoleClasses + 1);
        RedrawInMode(ModeDrawing);
    }
    const int first = HighestLayer / 2;
    for (int layer = first; layer < first + MostHoleClasses; layer++)
        if (VectorRecordCount(LayerFileName(layer)) > 0) {
            const auto layers = IntToText(first) + " - " + IntToText(first + MostHoleClasses - 1);
            InfoBox(GetProgramText(messageInUse) + "\r\n" + GetProgramText(textLayers) + ' ' + layers);
            return std::nullopt;
        }
    return first;
}

class THolePattern {
public:
    THolePattern(TReliefGrid loaded, int firstClassLayer);
    void Run();

private:
    enum TState { Loaded = 0, Sized = 1, Rastered = 2, Classified = 3, WithDiameters = 5, WithHoles = 6, Finished = 8 };
    struct TStep {
        int text;
        const char* icon;
        void (THolePattern::*run)();
        TState reaches = Loaded;              // it has a mark from then on; Loaded: never
        TState needs = Loaded, last = Finished;
        int tooEarly = 0, tooLate = 0;        // messages
    };
    static const TStep Steps[9];

    TReliefGrid picture, raster;
    std::vector<TVectorArray> centres;        // by class
    THolePatternParams params = GetParam(HolePatternBlock);
    const int firstLayer;
    float width, height;
    TState state = Loaded;
    TOverlay overlay;

    void AskSize();
    void AskRaster();
    void Classify();
    void ListClassCounts();
    void AskDiameters();
    void MakeCircles();
    void MakePaths();
    void AddCornerHoles();
    void ShowHelp() { ShowHelpTopic(804); }

    int Classes() const { return std::clamp<int>(params.Classes, 2, MostHoleClasses); }
    float LargestHole() const { return std::max(params.Distance - SmallestHole, SmallestHole); }       // a wall stays between two
    float Diameter(size_t number) const { return std::clamp(+params.Diameters[number], SmallestHole, LargestHole()); }
    TExtentsRecord Box() const { return {{KindBoxMin, 0, 0}, {KindBoxMax, width, height}}; }
    bool StoreLayers(const std::vector<TVectorArray>& byClass) const;
    void DrawStage() const;
    void FillMenu(TPopupMenuRecord& menu) const;
};

const THolePattern::TStep THolePattern::Steps[9] = {
    {4055, "RECHTEMD",       &THolePattern::AskSize,         Sized},
    {4056, "_FORMABSTX",     &THolePattern::AskRaster,       Rastered},
    {4057, "_RS_Raster",     &THolePattern::Classify,        Classified,    Rastered,   Finished,      4064},
    {4058, "_RANDOMNR",      &THolePattern::ListClassCounts, Loaded,        Classified, WithDiameters, 4066, 4065},
    {4059, "ZeBohrung",      &THolePattern::AskDiameters,    WithDiameters, Rastered,   Finished,      4067},
    {3981, "_RS_KREISE",     &THolePattern::MakeCircles,     WithHoles,     Classified, WithDiameters, 4069, 4068},
    {3982, "_RS_Bohrzyklen", &THolePattern::MakePaths,       WithHoles,     Classified, WithDiameters, 4069, 4068},
    {4060, "BohrungEcke",    &THolePattern::AddCornerHoles,  Finished,      WithHoles,  Finished,      4070},
    {1154, "HILFE_W",        &THolePattern::ShowHelp},
};

THolePattern::THolePattern(TReliefGrid loaded, int firstClassLayer)
    : picture(std::move(loaded)), firstLayer(firstClassLayer), width(picture.header.SpacingX * float(picture.columns())),
      height(picture.header.SpacingY * float(picture.rows()))
{
    UpdateGridRange(picture);
}

// All sixteen were empty at the start: what they hold is from an earlier try.
bool THolePattern::StoreLayers(const std::vector<TVectorArray>& byClass) const
{
    std::vector<TFileContent> files;
    for (size_t i = 0; i < MostHoleClasses; i++) {
        auto& file = files.emplace_back(LayerFileName(firstLayer + int(i)));
        if (i < byClass.size()) file.bytes.assign(reinterpret_cast<const char*>(byClass[i].data()), byClass[i].size() * sizeof(TVectorRecord));
    }
    const bool stored = ReplaceFiles(files);
    CountAllLayers();
    return stored;
}

void THolePattern::AskSize()
{
    if (AskSizeInProportion(width, height)) state = Sized;
}

void THolePattern::AskRaster()
{
    constexpr int messageTooMany = 4800;
    using T = THolePatternParams;
    auto asked = params;
    if (!EditSettings(asked, TextTitle, {{3956, &T::Distance, Row::Number(0.1f, 1000)}, {4071, &T::Classes, Row::Whole(2, MostHoleClasses)}})) return;
    auto made = RasterOfPicture(picture, width, height, asked.Distance);
    if (made.empty()) return ErrorBox(messageTooMany);
    params = asked;
    PutParam(HolePatternBlock, params);
    raster = std::move(made);
    centres.clear();
    state = Rastered;
}

void THolePattern::Classify()
{
    auto classified = ClassifyPictureCells(raster, Classes());
    std::vector<TVectorArray> points(classified.size());
    for (size_t i = 0; i < classified.size(); i++)
        for (const auto& centre : classified[i]) points[i].insert(points[i].end(), {centre, {KindPoint, centre.x, centre.y}});
    if (!StoreLayers(points)) return;
    centres = std::move(classified);
    SetPlate({{0, 0, 0}, {0, params.Distance * float(raster.columns()), params.Distance * float(raster.rows())}});
    state = Classified;
}

void THolePattern::ListClassCounts()
{
    constexpr std::string_view file = "DatLayerPkt.txt";
    constexpr int textLayer = 1511;
    std::string list;
    for (size_t i = 0; i < centres.size(); i++)
        list += GetProgramText(textLayer) + IntToText(firstLayer + int(i), 2) + "  " + GetProgramText(TextPoints) + " =" +
            IntToText(int(centres[i].size()), 6) + "\r\n";
    list += GetProgramText(TextAllPoints) + "  =" + IntToText(int(raster.cells.size()), 6) + "\r\n";
    if (WriteWholeFile(file, TextToAnsi(list))) EditTextFile(file, 40, Classes() + 7);
    DeleteFileIfThere(file);
}

void THolePattern::AskDiameters()
{
    constexpr int textClass = 4030, title = 4031;
    std::vector<TParamDialogItem> items;
    for (int i = 0; i < Classes(); i++)
        items.push_back({.Caption = GetProgramText(textClass) + " " + IntToText(i, 2) + ":", .Value = Diameter(i), .Min = SmallestHole,
                         .Max = LargestHole()});
    if (!RunParamDialog(GetProgramText(title), items)) return;
    for (size_t i = 0; i < items.size(); i++) params.Diameters[i] = items[i].Value;
    PutParam(HolePatternBlock, params);
    if (state == Classified) state = WithDiameters;
}

void THolePattern::MakeCircles()
{
    std::vector<TVectorArray> circles;
    for (size_t i = 0; i < centres.size(); i++) circles.push_back(HoleCircles(centres[i], Diameter(i)));
    if (!StoreLayers(circles)) return;
    state = WithHoles;
}

void THolePattern::MakePaths()
{
    constexpr int messageLargestRadius = 4032, messageChoose = 4033;
    float smallest = Diameter(0);
    for (size_t i = 0; i < centres.size(); i++) smallest = std::min(smallest, Diameter(i));
    InfoBox(GetProgramText(messageLargestRadius) + " " + RealToText(0, 3, smallest / 2) + "\r\n" + GetProgramText(messageChoose));
    int number = std::clamp<int>(params.Tool, 0, ToolCount - 1);
    if (!SelectToolFromLibrary(number, ToolCount - 1, ToolPageDrilling)) return;
    params.Tool = int16_t(number);
    PutParam(HolePatternBlock, params);
    const auto tool = ReadToolRecord(number);
    if (!ToolFits(tool, smallest) && !MayDrillTooWide()) return;
    std::vector<TVectorArray> paths;
    for (size_t i = 0; i < centres.size(); i++) {
        auto path = HolePaths(centres[i], Diameter(i), tool);
        if (!path) return;
        paths.push_back(std::move(*path));
    }
    if (!StoreLayers(paths)) return;
    state = WithHoles;
}

// In every layer, so that each of them can be lined up by itself.
void THolePattern::AddCornerHoles()
{
    using T = THolePatternParams;
    const auto offset = GetProgramText(4035);
    if (!EditSettings(params, 4037, {
            {2155,                &T::Tool,           Row::Tool()},
            {4034,                &T::CornerDiameter, Row::Number(0.1f, 99)},
            {offset + " X [mm]:", &T::CornerOffsetX,  Row::Number(0.1f, 999)},
            {offset + " Y [mm]:", &T::CornerOffsetY,  Row::Number(0.1f, 999)},
            {4036,                &T::CornerKind,     Row::Choice({3975, 4038})},
        })) {
        state = Finished;
        return;
    }
    PutParam(HolePatternBlock, params);
    const auto tool = ReadToolRecord(params.Tool);
    if (params.CornerKind == CornerDrilled && !ToolFits(tool, params.CornerDiameter)) return InfoBox(GetProgramText(MessageToolTooWide));
    const float left = PlateExtents.min.x - params.CornerOffsetX, right = PlateExtents.max.x + params.CornerOffsetX;
    const float bottom = PlateExtents.min.y - params.CornerOffsetY, top = PlateExtents.max.y + params.CornerOffsetY;
    const TVectorArray corners{{KindContour, left, bottom}, {KindContour, left, top}, {KindContour, right, top}, {KindContour, right, bottom}};
    const auto holes = params.CornerKind == CornerDrilled ? HolePaths(corners, params.CornerDiameter, tool) : HoleCircles(corners, params.CornerDiameter);
    if (!holes) return;
    std::vector<TVectorArray> layers;
    for (size_t i = 0; i < centres.size(); i++) {
        auto& layer = layers.emplace_back(ReadVectorFile(LayerFileName(firstLayer + int(i))));
        Append(layer, *holes);
    }
    if (ErrorCode > 0 || !StoreLayers(layers)) return;
    const float radius = params.CornerDiameter / 2;
    SetPlate({{0, left - radius, bottom - radius}, {0, right + radius, top + radius}});
    state = Finished;
}

// The picture, then its raster, then a dot for each hole in the grey of its class; the holes themselves are drawing.
void THolePattern::DrawStage() const
{
    if (state < Rastered) {
        auto shown = picture;
        shown.header.SpacingX = width / float(picture.columns());
        shown.header.SpacingY = height / float(picture.rows());
        shown.header.OriginX = shown.header.SpacingX / 2;
        shown.header.OriginY = shown.header.SpacingY / 2;
        return DrawWorkGridGrey(shown);
    }
    if (state == Rastered) return DrawWorkGridGrey(raster);
    if (state >= WithHoles) return;
    const int radius = std::max(int(std::min(0.45f * params.Distance * ScaleX, 100.0f)), 1);
    const auto viewport = CurrentViewport();
    IntersectClip(WorkLeft, WorkTop, WorkRight, WorkBottom);
    for (size_t i = 0; i < centres.size(); i++) {
        const auto grey = MixRGB(RgbColor(0, 0, 0), RgbColor(220, 220, 220), double(i) / double(centres.size() - 1));
        SetPenRGB(grey);
        SetFillRGB(grey);
        for (const auto& centre : centres[i]) {
            const TPixel at = WorldToScreen(centre.x, centre.y);
            DrawEllipse(at.x - radius, at.y - radius, at.x + radius, at.y + radius);
        }
    }
    SetViewport(viewport);
}

void THolePattern::FillMenu(TPopupMenuRecord& menu) const
{
    constexpr int firstHint = 4039;
    const int hint = firstHint + 3 * (state >= WithHoles ? 4 : std::min<int>(state, Classified));
    menu.HintLines = {GetProgramText(hint), GetProgramText(hint + 1), GetProgramText(hint + 2)};
    menu.Entries.clear();
    for (const auto& step : Steps) {
        const bool done = step.reaches != Loaded && state >= step.reaches;
        menu.Entries.push_back({GetProgramText(step.text), done ? "OK" : step.icon,
            state >= step.needs && state <= step.last ? EntryBlack : EntryGrey});
    }
    const auto known = [&](int value) { return state >= Rastered ? IntToText(value) : "?"; };
    menu.Entries.push_back({std::string(MenuSeparator)});
    for (const auto& fact : {GetProgramText(3486) + " X:" + RealToText(0, 3, width), GetProgramText(3486) + " Y:" + RealToText(0, 3, height),
                             GetProgramText(4061) + RealToText(0, 3, params.Distance), GetProgramText(4062) + known(Classes()),
                             GetProgramText(TextAllPoints) + ":" + known(int(raster.cells.size()))})
        menu.Entries.push_back({fact, "", MenuUnavailable});
}

void THolePattern::Run()
{
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = WorkTop + 48, .Title = GetProgramText(TextTitle), .DimBackground = false};
    overlay.Add([this] { DrawStage(); });
    while (state != Finished) {
        auto view = Box();
        view.max.x += width / 5;              // room for the menu
        RedrawToExtentsInMode(view, ModeDrawing);
        FillMenu(menu);
        const int chosen = ShowPopupMenu(menu);
        if (chosen < 1 || chosen > int(std::size(Steps))) return;
        const auto& step = Steps[chosen - 1];
        if (state < step.needs || state > step.last) InfoBox(GetProgramText(state < step.needs ? step.tooEarly : step.tooLate));
        else (this->*step.run)();
        ReportAndForgetError();
    }
}

}  // namespace

TReliefGrid RasterOfPicture(const TReliefGrid& picture, float width, float height, float distance)
{
    constexpr double mostHoles = 1e6;
    const double across = std::max(std::nearbyint(width / distance), 1.0f), up = std::max(std::nearbyint(height / distance), 1.0f);
    if (across * up > mostHoles || std::max(across, up) > MostCellsOfSide) return {};
    auto raster = AllocReliefGrid(InitReliefHeader({.rows = int(up), .columns = int(across), .spacingX = distance, .spacingY = distance,
                                                    .zFactor = picture.header.ZFactor, .originX = distance / 2, .originY = distance / 2}));
    const auto covered = [](int cell, int cells, int pixels) {
        const int first = int(int64_t(cell) * pixels / cells);
        return std::pair{first, std::max(int(int64_t(cell + 1) * pixels / cells), first + 1)};
    };
    for (int row = 0; row < raster.rows(); row++)
        for (int column = 0; column < raster.columns(); column++) {
            const auto [bottom, top] = covered(row, raster.rows(), picture.rows());
            const auto [left, right] = covered(column, raster.columns(), picture.columns());
            double sum = 0;
            for (int y = bottom; y < top; y++)
                for (int x = left; x < right; x++) sum += picture.at(y, x);
            raster.at(row, column) = CellOfRaw(sum / (top - bottom) / (right - left));
        }
    UpdateGridRange(raster);
    return raster;
}

std::vector<TVectorArray> ClassifyPictureCells(const TReliefGrid& raster, int classes)
{
    const auto& header = raster.header;
    const double range = std::max(header.RawMax - header.RawMin, 1);
    std::vector<TVectorArray> centres{size_t(classes)};
    for (int row = raster.rows() - 1; row >= 0; row--)
        for (int column = 0; column < raster.columns(); column++) {
            const int number = NearestWithin((raster.at(row, column) - header.RawMin) / range * (classes - 1), 0, classes - 1);
            centres[number].push_back({KindContour, float(XOfColumn(header, column)), float(YOfRow(header, row))});
        }
    return centres;
}

TVectorArray HoleCircles(const TVectorArray& centres, float diameter)
{
    const TVectorRecord start{KindContour, diameter / 2, 0};
    TVectorArray circle{start}, circles;
    ArcToPoints(circle, start, diameter / 2, diameter / 2, 0, 2 * Pi);
    circle.back() = {KindPoint, start.x, start.y};
    for (const auto& centre : centres)
        for (const auto& point : circle) circles.push_back({point.kind, centre.x + point.x, centre.y + point.y});
    return circles;
}

std::optional<TVectorArray> HolePaths(const TVectorArray& centres, float diameter, TToolRecord tool)
{
    if (centres.empty()) return TVectorArray{};
    tool.FEt = std::max(+tool.FEt, Drilled);
    const auto cutOuts = GetParam(CutOutBlock);
    const float toolRadius = CuttingRadius(tool), way = diameter / 2 - toolRadius, share = tool.Sof / 100;
    const TDrillCycle drilling{.finalDepth = tool.FEt, .peckDepth = tool.STi > 0 ? tool.STi : tool.FEt, .retract = tool.BrZ,
                               .firstPlungePercent = cutOuts.FirstPlungePercent};
    TVectorArray hole;                        // at 0, 0
    if (way <= Drilled) {
        AppendDrillHole(hole, 0, 0, tool, drilling);
    } else {
        const THolePasses passes{std::max(way - toolRadius * share, 0.0f), way, tool.FEt * (1 - share), tool.FEt, cutOuts.RampFromVertical, drilling};
        if (!AppendHole(hole, 0, 0, tool, passes)) return std::nullopt;
        ReduceFeedAtContourEnd(hole, toolRadius, tool);
    }
    TVectorArray path;
    for (const auto& centre : centres) {
        auto moved = hole;
        TransformRecords({MovePoints, centre.x, centre.y}, moved);
        Append(path, moved);
    }
    return WithPathHeader(path, {.TargetLayer = 0}, {tool, FamilyHoles, {}, OperationNone});
}

void HolePatternCommand()
{
    const auto firstLayer = ReturnSelectionToLayer() ? FirstClassLayer() : std::nullopt;
    const auto file = firstLayer ? AskPictureFile() : "";
    auto picture = file.empty() ? TReliefGrid{} : PictureAsWorkGrid(file);
    if (picture.empty()) return;
    TakeUndoSnapshot(UndoPlate);
    std::fill_n(LayerActive.begin() + *firstLayer, MostHoleClasses, 1);
    ApplyPaletteSetting();
    THolePattern(std::move(picture), *firstLayer).Run();
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}
