#include "paths/hole_dialogs.h"

#include <algorithm>
#include <utility>

#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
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
    if (accepted) PutParam(CutOutBlock, settings);
}

std::vector<float> DrawnDiameters(const TVectorArray& elements)
{
    std::vector<float> diameters;
    for (const auto& element : SplitContours(elements)) {
        if (element.size() < 2) continue;     // a mark that an older drawing has kept
        const auto box = VectorArrayExtents(element);
        diameters.push_back((box.max.x - box.min.x + box.max.y - box.min.y) / 2);
    }
    return diameters;
}

bool AreAlike(const std::vector<float>& diameters)
{
    constexpr float sameSize = 0.05f;
    return diameters.empty() || std::ranges::max(diameters) - std::ranges::min(diameters) < sameSize;
}

}  // namespace

float DrawnDiameter(const TVectorArray& elements)
{
    const auto diameters = DrawnDiameters(elements);
    return diameters.empty() || !AreAlike(diameters) ? 0 : diameters[0];
}

bool MayGetOneSize(const TVectorArray& elements)
{
    constexpr int messageDiffer = 6900, messageOneSize = 6901, goOn = 15;
    return AreAlike(DrawnDiameters(elements)) || AskYesNo(TextLines({messageDiffer, messageOneSize, goOn}));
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
