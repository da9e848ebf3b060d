#include "machining/holding_tabs.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <utility>

#include "edit/element_frame.h"
#include "machining/picked_contours.h"
#include "paths/contour_transform.h"
#include "paths/contours.h"
#include "paths/end_feed.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/window_note.h"
#include "ui/world_view.h"

namespace {

using T = TGeneralSettings;

constexpr int MessageOpen = 1508, MessageTooShort = 2361, MessageOverlap = 2362;

float TabLength(const T& settings, const TToolRecord& tool) { return settings.TabWidth + 2 * tool.FrS; }
float TabDepth(const T& settings, const TToolRecord& tool) { return std::max(tool.FEt - settings.TabHeight, 0.0f); }
double LengthOf(const TVectorArray& contour) { return RunAlong(contour, std::numeric_limits<double>::max()).lengths.back(); }

bool CheckTabTool(const TToolRecord& tool, const T& settings)
{
    constexpr float thinnestCut = 0.1f - 0.0001f;
    const auto tell = [](std::initializer_list<int> messages) {
        InfoBox(TextLines(messages));
        return false;
    };
    if (tool.FrS < 0.01f) return tell({508, 1032});
    if (tool.FEt < settings.TabHeight + thinnestCut) return tell({1505, 978, 2845});
    return tool.WSt != 0 || tell({508, 1034});
}

// Without a tool each path has its own.
bool HoldingTabsDialog(T& settings, TTabVariant variant, const TToolRecord* tool)
{
    std::vector<TDialogText> modes{2945, 2946, 2947};
    if (tool) modes.push_back(2948);
    if (variant == TabsInPaths || settings.TabMode < TabAtPoint || settings.TabMode > modes.size()) settings.TabMode = TabAtPoint;
    const float highest = tool ? std::max(+tool->FEt, 0.001f) : variant == TabsInPaths ? 100 : 1000;
    const TModalScreen dimmed;
    const auto sketch = tool ? std::make_unique<TToolPanel>(*tool, 0, 48, SketchDrilling) : nullptr;
    return EditSettings(settings, WithNote(MachiningTitle(2345), {6109, 6110, 6111}), {
        {2346, &T::TabWidth,  Row::Number(0.001f, 1000)},
        {2347, &T::TabHeight, Row::Number(0.001f, highest)},
        {2944, &T::TabMode,   Row::Choice(modes), {}, variant == TabsAnywhere},
    }, {.Picture = {tool ? "_HaltestegeP" : "_HaltestegeP2D", 240, 80}, .Dimmed = false});
}

// A narrow closed contour beside the stretch around the start, as far away as the tool is wide at the tab's top.
TVectorArray TabBand(const TVectorArray& contour, const T& settings, const TToolRecord& tool)
{
    constexpr float bandWidth = 0.02f;
    const double half = TabLength(settings, tool) / 2;
    auto stretch = RunAlong({contour.rbegin(), contour.rend()}, half).points;
    std::ranges::reverse(stretch);
    const auto ahead = RunAlong(contour, half).points;
    stretch.insert(stretch.end(), ahead.begin() + 1, ahead.end());
    for (auto& r : stretch) r = {KindPoint, r.x, r.y, 0};
    stretch[0].kind = KindContour;

    const float distance = 2 * (float(std::tan(tool.FWi * Degree)) * TabDepth(settings, tool) + tool.FrS);
    auto band = TransformInSteps(stretch, 0, -distance);
    auto back = TransformInSteps(stretch, 0, -distance - bandWidth);
    if (band.empty() || back.empty()) return {};
    back[0].kind = KindPoint;
    band.insert(band.end(), back.rbegin(), back.rend());
    band.push_back(StartAsPoint(band));
    return band;
}

std::optional<TVectorArray> WithTab(const TContourPick& pick, const T& settings)
{
    constexpr int tabsInContour = 5;
    constexpr int beforeLeadIn = 6908;
    const auto refuse = [](std::initializer_list<int> messages) {
        InfoBox(TextLines(messages));
        return std::nullopt;
    };
    if (!CheckTabTool(pick.tool, settings)) return {};
    const float length = TabLength(settings, pick.tool);
    if (LengthOf(pick.contour) <= tabsInContour * length) return refuse({MessageTooShort});
    if (!SamePoint(pick.contour.front(), pick.contour.back())) return RoundOf(pick.contour) ? refuse({MessageOpen, beforeLeadIn}) : refuse({MessageOpen});
    auto contour = settings.TabMode == TabAtStart ? pick.contour : StartingNearest(pick.contour, pick.at);
    if (!contour) return {};
    if (settings.TabMode == TabAsBand) return JoinContours({pick.contour, TabBand(*contour, settings, pick.tool)});
    if (!MarkTabAtContourEnd(*contour, length, TabDepth(settings, pick.tool))) return refuse({MessageOverlap});
    return contour;
}

// From above a tab looks like the rest of its contour: until the next redraw, those of the layer stand out.
void ShowTabs()
{
    HideSoftCursor();
    SetDrawMode(CopyMode, ColorSelected);
    SetLineStyle(0, SolidLine, 3);
    auto records = ReadVectorFile(CurrentLayerFile());
    PenUpPointsToStarts(records);
    for (const auto& contour : SplitContours(records)) {
        if (std::ranges::count(contour, KindPoint, &TVectorRecord::kind) == 0) continue;      // it has depths of its own all along
        for (size_t i = 1; i < contour.size(); i++) {
            const auto &from = contour[i - 1], &to = contour[i];
            if (from.kind != KindLine || to.kind != KindLine || from.z != to.z) continue;
            WorldMoveTo(from.x, from.y);
            WorldLineTo(to.x, to.y);
        }
    }
    SetLineStyle(0, SolidLine, 1);
}

// Where the contour closes, whatever leads in and out there. An arc lies close beside the end of the tab, which is longer by that;
// a ramp that comes down over it stays above.
bool MarkTabWhereItCloses(TVectorArray& contour, const T& settings, const TToolRecord& tool)
{
    float length = TabLength(settings, tool);
    const float depth = TabDepth(settings, tool);
    if (LengthOf(contour) <= length) return true;
    const auto round = RoundOf(contour).value_or(TRound{0, contour.size() - 1});
    const auto first = contour.begin() + round.first, behind = contour.begin() + round.last + 1;
    TVectorArray leadIn(contour.begin(), first), closed(first, behind), leadOut(behind, contour.end());
    auto start = std::exchange(closed[0], TVectorRecord{KindContour, first->x, first->y, 0});
    if (!leadIn.empty() && start.kind == KindPoint) length += std::min(PointDistance(leadIn[0], start), 4 * tool.FrS);
    if (!MarkTabAtContourEnd(closed, length, depth)) return false;

    for (auto& r : leadIn)
        if (r.kind == KindLine) r.z = std::min(+r.z, depth);
    if (start.kind == KindLine) start.z = std::min(+start.z, depth);
    closed[0] = start;
    const TVectorRecord downAgain{KindPoint, start.x, start.y, 0};
    if (start.kind == KindLine) closed.insert(closed.begin() + 1, downAgain);
    if (!std::ranges::all_of(leadOut, IsToolRecord)) closed.push_back(downAgain);
    contour = JoinContours({leadIn, closed, leadOut});
    return true;
}

bool AddTabs(TVectorArray& element, const T& settings, const TToolRecord& tool)       // to each shape of a group
{
    const bool isGroup = std::ranges::any_of(element, StartsGroupShape);
    PenUpPointsToStarts(element);
    TVectorArray changed;
    bool allFit = true;
    for (const auto& [first, last] : ElementsOf(element)) {
        TVectorArray contour(element.begin() + first, element.begin() + last);
        allFit &= MarkTabWhereItCloses(contour, settings, tool);
        Append(changed, contour);
    }
    if (isGroup) JoinToGroup(changed);
    element = std::move(changed);
    return allFit;
}

// Known by where they begin. Passes have depths of their own all along, as if there were a tab already.
void TellWithoutTab(const TVectorArray& records, std::span<const size_t> refused)
{
    const auto elements = ElementsOf(records);
    const auto inPasses = CutInPasses(records);
    std::span<const TVectorRecord> passes;
    bool overlaps = false;
    for (size_t i = 0; i < elements.size(); i++) {
        const auto [first, last] = elements[i];
        if (!std::ranges::binary_search(refused, first)) continue;
        const auto element = std::span(records).subspan(first, last - first);
        if (inPasses[i] && !HasTabs(element)) passes = element;
        else overlaps = true;
    }
    if (overlaps) InfoBox(GetProgramText(MessageOverlap));
    if (!passes.empty()) RefuseForPasses(passes);
}

}  // namespace

TVectorArray WithTabsEverywhere(const TVectorArray& records, const T& settings, const TToolRecord& layerTool)
{
    TVectorArray out;
    auto tool = layerTool;
    std::vector<size_t> refused;
    for (auto r = records.begin(); r != records.end();) {
        if (r->kind != KindContour) {
            ApplyPathHeaderRecord(*r, tool);
            if (r->kind == KindToolNumber) CheckTabTool(tool, settings);
            if (r->kind == KindPathEnd) tool = layerTool;
            out.push_back(*r++);
            continue;
        }
        const auto end = records.begin() + ElementEnd(records, r - records.begin());
        TVectorArray element(r, end);
        if (!AddTabs(element, settings, tool)) refused.push_back(size_t(r - records.begin()));
        Append(out, element);
        r = end;
    }
    if (!refused.empty()) TellWithoutTab(records, refused);
    return out;
}

void HoldingTabsCommand(TTabVariant variant)
{
    if (!PrepareCurrentLayerEdit(0)) return;
    const bool paths = CurrentLayerHasPaths();
    if (!paths && variant == TabsInPaths) return InfoBox(TextLines({3744, 3745}));
    const auto tool = ReadToolRecord(CurrentLayer);
    auto settings = GetParam(GeneralBlock);
    if (!HoldingTabsDialog(settings, variant, paths ? nullptr : &tool)) return;
    PutParam(GeneralBlock, settings);
    if (!paths && !CheckTabTool(tool, settings)) return;
    if (settings.TabMode != TabsEverywhere) return ChangePickedContours([&](TContourPick& pick) { return WithTab(pick, settings); }, ShowTabs);

    TLayerEdit edit;
    if (!edit.Begin(EditClearsMarkers)) return;
    edit.records = WithTabsEverywhere(edit.records, settings, tool);
    if (edit.Store()) ShowTabs();
}
