#include "paths/hole_dialogs.h"

#include <cmath>
#include <utility>

#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/path_connection.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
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
    return {.Kind = 'P', .Name = name, .Pick = KeepToolOfLayer, .ToolPage = ToolPageDrilling, .PickGoesOn = true};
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
    if (shown(TabLines)) settings.TabsOfPath = 0;
    if (!accepted) return;
    const auto before = GetPropertyCuts();
    PutParam(CutOutBlock, settings);
    if (GetPropertyCuts() != before) PutParam(OwnPropertyCutsBlock, GetPropertyCuts());
}

}  // namespace

// Some programs write circles as single lines.
std::vector<TVectorArray> HolesAmong(const TVectorArray& elements)
{
    return SplitContours(ConnectPathsIterative(elements, {}, LargestGapInContours).records);
}

TVectorArray HoleCentres(const TVectorArray& elements)
{
    constexpr double samePlace = 0.1;         // the middle of a circle of few lines lies a little beside its centre point
    TVectorArray centres;
    for (const auto& hole : HolesAmong(elements)) {
        const auto box = VectorArrayExtents(hole);
        centres.push_back({KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0});
    }
    return EachPlaceOnce(centres, samePlace);
}

float DrawnDiameter(const TVectorArray& elements)
{
    for (const auto& hole : HolesAmong(elements)) {
        const auto box = VectorArrayExtents(hole);
        const float across = (box.max.x - box.min.x + box.max.y - box.min.y) / 2;
        if (across <= SamePointDistance) continue;
        // A circle's box is narrower, where no corner lies at its side.
        constexpr float narrower = 0.02f;
        const size_t third = hole.size() / 3;
        const float circle = 2 * CircleThrough3Points(hole[0], hole[third], hole[2 * third]).z;
        return std::abs(circle - across) < narrower * across ? circle : across;
    }
    return 0;
}

bool RunHoleOperationWindow(std::string_view title, const TDialogPicture& picture, int& tool, int& layer, const std::vector<THoleValue>& values)
{
    const bool ofLayer = tool < 0;
    float chosenTool = float(ofLayer ? CurrentLayer : tool), chosenLayer = float(layer);
    std::vector<TParamDialogItem> items;
    std::vector<float*> answers;               // one for each line
    const auto add = [&](TParamDialogItem item, const std::string& caption, float& value) {
        item.Caption = caption;
        item.Value = value;
        items.push_back(std::move(item));
        answers.push_back(&value);
    };
    add(ofLayer ? ToolOfLayerRow() : Row::Tool(ToolPageDrilling).Item, GetProgramText(682), chosenTool);
    if (!ofLayer) add(Row::Layer().Item, GetProgramText(2183), chosenLayer);
    for (const auto& value : values)
        add({.Kind = value.Whole ? 'I' : 'S', .Min = value.Min, .Max = value.Max, .Decimals = value.Whole ? 0 : 3}, value.Caption, value.Value);
    const auto plainSketch = std::exchange(ToolSketchHook, [](int x1, int y1, int x2, int y2, int index) {
        DrawToolSketch(x1, y1, x2, y2, ReadToolRecord(index), SketchWithInfeed);
    });
    const bool accepted = RunParamDialog(title, items, {.Picture = picture, .FirstLine = ofLayer ? 2 : 1});
    ToolSketchHook = plainSketch;
    if (!accepted) return false;

    for (size_t i = 0; i < items.size(); i++) *answers[i] = items[i].Value;
    tool = int(chosenTool);
    layer = int(chosenLayer);
    return true;
}

void EditCutOutSettings() { EditLines(AllLines); }
void EditDrillRowSettings() { EditLines(FirstPlungeLine | DrillCycleLine); }
void EditHoleSettings() { EditLines(PlungeAngleLine | TabLines); }
