#include "vectorops/nesting_menu.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "documents/contours_within.h"
#include "documents/known_paths.h"
#include "edit/crossing_marks.h"
#include "edit/overlay.h"
#include "paths/contours.h"
#include "paths/path_check.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "tools/path_file_tools.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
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
#include "vectorops/outline.h"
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
    const int last = params.Tool, preferred = last == TNestingParams{}.Tool ? CurrentLayer : std::clamp(last, 0, ToolCount - 1);
    const int proposed = params.Tool = ToolToCutOut(GetParam(ToolTableBlock), preferred);      // it needs its room between the parts
    if (!RequireTool(proposed, NeedsTip)) return false;
    bool accepted;
    do {
        params.TargetLayer = EmptyLayerFrom(std::clamp(+params.TargetLayer, 0, HighestLayer));
        accepted = EditNesting(params);
    } while (accepted && !CanNestWith(params));
    params.ColumnStep = std::clamp(5 - params.Fineness, 1, 3);
    auto kept = params;
    if (kept.Tool == proposed) kept.Tool = last;
    if (accepted) PutParam(NestingBlock, kept);
    return accepted;
}

// Those that go out, by their numbers. The paths that were made from what the current layer holds, or what lies in its parts, are left out: nobody
// needs them where the parts were drawn.
std::map<int, TVectorArray> LayersBeside()
{
    std::map<int, TVectorArray> layers;
    const auto goesOut = GetParam(OutputLayersBlock);
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (layer != CurrentLayer && (goesOut[layer] & IsMilled) && LayerHoldsWork(layer)) layers[layer] = ReadVectorFile(LayerFileName(layer));
    const auto drawn = ContoursIn(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}));
    const TPartsWithin parts(drawn);
    const auto isOfParts = [&](const TKnownContour& contour) { return IsAmong(drawn, contour) || parts.hold(contour); };
    const auto paths = TMadePaths().paths;
    for (const auto& path : paths | std::views::reverse) {
        const auto& contours = path.contoursBeside();
        const auto layer = layers.find(path.layer);
        if (layer == layers.end() || path.isPlaced() || contours.empty() || !std::ranges::all_of(contours, isOfParts)) continue;
        layer->second.erase(layer->second.begin() + path.first, layer->second.begin() + path.last);
    }
    return layers;
}

std::vector<TExtentsRecord> BoxesOf(const TVectorArray& records)
{
    std::vector<TExtentsRecord> boxes;
    for (const auto& contour : SplitContours(records)) boxes.push_back(VectorArrayExtents(contour));
    return boxes;
}

// By paths and by parts of other layers that were distributed before: all begin in the same corner.
std::vector<TExtentsRecord> PlacesTaken()
{
    constexpr int firstOfPaths = 16;
    std::vector<TExtentsRecord> taken;
    for (const auto& [layer, records] : LayersBeside()) {
        if (layer < firstOfPaths) continue;
        float radius = ReadToolRecord(layer).FrS;
        for (const auto& path : CollectPathTools(records)) radius = std::max(radius, +path.Tool.FrS);
        for (auto& [min, max] : BoxesOf(records))
            taken.push_back({{KindBoxMin, min.x - radius, min.y - radius}, {KindBoxMax, max.x + radius, max.y + radius}});
    }
    return taken;
}

// Holes and texts in a layer of their own, and paths that are there already, don't move with their parts.
bool MayStayBehind(const TVectorArray& parts)
{
    constexpr int messageInside = 6903, messageStays = 6904, goOn = 15;
    constexpr float widestCutter = 25;        // a path around a part is no farther away
    const auto around = BoxesOf(parts);
    std::string layers;
    for (const auto& [layer, records] : LayersBeside()) {
        const float beside = FileHasPathRecords(LayerFileName(layer)) ? widestCutter : 0;
        const auto belongsToPart = [&](const TExtentsRecord& box) {
            return std::ranges::any_of(around, [&](const auto& part) {
                const auto& [low, high] = part;
                const auto& [min, max] = box;
                const bool within = low.x < min.x && max.x < high.x && low.y < min.y && max.y < high.y;
                const bool goesRound = min.x < low.x && high.x < max.x && min.y < low.y && high.y < max.y;
                return within || (goesRound && low.x - min.x < beside && max.x - high.x < beside && low.y - min.y < beside && max.y - high.y < beside);
            });
        };
        const auto boxes = BoxesOf(JoinContours({records, DrawingTexts.vectors(layer)}));
        if (std::ranges::any_of(boxes, belongsToPart)) layers += ' ' + std::to_string(layer);
    }
    return layers.empty() || AskYesNo(GetProgramText(messageInside) + layers + "\r\n" + TextLines({messageStays, goOn}));
}

// Texts move as wholes, mostly with the part that they lie in. Outlined letters with no other contour around are parts themselves.
using TContourStart = std::pair<float, float>;
TContourStart StartOfContour(const TVectorArray& contour) { return {+contour[0].x, +contour[0].y}; }
using TTextsByStart = std::map<TContourStart, size_t>;     // where each of their letters begins: the line of the store
TTextsByStart AppendTexts(TVectorArray& drawn)
{
    TTextsByStart texts;
    const auto store = ReadTextStore();
    const auto isHere = [](const TTextSlot& slot) { return slot.line.layer == CurrentLayer && TextLineHasText(slot.line); };
    std::vector<TTextSlot> here;
    std::ranges::copy_if(store.lines, std::back_inserter(here), isHere);
    if (!RequireFonts(here)) return {};
    const bool haveParts = !ClassifyContours(drawn).closed.empty();
    for (size_t i = 0; i < store.lines.size(); i++) {
        if (!isHere(store.lines[i])) continue;
        const auto& line = store.lines[i].line;
        auto letters = LettersOfLine(store.header, line);
        if (haveParts || HasSingleLines(store.header, line)) {
            for (const auto& contour : SplitContours(letters)) texts[StartOfContour(contour)] = i;
            JoinToGroup(letters);
        }
        drawn.insert(drawn.end(), letters.begin(), letters.end());
    }
    return texts;
}

// Copies of the current layer's contours and texts. Empty: there are none that can be nested, and the user knows.
TVectorArray ContoursToNest(TTextsByStart& texts)
{
    if (!ReturnSelectionToLayer()) return {};
    ErrorCode = 0;
    auto drawn = ReadVectorFile(CurrentLayerFile());       // groups and all
    texts = AppendTexts(drawn);
    if (drawn.size() < 2) return TellLayerIsEmpty(), TVectorArray{};
    const bool usable = WriteVectorFile(SelectionFile, drawn) && ErrorCode <= 0 &&
                        ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines | EditClearsMarkers);
    auto contours = usable ? ReadVectorFile(SelectionFile) : TVectorArray{};
    ClearContourStartMarkers(contours);
    const auto closed = ClassifyContours(contours).closed;         // the strokes of an X may cross
    if (!closed.empty() && (!WriteVectorFile(SelectionFile, closed) || MarkContourCrossings(SelectionFile, true))) contours.clear();
    ClearSelection();
    if (!contours.empty() && !MayStayBehind(contours)) contours.clear();
    return contours;
}

std::string SizeText(float width, float height) { return RealToText(3, 3, width) + "mm x " + RealToText(3, 3, height) + "mm"; }

void ShowEmptyPlate(const TExtentsRecord& plate, float margin, bool trial)
{
    constexpr int marginColour = 7;
    const auto [min, max] = plate;
    const auto before = std::exchange(PlateExtents, plate);
    HideSoftCursor();
    ZoomToExtents(plate);
    FillPlateRect();
    PlateExtents = before;
    DrawVectors(RectangleOutline({KindPoint, min.x + margin, min.y + margin}, {KindPoint, max.x - margin, max.y - margin}), marginColour);
    PrintStatusLine(-1, GetProgramText(trial ? 4189 : 4190) + ' ' + SizeText(WidthOf(plate), HeightOf(plate)));
}

// One that doesn't fit shows where it lies in the drawing.
void ShowPart(const TVectorArray& part, bool placed)
{
    constexpr int placedColour = 2;
    DrawVectors(part, placed ? placedColour : ColorSelected);
}

struct TNestedLayer {
    TVectorArray records;
    TTextStore texts;                         // with those of the parts
};
TNestedLayer NestedLayer(const TNestedParts& nested, const std::vector<TVectorArray>& parts, const TTextsByStart& texts, int layer)
{
    TNestedLayer result{{}, ReadTextStore()};
    for (const auto& [number, turn, move] : nested.places) {
        TVectorArray drawn;
        std::set<size_t> lines;
        for (const auto& contour : SplitContours(parts[number])) {
            const auto text = texts.find(StartOfContour(contour));
            if (text == texts.end()) drawn.insert(drawn.end(), contour.begin(), contour.end());
            else lines.insert(text->second);
        }
        for (const auto& step : {turn, move}) TransformRecords(step, drawn);
        result.records.insert(result.records.end(), drawn.begin(), drawn.end());
        for (const size_t i : lines) {
            auto slot = result.texts.lines[i];
            for (const auto& step : {turn, move}) TransformTextLine(slot.line, step);
            slot.line.layer = int16_t(layer);
            slot.frame = LayoutTextLine(result.texts.header, slot.line);
            result.texts.lines.push_back(slot);
        }
    }
    return result;
}

void StoreNestedParts(const TNestedParts& nested, TNestedLayer parts, const TNestingParams& params)
{
    constexpr int tooManyTexts = 1920;
    if (parts.texts.lines.size() > MaxTextLines) return InfoBox(GetProgramText(tooManyTexts));
    const int layer = params.TargetLayer;
    auto tool = ReadToolRecord(CurrentLayer);
    const auto before = CutOf(tool);
    const auto now = ReadToolRecord(layer);
    tool.ToolColor = now.ToolColor;
    if (CheckTool(now) != 0) StoreToolRecord(layer, tool);
    const bool passes = FollowTool(parts.records, {&before, 1}, CutOf(ReadToolRecord(layer)));
    TakeUndoSnapshot(UndoPlate | UndoTexts);
    for (const auto& [beside, records] : LayersBeside())
        if (std::ssize(records) < LayerRecordCounts[beside] && WriteVectorFile(LayerFileName(beside), records)) UpdateLayerCount(beside);
    if (!WriteVectorFile(LayerFileName(layer), parts.records) || !WriteTextStore(parts.texts)) return;
    LoadTextStoreHeader();
    UpdateLayerCount(layer);
    LayerActive[layer] = 1;
    LetLayerGoOut(CurrentLayer, false);       // the parts as they were drawn lie below
    LetLayerGoOut(layer);
    EnterLayer(layer);
    PlateExtents = nested.plate;
    StoreExtentsInParams();
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    const float margins = 2 * params.Margin, height = (HeightOf(nested.plate) - margins) * nested.usedPercent / 100 + margins;
    ShowStatusMessage(GetProgramText(4191) + " = " + SizeText(WidthOf(nested.plate), height), ColorSelected);
    if (passes) TellOfPasses();
}

// --- by hand -------------------------------------------------------------------------------------

// The point by which a part is held.
TVectorRecord StartOf(const TVectorArray& part) { return *std::ranges::find_if(part, BeginsContour); }

void MarkParts(const std::vector<TVectorArray>& parts)
{
    constexpr int boxColour = 8;
    for (const auto& part : parts) {
        const auto [min, max] = VectorArrayExtents(part);
        DrawWorldFrame({KindPoint, min.x, min.y}, {KindPoint, max.x, max.y}, DashedLine, 1, CopyMode, boxColour);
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
    const auto header = std::span(part).first(std::min(part.size(), std::size(TPathHeader{}.records)));
    DrawToolSketch(window.X1 + frame, window.Y1 + title, window.X2 - frame, window.Y2 - frame, ToolFromHeaderRecords(header));
}

// For as long as the button is held.
using TSteps = std::array<TPointTransform, 2>;
std::optional<TSteps> DragPart(const TVectorArray& part)
{
    constexpr int stepsInTurn = 12;
    TPopupWindowRecord toolWindow;
    ShowToolOfPart(part, toolWindow);
    const auto start = StartOf(part);
    const auto preview = PreviewOf(part);
    int steps = 0;
    const auto way = [&] {
        return TSteps{{{TurnPoints, float(steps % stepsInTurn * 2 * Pi / stepsInTurn), 0, start.x, start.y},
                       {MovePoints, CursorWorldPos.x - start.x, CursorWorldPos.y - start.y}}};
    };
    const auto placed = [&](TVectorArray records) {
        for (const auto& step : way()) TransformRecords(step, records);
        return records;
    };
    TRubberBand band;
    for (; MouseState() == MouseLeft; TrackCursor()) {
        if (ExtendedKeyFlag) steps += (LastKey == KeyF3) - (LastKey == KeyF4);
        band.Show(placed(preview));
    }
    return MouseState() == MouseNone ? std::optional(way()) : std::nullopt;
}

bool MoveTextsWithin(const TVectorArray& part, const TSteps& way)
{
    if (part[0].kind == KindBoxMin) return true;           // the path around a part that they have followed already
    const TOutline outline(part);
    auto store = ReadTextStore();
    bool moved = false;
    for (auto& [line, frame] : store.lines) {
        const auto letters = line.layer == CurrentLayer ? LettersOfLine(store.header, line) : TVectorArray{};
        if (letters.empty() || !outline.contains(letters[0].x, letters[0].y)) continue;
        for (const auto& step : way) TransformTextLine(line, step);
        frame = LayoutTextLine(store.header, line);
        moved = true;
    }
    return !moved || WriteTextStore(store);
}

}  // namespace

void NestPartsOnPlate()
{
    constexpr int firstMessage = 4185;
    TTextsByStart texts;
    const auto parts = BuildNestingParts(ContoursToNest(texts));
    auto params = GetParam(NestingBlock);
    if (parts.empty() || !NestingDialog(params)) return;
    const float radius = ReadToolRecord(params.Tool).FrS;
    const TNestingView view{[&](const TExtentsRecord& plate, bool trial) { ShowEmptyPlate(plate, params.Margin, trial); }, ShowPart};
    const auto taken = PlacesTaken();
    const auto nested = params.PlateGrowth == PlateFixed ? NestParts(parts, params, radius, PlateExtents, view, taken)
                                                         : NestWithPlateGrowth(parts, params, radius, PlateExtents, view, taken);
    ClearProgressBox();
    ClearStatusLine();
    if (nested) return StoreNestedParts(*nested, NestedLayer(*nested, parts, texts, params.TargetLayer), params);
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
    TakeUndoSnapshot(UndoTexts);
    TOverlay marks;
    marks.Add([&] { MarkParts(parts); });
    ShowArrangingHint();
    WaitMouseRelease();
    for (TrackCursor(); MouseState() != MouseRight && UiInterrupt != InterruptLeaves; TrackCursor()) {
        if (MouseState() != MouseLeft || !WorkAreaRegion.Contains(MouseX, MouseY)) continue;
        const TVectorRecord cursor{KindPoint, CursorWorldPos.x, CursorWorldPos.y};
        auto& part = *std::ranges::min_element(parts, {}, [&](const auto& p) { return PointDistance(StartOf(p), cursor); });
        if (const auto way = DragPart(part)) {
            if (!MoveTextsWithin(part, *way)) break;
            for (const auto& step : *way) TransformRecords(step, part);
        }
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
