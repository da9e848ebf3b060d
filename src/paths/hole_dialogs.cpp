#include "paths/hole_dialogs.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/cut_out_paths.h"
#include "paths/cut_out_settings.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "tools/tool_sketch.h"

namespace {

// The library may change the layer's tool, but not take another one.
int KeepToolOfLayer(int)
{
    int tool = CurrentLayer;
    if (SelectToolFromLibrary(tool, ToolCount - 1, ToolPageDrilling) && tool != CurrentLayer) ErrorBoxText(GetProgramText(3387) + '!');
    return CurrentLayer;
}

TParamDialogItem ToolOfLayerRow()
{
    const auto name = [](int tool) { return "# " + std::to_string(tool); };
    return {.Kind = 'P', .Value = float(CurrentLayer), .Name = name, .Pick = KeepToolOfLayer, .ToolPage = ToolPageDrilling, .PickGoesOn = true};
}

enum TLine {
    EndFeedLine = 0x001, EndDistanceLine = 0x002, FirstPlungeLine = 0x004, DrillCycleLine = 0x008,
    PlungeAngleLine = 0x010, DirectionLine = 0x020, TabLines = 0x040,
    AllLines = 0x07F,
};

void EditLines(int lines)
{
    using T = TCutOutParams;
    const auto shown = [lines](int line) { return (lines & line) != 0; };
    auto settings = GetParam(CutOutBlock);
    settings.RampFromVertical = 90 - settings.RampFromVertical;             // shown as the plunge angle
    const float tabHeight = settings.TabHeight, proposed = settings.TabHeight = TabHeightOf(settings, ReadToolRecord(CurrentLayer).FEt);
    const bool accepted = EditSettings(settings, 2699, {
        {2700, &T::EndFeedPercent, Row::Number(1, 100), {}, shown(EndFeedLine)},
        {2701, &T::EndFeedDistance, Row::Number(0, 10000), {}, shown(EndDistanceLine)},
        {3276, &T::FirstPlungePercent, Row::Number(1, 100), {}, shown(FirstPlungeLine)},
        {3913, &T::DrillCycle, Row::Choice({3914, 3915, 3916}), {}, shown(DrillCycleLine)},
        {2702, &T::RampFromVertical, Row::Number(5, 90), {}, shown(PlungeAngleLine)},
        {2988, &T::Direction, Row::Choice({1472, 1473}), {}, shown(DirectionLine)},
        {3388, &T::TabCount, Row::Whole(0, 4), {}, shown(TabLines)},
        {3389, &T::TabAngle, Row::Number(-180, 360), {}, shown(TabLines)},
        {3390, &T::TabWidth, Row::Number(0, 100), {}, shown(TabLines)},
        {3391, &T::TabHeight, Row::Number(0, 10), {}, shown(TabLines)},
    });
    settings.RampFromVertical = 90 - settings.RampFromVertical;
    if (settings.TabHeight == proposed) settings.TabHeight = tabHeight;     // or it would hold for thinner parts, too
    if (accepted) PutParam(CutOutBlock, settings);
}

struct TDrawnHoles { float smallest = 0, largest = 0; bool round = true; };

TDrawnHoles DrawnHoles(const TVectorArray& elements)
{
    constexpr double tolerance = 0.05;
    TDrawnHoles holes;
    for (const auto& element : SplitContours(elements)) {
        if (!CanClose(element) || !SamePoint(element.front(), element.back())) continue;     // points and open lines only mark a place
        const auto [low, high] = VectorArrayExtents(element);
        const float width = high.x - low.x, height = high.y - low.y, diameter = std::max(width, height);       // points lie seldom at all four ends
        holes.smallest = holes.largest == 0 ? diameter : std::min(holes.smallest, diameter);
        holes.largest = std::max(holes.largest, diameter);
        const double disc = double(diameter) * diameter * Pi / 4, area = std::abs(SignedArea(PolygonsOf(element)));
        holes.round &= std::abs(width - height) < tolerance * diameter && std::abs(area - disc) < tolerance * disc;
    }
    return holes;
}

bool AreAlike(const TDrawnHoles& holes)
{
    constexpr float sameSize = 0.05f;
    return holes.largest - holes.smallest < sameSize;
}

}  // namespace

bool LeaveOutlinesOfHoles()
{
    auto records = ReadVectorFile(SelectionFile);
    PenUpPointsToStarts(records);             // a group of circles is none around them
    std::vector<TExtentsRecord> holes;
    for (const auto& contour : SplitContours(records)) holes.push_back(VectorArrayExtents(contour));
    const auto goesRound = [&](std::span<const TVectorRecord> element) {
        TVectorArray outline(element.begin(), element.end());
        PenUpPointsToStarts(outline);
        if (SplitContours(outline).size() != 1 || !CanClose(outline)) return false;
        const auto [low, high] = VectorArrayExtents(outline);
        const bool isCircle = DrawnDiameter(outline) > 0;
        return std::ranges::any_of(holes, [&](const TExtentsRecord& hole) {
            constexpr float near = 0.1f;
            const bool isWithin = hole.min.x > low.x && hole.min.y > low.y && hole.max.x < high.x && hole.max.y < high.y;
            const bool isMiddle = std::abs(low.x + high.x - hole.min.x - hole.max.x) + std::abs(low.y + high.y - hole.min.y - hole.max.y) < near;
            const float width = hole.max.x - hole.min.x;
            return isWithin && !(isCircle && isMiddle && (width == 0 || high.x - low.x < WidestSink * width));     // a circle's middle is marked, too
        });
    };
    const auto split = PickElementsIf(ReadVectorFile(SelectionFile), goesRound);
    return split.taken.empty() || ReturnFromSelection(split);
}

float DrawnDiameter(const TVectorArray& elements)
{
    const auto holes = DrawnHoles(elements);
    return holes.round && AreAlike(holes) ? holes.largest : 0;
}

bool MayGetOneSize(const TVectorArray& elements, float proposed, float accepted)
{
    constexpr float sameNumber = 0.001f;
    if (std::abs(accepted - proposed) >= sameNumber) return true;
    constexpr int messageNotRound = 6960, messageRoundHole = 6961, messageDiffer = 6900, messageOneSize = 6901, goOn = 15;
    const auto holes = DrawnHoles(elements);
    if (!holes.round) return AskYesNo(TextLines({messageNotRound, messageRoundHole, goOn}));
    return AreAlike(holes) || AskYesNo(TextLines({messageDiffer, messageOneSize, goOn}));
}

bool RunHoleOperationWindow(std::string_view title, const TDialogPicture& picture, int& tool, int& layer, const std::vector<THoleValue>& values)
{
    const bool ofLayer = tool < 0;
    std::vector<TParamDialogItem> items;
    items.push_back(ofLayer ? ToolOfLayerRow() : Row::Tool(ToolPageDrilling).Item);
    items[0].Caption = GetProgramText(682);
    if (!ofLayer) {
        items[0].Value = float(tool);
        items.push_back(Row::Layer().Item);
        items[1].Caption = GetProgramText(2183);
        items[1].Value = float(layer);
    }
    const size_t first = items.size();
    for (const auto& value : values) {
        items.push_back({.Caption = value.Caption, .Value = value.Value, .Min = value.Min, .Max = value.Max});
        if (value.Whole) items.back().Kind = 'I', items.back().Decimals = 0;
    }
    const auto plainSketch = std::exchange(ToolSketchHook, [](int x1, int y1, int x2, int y2, int index) {
        DrawToolSketch(x1, y1, x2, y2, ReadToolRecord(index), SketchWithInfeed);
    });
    const bool accepted = RunParamDialog(title, items, {.Picture = picture, .FirstLine = ofLayer ? 2 : 1});
    ToolSketchHook = plainSketch;
    if (!accepted) return false;

    tool = int(items[0].Value);
    if (!ofLayer) layer = int(items[1].Value);
    for (size_t i = 0; i < values.size(); i++) values[i].Value = items[first + i].Value;
    return true;
}

void EditCutOutSettings() { EditLines(AllLines); }
void EditDrillRowSettings() { EditLines(FirstPlungeLine | DrillCycleLine); }
void EditHoleSettings() { EditLines(PlungeAngleLine | TabLines); }
