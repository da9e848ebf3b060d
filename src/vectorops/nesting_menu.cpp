#include "vectorops/nesting_menu.h"

#include <algorithm>
#include <utility>

#include "edit/overlay.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/path_check.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/nesting.h"
#include "vectorops/parts.h"
#include "vectorops/plate.h"

namespace {

// --- automatically -------------------------------------------------------------------------------

bool EditNesting(TNestingParams& params)
{
    using T = TNestingParams;
    const TDialogPicture margin{"Nesting_1", 160, 140}, cells{"Nesting_2", 160, 140}, turns{"Nesting_3", 160, 140};
    const auto rotations = Row::Choice({101, "180\xF8", "90\xF8", "45\xF8", "30\xF8", "20\xF8", "10\xF8"});
    return EditSettings(params, MachiningTitle(4500), {
        {2155, &T::Tool,        Row::Tool(), {"CAM_Werkzeug", 200, 120}},
        {1423, &T::TargetLayer, Row::Layer(), {"CAM_LayerauswKl", 203, 120}},
        {1478, &T::Spacing,     Row::Number(-99.999f, 99.999f), {"CAM_KontOffs", 159, 142}},
        {4176, &T::Margin,      Row::Number(0, 100), margin},
        {4177, &T::Rotation,    rotations, turns},
        {4178, &T::Fineness,    Row::Choice({4181, 4182, 4183, 4184}), cells},
        {4192, &T::Order,       Row::Choice({4501, 13, 14}), cells},
        {4180, &T::PlateGrowth, Row::Choice({101, "X + Y", "X", "Y"}), margin},
    });
}

bool CanNestWith(const TNestingParams& params)
{
    const auto tool = ReadToolRecord(params.Tool);
    const int objection = tool.FWi > 0 || tool.FrK > 0 ? 4175 : VectorRecordCount(LayerFileName(params.TargetLayer)) > 0 ? 4179 : 0;
    if (objection) ErrorBoxText(TextLines({MessageImpossible, objection}));
    return !objection;
}

bool NestingDialog(TNestingParams& params)
{
    params.TargetLayer = std::clamp(+params.TargetLayer, 0, HighestLayer);
    bool accepted = EditNesting(params);
    while (accepted && !CanNestWith(params)) accepted = EditNesting(params);
    params.ColumnStep = std::clamp(5 - params.Fineness, 1, 3);
    if (accepted) PutParam(NestingBlock, params);
    return accepted;
}

// As an 8 does that is a single line.
bool OnlyLettersCrossThemselves(const TVectorArray& closed, const TVectorArray& texts)
{
    const auto places = [](const TVectorArray& lines) { return FindCrossings(lines, false).places.size(); };
    size_t ofLetters = 0;
    for (const auto& line : SplitContours(ClassifyContours(texts).closed)) ofLetters += places(line);
    return ofLetters > 0 && places(closed) == ofLetters;
}

// Copies of the current layer's contours and texts. Empty: there are none that can be nested, and the user knows.
TVectorArray ContoursToNest()
{
    if (!ReturnSelectionToLayer()) return {};
    ErrorCode = 0;
    auto drawn = ReadVectorFile(CurrentLayerFile());       // groups and all
    const auto texts = DrawingTexts.vectors(CurrentLayer);
    Append(drawn, texts);
    if (drawn.size() < 2) return InfoBox(GetProgramText(MessageNothingThere)), TVectorArray{};
    const bool usable = WriteVectorFile(SelectionFile, drawn) && ErrorCode <= 0 &&
                        ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines | EditClearsMarkers);
    auto contours = usable ? ReadVectorFile(SelectionFile) : TVectorArray{};
    ClearContourStartMarkers(contours);
    const auto closed = ClassifyContours(contours).closed;         // the strokes of an X may cross
    if (!closed.empty() && !OnlyLettersCrossThemselves(closed, texts) && MarkContourCrossings(closed, true)) contours.clear();
    ClearSelection();
    return contours;
}

std::string SizeText(float width, float height) { return RealToText(3, 3, width) + "mm x " + RealToText(3, 3, height) + "mm"; }

void ShowEmptyPlate(const TExtentsRecord& plate, float margin, bool trial)
{
    constexpr int marginColor = 7;
    const auto [min, max] = plate;
    const auto before = std::exchange(PlateExtents, plate);
    HideSoftCursor();
    ZoomToExtents(plate);
    FillPlateRect();
    PlateExtents = before;
    DrawVectors(RectangleOutline({KindPoint, min.x + margin, min.y + margin}, {KindPoint, max.x - margin, max.y - margin}), marginColor);
    PrintStatusLine(-1, GetProgramText(trial ? 4189 : 4190) + ' ' + SizeText(WidthOf(plate), HeightOf(plate)));
}

// One that doesn't fit shows where it lies in the drawing.
void ShowPart(const TVectorArray& part, bool placed)
{
    constexpr int placedColor = 2;
    DrawVectors(part, placed ? placedColor : ColorSelected);
}

void StoreNestedParts(const TNestedParts& nested, const TNestingParams& params)
{
    constexpr int textSwitchOff = 6612;       // the parts as they were drawn lie below
    const int layer = params.TargetLayer;
    const auto before = CutOf(ReadToolRecord(CurrentLayer));
    auto records = nested.records;
    const bool passes = FollowTool(records, {&before, 1}, CutOf(ReadToolRecord(layer)));
    TakeUndoSnapshot(UndoPlate);
    if (!WriteVectorFile(LayerFileName(layer), records)) return;
    UpdateLayerCount(layer);
    LayerActive[layer] = 1;
    SetPlate(nested.plate);
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    const float margins = 2 * params.Margin, height = (HeightOf(nested.plate) - margins) * nested.usedPercent / 100 + margins;
    ShowStatusMessage(GetProgramText(4191) + " = " + SizeText(WidthOf(nested.plate), height), ColorSelected);
    InfoBox(GetProgramText(textSwitchOff) + ' ' + std::to_string(CurrentLayer));
    if (passes) TellOfPasses();
}

// --- by hand -------------------------------------------------------------------------------------

// The point by which a part is held.
TVectorRecord StartOf(const TVectorArray& part) { return *std::ranges::find_if(part, BeginsContour); }

void MarkParts(const std::vector<TVectorArray>& parts)
{
    constexpr int boxColor = 8;
    for (const auto& part : parts) {
        const auto [min, max] = VectorArrayExtents(part);
        DrawWorldFrame({KindPoint, min.x, min.y}, {KindPoint, max.x, max.y}, DashedLine, 1, CopyMode, boxColor);
        SetDrawMode(CopyMode, ColorSelected);
        DrawPathStartMarker(StartOf(part));
    }
}

void ShowArrangingHint() { PrintStatusLine(-1, GetProgramText(2765) + ' ' + GetProgramText(2766) + ".  " + GetProgramText(2767)); }

void ShowToolOfPart(const TVectorArray& part, TPopupWindowRecord& window)
{
    constexpr int width = 220, height = 224, frame = 6, title = 30;
    if (part[0].kind != KindBoxMin) return;
    window.X1 = ScreenMaxX - width, window.X2 = ScreenMaxX;
    window.Y1 = WorkTop, window.Y2 = WorkTop + height;
    OpenPopupWindow(window);
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1257));
    DrawToolSketch(window.X1 + frame, window.Y1 + title, window.X2 - frame, window.Y2 - frame, ToolFromHeaderRecords(part));
}

// For as long as the button is held.
void DragPart(TVectorArray& part)
{
    constexpr int stepsInTurn = 12;
    TPopupWindowRecord toolWindow;
    ShowToolOfPart(part, toolWindow);
    const auto start = StartOf(part);
    const auto preview = PreviewOf(part);
    int steps = 0;
    const auto placed = [&](TVectorArray records) {
        TransformRecords({TurnPoints, float(steps % stepsInTurn * 2 * Pi / stepsInTurn), 0, start.x, start.y}, records);
        TransformRecords({MovePoints, CursorWorldPos.x - start.x, CursorWorldPos.y - start.y}, records);
        return records;
    };
    TRubberBand band;
    for (; MouseState() == MouseLeft; TrackCursor()) {
        if (ExtendedKeyFlag) steps += (LastKey == KeyF3) - (LastKey == KeyF4);
        band.Show(placed(preview));
    }
    if (MouseState() == MouseNone) part = placed(std::move(part));
}

}  // namespace

void NestPartsOnPlate()
{
    constexpr int firstMessage = 4185;
    const auto parts = BuildNestingParts(ContoursToNest());
    auto params = GetParam(NestingBlock);
    if (parts.empty() || !NestingDialog(params)) return;
    const float radius = ReadToolRecord(params.Tool).FrS;
    const TNestingView view{[&](const TExtentsRecord& plate, bool trial) { ShowEmptyPlate(plate, params.Margin, trial); }, ShowPart};
    const auto nested = params.PlateGrowth == PlateFixed ? NestParts(parts, params, radius, PlateExtents, view)
                                                         : NestWithPlateGrowth(parts, params, radius, PlateExtents, view);
    ClearProgressBox();
    ClearStatusLine();
    if (nested) return StoreNestedParts(*nested, params);
    if (ErrorCode >= ErrorNestingGrid && ErrorCode <= ErrorNestingClearance) ErrorBox(firstMessage + std::exchange(ErrorCode, 0) - ErrorNestingGrid);
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

void ArrangePartsInLayer()
{
    if (!PrepareCurrentLayerEdit(EditClearsMarkers)) return;
    auto records = ReadVectors(CurrentLayerFile()).value_or(TVectorArray{});
    ClearContourStartMarkers(records);
    auto parts = PartsOfLayer(records);
    if (parts.empty()) return ErrorBox(MessageNothingThere);
    TakeUndoSnapshot();
    TOverlay marks;
    marks.Add([&] { MarkParts(parts); });
    ShowArrangingHint();
    WaitMouseRelease();
    for (TrackCursor(); MouseState() != MouseRight && UiInterrupt != InterruptLeaves; TrackCursor()) {
        if (MouseState() != MouseLeft || !WorkAreaRegion.Contains(MouseX, MouseY)) continue;
        const auto [kind, x, y] = ScreenToWorld(MouseX, MouseY);         // the grid is for where the part goes
        const TVectorRecord cursor{KindPoint, x, y};
        DragPart(*std::ranges::min_element(parts, {}, [&](const auto& part) { return PointDistance(StartOf(part), cursor); }));
        if (!WriteVectorFile(CurrentLayerFile(), JoinContours(parts))) break;
        UpdateCurrentLayerCount();
        RedrawInMode(ModeDrawing);
        ShowArrangingHint();
    }
    ClearStatusLine();
    WaitMouseRelease();
}

void PlaceLayersOnPlate()
{
    if (!ReturnSelectionToLayer()) return;
    const auto chosen = ChooseLayer(CurrentLayer, ChooseAnyLayer);
    if (!chosen) return;
    const int current = std::exchange(CurrentLayer, *chosen);
    TakeUndoSnapshot(UndoTexts);
    PlaceDrawingOnPlate(ScopeCurrentLayer);
    CurrentLayer = current;
    RedrawInMode(ModeDrawing);
}

void RunNesting()
{
    auto menu = MenuAtCursor(2758);
    menu.HintLines = {GetProgramText(2761), GetProgramText(2762), GetProgramText(2763), GetProgramText(2764)};
    RunOperationMenu(menu, {{2759, "_NESTINGIMLAY", ArrangePartsInLayer}, {2760, "_NESTINGGESLAY", PlaceLayersOnPlate}});
}
