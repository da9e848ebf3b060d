#include "reliefmachining/drawing_projection.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "documents/vector_import.h"
#include "edit/path_view_3d.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "relief/heights_and_boxes.h"
#include "relief/relief_drawing.h"
#include "reliefmachining/path_output.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_preparation.h"
#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int CommandMenu = 8760, CommandExport = 8759, DrawingColor = ColorRed;
enum TNeeds { NeedsRelief, NeedsDrawing, NeedsPaths };
constexpr int MessagesOfNeeds[] = {3178, 3761, 3762};

std::optional<TToolRecord> ChooseProjectionTool()
{
    constexpr int title = 1509;
    auto tools = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    int number = CurrentLayer;
    if (!ChooseTool(GetProgramText(title), *tools, number, ToolPageStartsAtDepth)) return std::nullopt;
    ChangeTools(*tools);
    const auto tool = (*tools)[number];
    if (tool.FEt > 0 && tool.Off >= 0) return tool;
    ErrorBox(MessageToolIncomplete);
    return std::nullopt;
}

}  // namespace

struct TDrawingProjection::TCommand {
    int number;
    void (TDrawingProjection::*run)();
    TNeeds needs;
    int text = 0;                             // those with one stand in the menu
    const char* icon = "";
};

const TDrawingProjection::TCommand TDrawingProjection::Commands[] = {
    {8769, &TDrawingProjection::Load,              NeedsRelief,  3760, "Oeffnen"},
    {8768, &TDrawingProjection::Centre,            NeedsDrawing, 670,  "_ZENTRIEREN"},
    {8767, &TDrawingProjection::Move,              NeedsDrawing, 664,  "BezugsPosXY"},
    {8766, &TDrawingProjection::Shift,             NeedsDrawing, 727,  "SCHIEBEXY"},
    {8765, &TDrawingProjection::Scale,             NeedsDrawing, 105,  "MASS"},
    {8763, &TDrawingProjection::Stretch,           NeedsDrawing, 106,  "VerzerrProz"},
    {8762, &TDrawingProjection::Project,           NeedsDrawing, 477,  "PProjektion"},
    {8757, &TDrawingProjection::ShowPaths,         NeedsPaths,   1671, "ProjNormZoom"},
    {8758, &TDrawingProjection::ShowPathsAsBefore, NeedsPaths,   1672, "ProjNZoom"},
    {8759, &TDrawingProjection::Export,            NeedsPaths,   2582, "ExportFr"},
    {8728, &TDrawingProjection::Project,           NeedsDrawing},
    {8760, &TDrawingProjection::Menu,              NeedsRelief},
};

TDrawingProjection::TDrawingProjection()
{
    overlay.Add([this] { DrawVectors(drawing, DrawingColor); });
}

bool TDrawingProjection::Serves(int command) { return std::ranges::find(Commands, command, &TCommand::number) != std::end(Commands); }

void TDrawingProjection::Run(int command)
{
    const auto& row = *std::ranges::find(Commands, command, &TCommand::number);
    const bool there[] = {ReliefFileHasData(ReliefFileName), !drawing.empty(), AnyLayerFileUsed(ReliefPathLayers)};
    for (const auto need : {NeedsRelief, row.needs})
        if (!there[need]) return InfoBox(GetProgramText(MessagesOfNeeds[need]));
    const THelpAbout help(command);
    (this->*row.run)();
}

void TDrawingProjection::Menu()
{
    constexpr int title = 2046, questionLoaded = 3758, questionAnew = 3759;
    const THelpAbout help(CommandMenu);
    if (drawing.empty() || AskYesNo(TextLines({questionLoaded, questionAnew}))) {
        drawing.clear();
        Changed();
    }
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = WorkTop + 32, .Title = GetProgramText(title), .DimBackground = false};
    for (int command = CommandMenu; command != CommandExport; ReportAndForgetError()) {
        const bool there[] = {true, !drawing.empty(), AnyLayerFileUsed(ReliefPathLayers)};
        menu.Entries.clear();
        for (const auto& row : Commands)
            if (row.text) menu.Entries.push_back({GetProgramText(row.text), row.icon, there[row.needs] ? EntryBlack : EntryGrey});
        if (ShowPopupMenu(menu) < 1) return;
        if (StoredViewValid != ViewOfDrawing) ShowPlateWithRelief();      // a view of the paths stood there
        Run(command = Commands[menu.Chosen - 1].number);
    }
}

void TDrawingProjection::Changed()
{
    UpdatePathBoxes(drawing);
    DeletePLayersFrom(0);
    RedrawRelief();
}

void TDrawingProjection::Load()
{
    constexpr int vectorFiles = 1;
    const auto file = AskFileToOpen(DrawingFolderBlock, ".LG1", vectorFiles);
    if (file.empty()) return;
    auto records = ReadDrawingRecords(file);
    if (!records) return;
    const auto isFinite = [](const TVectorRecord& r) { return std::isfinite(r.x) && std::isfinite(r.y) && std::isfinite(r.z); };
    if (IsEmptyExtents(VectorArrayExtents(*records)) || records->size() < 2 || !std::ranges::all_of(*records, isFinite)) return ErrorBox(MessageNothingThere);
    drawing = std::move(*records);
    origin = {};
    Changed();
}

void TDrawingProjection::MoveBy(float x, float y)
{
    if (std::max(std::abs(x), std::abs(y)) < SamePointDistance) return;
    TransformRecords({MovePoints, x, y}, drawing);
    origin = {origin.kind, origin.x + x, origin.y + y};
    Changed();
}

void TDrawingProjection::ScaleBy(float x, float y)
{
    TransformRecords({ScalePoints, x, y}, drawing);
    origin = {origin.kind, origin.x * x, origin.y * y};
    Changed();
}

void TDrawingProjection::Centre()
{
    const auto own = VectorArrayExtents(drawing), relief = FlatExtents(CurrentReliefBox(false));
    MoveBy((relief.min.x + relief.max.x - own.min.x - own.max.x) / 2, (relief.min.y + relief.max.y - own.min.y - own.max.y) / 2);
}

// The drawing's origin follows the cursor; two typed numbers move it by so much.
void TDrawingProjection::Move()
{
    std::string typed;
    {
        TRubberBand band;
        StartStatusInput(GetProgramText(PromptPoint));
        do {
            auto moved = drawing;
            TransformRecords({MovePoints, CursorWorldPos.x - origin.x, CursorWorldPos.y - origin.y}, moved);
            band.Show(std::move(moved));
            EditStatusInputStep(typed);
        } while ((MouseState() == MouseNone || Mistyped(typed, 2, 2)) && !CloseRequested);
    }
    const bool taken = MouseState() == MouseLeft && !(typed.empty() && ClickedBesideWorkArea());
    RestoreButtonBar();
    WaitMouseRelease();
    const auto input = ParseCoordinateInput(typed);
    if (taken && input.Count == 2) MoveBy(input.Points[0].x, input.Points[0].y);
    else if (taken) MoveBy(CursorWorldPos.x - origin.x, CursorWorldPos.y - origin.y);
}

void TDrawingProjection::Shift()
{
    float x = 0, y = 0;
    if (AskFourReals(GetProgramText(727), {{"X:", x}, {"Y:", y}})) MoveBy(x, y);
}

void TDrawingProjection::Scale()
{
    float percent = 100;
    if (!AskFourReals(GetProgramText(105), {{GetProgramText(104), percent}})) return;
    const float factor = std::abs(percent) / 100;
    for (auto& record : drawing)
        if (record.kind == KindLine || record.kind == KindPenUp) record.z *= factor;
    ScaleBy(factor, factor);
}

void TDrawingProjection::Stretch()
{
    float x = 1, y = 1;
    if (!AskFourReals(GetProgramText(106), {{GetProgramText(109), x}, {GetProgramText(110), y}}) || (x == 1 && y == 1)) return;
    ScaleBy(std::clamp(x, 0.001f, 1000.0f), std::clamp(y, 0.001f, 1000.0f));
}

void TDrawingProjection::Project()
{
    std::optional<TToolRecord> tool;
    if (!BeginsWithToolPath(drawing) && !(tool = ChooseProjectionTool())) return;
    SetProjectionFlag(false);
    ProjectPathsOntoRelief(drawing, tool);
}

void TDrawingProjection::ShowPaths()
{
    ShowPaths3D(ViewPLayers);
}

void TDrawingProjection::ShowPathsAsBefore()
{
    ShowPaths3D(ViewPLayers | ViewZoomed);
}

void TDrawingProjection::Export()
{
    ExportReliefPathLayers(true);
}
