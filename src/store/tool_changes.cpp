#include "store/tool_changes.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <memory>
#include <string_view>

#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/element_homes.h"
#include "store/elements.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/main_caption.h"

namespace {

constexpr float SameDepth = 0.002f;

bool AreEqual(float a, float b) { return std::abs(a - b) < SameDepth; }
bool SamePlace(const TVectorRecord& a, const TVectorRecord& b) { return a.x == b.x && a.y == b.y; }
bool IsFlat(const TVectorRecord& r) { return r.kind == KindPoint && !StartsGroupShape(r); }
bool IsStep(const TVectorRecord& flat, const TVectorRecord& raised) { return IsFlat(flat) && SamePlace(flat, raised); }

struct TRun { size_t first, last; };          // records with depths of their own, one behind the other
std::vector<TRun> RunsOf(const TVectorArray& element)
{
    std::vector<TRun> runs;
    for (size_t i = 0; i < element.size(); i++) {
        if (element[i].kind != KindLine) continue;
        if (i > 0 && element[i - 1].kind == KindLine) runs.back().last = i;
        else runs.push_back({i, i});
    }
    return runs;
}

bool RisesOntoTab(const TVectorArray& element, TRun run) { return run.first > 1 && IsStep(element[run.first - 1], element[run.first]); }
bool SinksFromTab(const TVectorArray& element, TRun run) { return run.last + 1 < element.size() && IsStep(element[run.last + 1], element[run.last]); }

// Straight up from the ground and level from there. Where the user gave a corner a depth, the lines slope.
bool IsTab(const TVectorArray& element, TRun run)
{
    const auto isLevel = [&](const TVectorRecord& r) { return AreEqual(r.z, element[run.first].z); };
    return run.last > run.first && std::all_of(element.begin() + run.first, element.begin() + run.last + 1, isLevel) &&
           (RisesOntoTab(element, run) || SinksFromTab(element, run));
}

// The place where the tool rises, which is the record before the run, moves back along the contour or, below 0, ahead.
void MoveRise(TVectorArray& element, TRun run, float back)
{
    const float z = element[run.first].z;
    const auto as = [&](const TVectorRecord& at, bool onTab) { return TVectorRecord{onTab ? KindLine : KindPoint, at.x, at.y, onTab ? z : 0}; };
    element.erase(element.begin() + run.first - 1);
    size_t i = run.first - 1;
    const bool longer = back > 0;
    const auto next = [&] { return longer ? i - 1 : i + 1; };
    const auto mayPass = [&] { return longer ? i > 1 && IsFlat(element[i - 1]) : i + 2 < run.last; };
    float left = std::abs(back);
    for (float step; mayPass() && (step = PointDistance(element[i], element[next()])) <= left; left -= step) {
        element[i] = as(element[i], longer);
        i = next();
    }
    const auto &from = element[i], &to = element[next()];
    const float length = PointDistance(from, to), share = length > 0 ? std::min(left / length, 1.0f) : 0;
    const TVectorRecord rise{KindPoint, std::lerp(+from.x, +to.x, share), std::lerp(+from.y, +to.y, share), 0};
    element[i] = as(element[i], longer);
    element.insert(element.begin() + (longer ? i : i + 1), {as(rise, false), as(rise, true)});
}

void Widen(TVectorArray& element, TRun run, float by)
{
    if (by == 0) return;
    if (RisesOntoTab(element, run)) return MoveRise(element, run, by);
    std::ranges::reverse(element);            // it begins on the tab
    MoveRise(element, {element.size() - 1 - run.last, element.size() - 1 - run.first}, by);
    std::ranges::reverse(element);
}

// A layer that has no tool yet cuts nothing. Once it gets one, its tabs are as high as the user last wanted them.
float DepthFor(const TToolCut& now, const TToolCut& before, float depth)
{
    if (now.depth == 0) return depth;
    return std::max(before.depth == 0 ? now.depth - GetParam(GeneralBlock).TabHeight : depth + now.depth - before.depth, 0.0f);
}

void FollowWithTabs(TVectorArray& element, const TToolCut& before, const TToolCut& now)
{
    auto feeds = TakeFeeds(element);
    std::vector<float> known{before.depth};   // of the tool and its tabs; ramps lead down to them
    for (const auto& run : RunsOf(element))
        if (IsTab(element, run)) known.push_back(+element[run.first].z);
    auto runs = RunsOf(element);
    for (auto run = runs.rbegin(); run != runs.rend(); ++run) {           // from the end, as some get more records
        const std::span points(element.begin() + run->first, element.begin() + run->last + 1);
        const float deepest = std::ranges::max(points, {}, [](const auto& r) { return +r.z; }).z;
        if (deepest <= 0 || std::ranges::none_of(known, [=](float depth) { return AreEqual(depth, deepest); })) continue;
        const bool isTab = IsTab(element, *run);
        const float scale = DepthFor(now, before, deepest) / deepest;
        for (auto& r : points) r.z *= scale;
        const size_t size = element.size(), behind = size - run->first;
        if (isTab) Widen(element, *run, 2 * (now.radius - before.radius));
        for (auto& feed : feeds)
            if (feed.behind >= behind) feed.behind += element.size() - size;
    }
    PutFeedsBack(element, feeds);
}

// Passes go down to the depth that the tool had. With an extra depth they run level below it; a slope only touches its deepest point.
bool IsPass(std::span<const TVectorRecord> element, float toolDepth)
{
    float deepest = -1;
    bool runsLevel = false;
    for (const auto& r : element) {
        if (r.kind != KindLine) continue;
        runsLevel = AreEqual(r.z, deepest) || (runsLevel && r.z < deepest);
        deepest = std::max(deepest, +r.z);
    }
    return deepest >= 0 && (AreEqual(deepest, toolDepth) || (runsLevel && toolDepth > 0 && deepest > toolDepth));
}

std::string_view BytesOf(const TVectorArray& records, TElementRange element)
{
    return {reinterpret_cast<const char*>(&records[element.first]), (element.last - element.first) * sizeof(TVectorRecord)};
}

}  // namespace

bool StandsOnTabs(const TVectorArray& element)
{
    return std::ranges::any_of(RunsOf(element), [&](const TRun& run) { return IsTab(element, run); });
}

std::vector<bool> RecordsOnTabs(TVectorArray element)
{
    std::vector<bool> onTabs(element.size());
    std::vector<size_t> places;               // of what is no feed
    for (size_t i = 0; i < element.size(); i++)
        if (!ChangesFeed(element[i].kind)) places.push_back(i);
    TakeFeeds(element);
    for (const auto& run : RunsOf(element))
        if (IsTab(element, run))
            for (size_t i = run.first; i <= run.last; i++) onTabs[places[i]] = true;
    return onTabs;
}

TToolCut CutOf(const TToolRecord& tool) { return {tool.FEt, tool.FrS}; }
bool CutAlike(const TToolCut& a, const TToolCut& b) { return a.depth == b.depth && a.radius == b.radius; }

bool FollowTool(TVectorArray& records, std::span<const TToolCut> before, const TToolCut& now)
{
    if (before.empty()) return false;
    bool passes = false, inPath = false;
    size_t number = 0;
    std::vector<bool> inPasses;               // found out when one looks like a pass
    const auto isInPasses = [&](size_t element) {
        if (inPasses.empty()) inPasses = CutInPasses(records);
        return inPasses[element];
    };
    TVectorArray followed;
    followed.reserve(records.size());
    for (size_t first = 0, end; first < records.size(); first = end) {
        end = ElementEnd(records, first);
        const auto kind = records[first].kind;
        if (IsPathBorder(records[first])) inPath = kind == KindToolShape;
        const std::span element(records.begin() + first, records.begin() + end);
        const bool isElement = IsPlace(records[first]);
        const auto& tool = before[isElement && number + 1 < before.size() ? number : before.size() - 1];
        number += isElement;
        if (!isElement || inPath || CutAlike(tool, now)) {
            Append(followed, element);
        } else if (HasTabs(element)) {
            TVectorArray changed(element.begin(), element.end());
            FollowWithTabs(changed, tool, now);
            Append(followed, changed);
        } else {
            passes = passes || (tool.depth != now.depth && IsPass(element, tool.depth) && (tool.ofPath || isInPasses(number - 1)));
            Append(followed, element);
        }
    }
    records = std::move(followed);
    return passes;
}

bool FollowTool(std::string& records, const TToolCut& before, const TToolCut& now)
{
    if (records.empty() || CutAlike(before, now)) return false;
    TVectorArray followed(records.size() / sizeof(TVectorRecord));
    std::memcpy(static_cast<void*>(followed.data()), records.data(), followed.size() * sizeof(TVectorRecord));
    const bool passes = FollowTool(followed, {&before, 1}, now);
    records.assign(reinterpret_cast<const char*>(followed.data()), followed.size() * sizeof(TVectorRecord));
    return passes;
}

void TellOfPasses() { InfoBox(TextLines({6182, 6183})); }

std::vector<TToolCut> ToolsOfElements(const TVectorArray& elements, int layer)
{
    const auto whole = WholeLayer(layer);
    std::map<std::string_view, TToolCut> ofPaths;
    TToolRecord tool;
    bool inPath = false;
    for (size_t first = 0, end; first < whole.size(); first = end) {
        end = ElementEnd(whole, first);
        const auto kind = whole[first].kind;
        if (IsPathBorder(whole[first])) inPath = kind == KindToolShape;
        ApplyPathHeaderRecord(whole[first], tool);
        if (inPath && StartsElement(kind)) ofPaths.emplace(BytesOf(whole, {first, end}), TToolCut{tool.FEt, tool.FrS, true});
    }
    const auto ofLayer = CutOf(ReadToolRecord(layer));
    std::vector<TToolCut> tools;
    for (const auto& element : ElementsOf(elements)) {
        const auto found = ofPaths.find(BytesOf(elements, element));
        tools.push_back(found == ofPaths.end() ? ofLayer : found->second);
    }
    return tools;
}

void ChangeTools(const TToolTable& tools)
{
    const auto before = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    PutParam(ToolTableBlock, tools);
    bool passes = false;
    std::vector<TFileContent> changes;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto was = CutOf((*before)[layer]), now = CutOf(tools[layer]);
        const auto name = LayerFileName(layer);
        if (CutAlike(was, now)) continue;
        if (auto records = VectorRecordCount(name) > 0 ? ReadVectors(name) : std::nullopt) {
            passes |= FollowTool(*records, {&was, 1}, now);
            changes.push_back(VectorsAs(name, *records));
        }
        for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}}) {
            const auto home = used ? ReadHome(file) : std::nullopt;
            auto elements = home && home->layer == layer && !FileHasPathRecords(name) ? ReadVectors(file) : std::nullopt;
            if (!elements) continue;
            const auto places = PlacesOf(*elements, *home);
            passes |= FollowTool(*elements, {&was, 1}, now);
            changes.insert(changes.end(), {VectorsAs(file, *elements), HomeNote(file, HomeOf(layer, *elements, places))});
        }
    }
    if (!changes.empty() && !ReplaceFiles(changes)) ErrorBox(MessageShortWrite);
    UpdateMainCaption();                      // it names the current layer's
    if (passes) TellOfPasses();
}
