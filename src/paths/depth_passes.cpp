#include "paths/depth_passes.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "paths/contours.h"
#include "paths/end_feed.h"
#include "paths/milling_params.h"
#include "paths/spirals.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/fields.h"

namespace {

constexpr float SteepestHelix = 5, Vertical = 89.9f;          // degrees
constexpr float SmallestInfeed = 0.001f, SameDepth = 0.002f;
constexpr float SmallestRamp = 0.01f, SmallestStep = 0.05f;   // what is lower than that needs no ramp

// A contour's points with their full depths; new feeds on the way stay among them.
TVectorArray WithDepths(const TVectorArray& contour, float depthOfPoints)
{
    const auto next = std::ranges::find_if_not(contour.begin() + 1, contour.end(), IsToolRecord);
    if (next == contour.end()) return {};
    const auto& start = contour[0];
    const bool slantsDown = next->kind == KindLine && (next->x != start.x || next->y != start.y);
    TVectorArray deep{{KindLine, start.x, start.y, next->kind == KindPoint ? depthOfPoints : slantsDown ? 0 : +next->z}};
    for (auto r = contour.begin() + 1; r != contour.end(); ++r)
        deep.push_back(r->kind == KindPoint ? TVectorRecord{KindLine, r->x, r->y, depthOfPoints} : *r);
    return deep;
}

const TVectorRecord& LastPlace(const TVectorArray& path) { return *std::find_if_not(path.rbegin(), path.rend(), IsToolRecord); }

void Add(TVectorArray& output, const TVectorRecord& r)
{
    const bool repeated = !output.empty() && output.back().kind == r.kind && output.back().x == r.x && output.back().y == r.y && output.back().z == r.z;
    if (!repeated) output.push_back(r);
}

struct TPass {
    std::function<float(float depth)> ground; // how deep it is cut already where the pass goes to a depth
    float rampLength = 0;
};

// The tool is down at the contour's start, or gets there first.
void AppendPass(TVectorArray& output, const TVectorArray& contour, const TPass& pass, bool isDown)
{
    const auto& start = contour.front();
    if (!isDown) Add(output, {KindContour, start.x, start.y, 0});
    if (pass.rampLength > SmallestRamp && start.z - pass.ground(start.z) > SmallestStep) {
        const auto run = ThereAndBack(contour, pass.rampLength / 2);
        const double whole = run.lengths.back();
        for (size_t i = 0; i < run.points.size(); i++) {
            const auto& p = run.points[i];
            const float share = whole > 0 ? float(run.lengths[i] / whole) : 1;
            Add(output, {KindLine, p.x, p.y, std::lerp(pass.ground(p.z), +p.z, share)});
        }
    }
    for (const auto& r : contour) Add(output, r);
}

// --- how deep each pass goes ----------------------------------------------------------------------

// A cut as wide as the tip at its bottom and wider towards the surface, as the flanks are.
double DepthOfSection(double section, double tipWidth, double slope) { return (std::sqrt(tipWidth * tipWidth + 4 * slope * section) - tipWidth) / (2 * slope); }

struct TLevel {
    float share = 0, extra = 0;               // of each point's depth, and what is added to it
    float at(float depth) const { return depth * share + extra; }
};

// The extra depth is added to every pass. Where that would take the first one much deeper than the infeed, others lead down to it.
std::vector<TLevel> LevelsOf(const TPassSeries& passes, const TToolRecord& tool)
{
    const float infeed = passes.infeed < SmallestInfeed ? passes.depth : passes.infeed, extra = passes.extraDepth;
    const double slope = std::tan(std::min(+tool.FWi, 89.0f) * Degree), tipWidth = 2.0 * tool.FrS;
    std::vector<TLevel> levels;
    const int before = passes.depth > 0 ? PassesDownTo(extra, infeed) : DepthPassCount(extra, infeed);
    for (int i = 1; i <= before; i++) levels.push_back({0, extra * float(i) / float(before)});
    if (passes.depth <= 0) return levels;
    const auto add = [&](double depth) { levels.push_back({float(depth) / passes.depth, extra}); };
    for (int i = 1; passes.count > 0 ? i < passes.count : float(i) * infeed < passes.depth - SameDepth; i++) {
        if (passes.count == 0) add(float(i) * infeed);
        else if (!passes.equalSections || tool.FWi < 1) add(passes.depth * float(i) / float(passes.count));
        else add(DepthOfSection((tipWidth + slope * passes.depth) * passes.depth * i / passes.count, tipWidth, slope));
    }
    levels.push_back({1, extra});
    return levels;
}

TVectorArray AtLevel(TVectorArray contour, const std::function<TLevel(size_t point)>& level)
{
    for (size_t i = 0; i < contour.size(); i++)
        if (contour[i].kind == KindLine) contour[i].z = level(i).at(contour[i].z);
    return contour;
}

// --- helices --------------------------------------------------------------------------------------

std::vector<double> SharesOfWay(const TVectorArray& contour)
{
    std::vector<double> lengths{0};
    const TVectorRecord* last = &contour[0];
    for (size_t i = 1; i < contour.size(); i++) {
        const bool point = !IsToolRecord(contour[i]);
        lengths.push_back(lengths.back() + (point ? PointDistance(*last, contour[i]) : 0));
        if (point) last = &contour[i];
    }
    const double whole = lengths.back();
    for (auto& length : lengths) length = whole > 0 ? length / whole : 1;
    return lengths;
}

bool AppendHelicalPasses(TVectorArray& output, const TVectorArray& contour, const TPassSeries& passes, const TToolRecord& tool)
{
    const auto full = WithDepths(contour, tool.FEt);
    if (!CanClose(full) || !SamePoint(full.front(), LastPlace(full))) {
        InfoBox(TextLines({2955, 4157, 1395}));
        return false;
    }
    const auto levels = LevelsOf(passes, tool);
    if (!RoomForPoints(double(output.size()) + double(full.size()) * double(levels.size() + 1))) return false;
    const auto way = SharesOfWay(full);
    const auto cut = [&](const TLevel& from, const TLevel& to) {
        const auto level = [&](size_t i) { return TLevel{std::lerp(from.share, to.share, float(way[i])), std::lerp(from.extra, to.extra, float(way[i]))}; };
        for (const auto& r : AtLevel(full, level)) Add(output, r);
    };
    Add(output, {KindContour, full[0].x, full[0].y, 0});
    TLevel reached;
    for (const auto& level : levels) {
        cut(reached, level);
        reached = level;
        if (EscPressed()) return false;
    }
    cut(reached, reached);
    return true;
}

// --- a file of paths ------------------------------------------------------------------------------

float DepthOf(const TVectorArray& contours, TToolRecord tool)
{
    float depth = 0;
    for (const auto& r : contours) {
        if (IsToolRecord(r)) ApplyPathHeaderRecord(r, tool);
        depth = std::max(depth, r.kind == KindPoint ? +tool.FEt : r.kind == KindLine ? +r.z : 0);
    }
    return depth;
}

struct TPassCutter {
    TToolRecord tool;
    const TDepthPassSettings& settings;
    TVectorArray output = {};
    float deepest = 0;                        // of all contours

    bool cut(const TVectorArray& contours)
    {
        const bool helical = settings.plungeAngle < SteepestHelix;
        if (!helical && !settings.contourWise) return cutTogether(contours, false);
        return std::ranges::all_of(SplitContours(contours, true), [&](const auto& contour) { return cutTogether(contour, helical); });
    }

private:
    bool cutTogether(const TVectorArray& contours, bool helical)
    {
        const float depth = DepthOf(contours, tool);
        deepest = std::max(deepest, depth);
        if (depth <= 0 && settings.extraDepth <= 0) {                          // as it is: it runs along the surface
            output.insert(output.end(), contours.begin(), contours.end());
            return true;
        }
        const TPassSeries passes{.depth = depth, .extraDepth = settings.extraDepth, .count = settings.equalPasses ? DepthPassCount(depth, settings.infeed) : 0,
                                 .infeed = settings.infeed, .plungeAngle = settings.plungeAngle, .contourWise = settings.contourWise};
        TVectorArray cut;
        if (!(helical ? AppendHelicalPasses : AppendRampedPasses)(cut, contours, passes, tool)) return false;
        const auto slowed = WithSlowRamps(cut, tool);
        if (!RoomForPoints(double(output.size()) + double(slowed.size()))) return false;
        output.insert(output.end(), slowed.begin(), slowed.end());
        return true;
    }
};

// Contours in a row go to the first function, what lies between them to the second.
template <class TContours, class TOther>
bool WalkPaths(const TVectorArray& paths, TContours takeContours, TOther takeOther)
{
    TVectorArray contours;
    for (const auto& r : paths) {
        if (StartsElement(r.kind) || r.kind == KindPoint || r.kind == KindLine || (!contours.empty() && IsToolRecord(r))) {
            contours.push_back(r);
            continue;
        }
        if (!takeContours(contours)) return false;
        contours.clear();
        takeOther(r);
    }
    return takeContours(contours);
}

bool CutPaths(TPassCutter& cutter, const TVectorArray& paths)
{
    const auto takeHeader = [&](TVectorRecord r) {
        ApplyPathHeaderRecord(r, cutter.tool);
        if (r.kind == KindToolCorner) r.y = -1;          // leads back to no operation
        if (r.kind == KindToolPlunge) r.y = 1;           // the path has depth passes
        cutter.output.push_back(r);
    };
    if (!WalkPaths(paths, [&](const auto& contours) { return cutter.cut(contours); }, takeHeader)) return false;
    UpdatePathBoxes(cutter.output);
    return true;
}

TDepthPassOperation OperationOf(const TDepthPassSettings& settings, float depth)
{
    return {settings.extraDepth, settings.infeed, int16_t(settings.equalPasses ? 1 : 2), settings.plungeAngle,
            settings.contourWise ? 'J' : 'N', depth, PassesDownTo(settings.extraDepth, settings.infeed) + DepthPassCount(depth, settings.infeed)};
}

// Each with its head and end, and what lies between them.
std::vector<TVectorArray> PartsOf(const TVectorArray& records)
{
    std::vector<TVectorArray> parts(1);
    for (size_t i = 0; i < records.size(); i++) {
        const bool starts = i + 2 < records.size() && records[i + 2].kind == KindPathHead, isBehind = i > 0 && records[i - 1].kind == KindPathEnd;
        if ((starts || isBehind) && !parts.back().empty()) parts.emplace_back();
        parts.back().push_back(records[i]);
    }
    return parts;
}

// What has no passes yet, or where all paths have some, these. Lines beside paths stay drawn, threads and countersinks have their own depths.
std::vector<bool> AreDivided(const std::vector<TVectorArray>& parts)
{
    const auto hasTool = [](const TVectorArray& part) { return !CollectPathTools(part).empty(); };
    const bool arePaths = std::ranges::any_of(parts, hasTool);
    std::vector<bool> divided;
    for (const bool inPasses : {false, true}) {
        divided.clear();
        for (const auto& part : parts) {
            const auto made = ReadCamOperation(FindPathOperation(part, 0));
            const bool hasOwnDepths = made.Kind == OperationMadeOnce && SettingsOf<TPathSettings>(made).hasOwnDepths();
            const bool hasPasses = hasTool(part) && CollectPathTools(part)[0].Tool.DepthPassMark > 0;
            divided.push_back(hasTool(part) == arePaths && !hasOwnDepths && hasPasses == inPasses && std::ranges::any_of(part, IsLineTo));
        }
        if (std::ranges::count(divided, true) > 0) break;
    }
    return divided;
}

// Step by step, as it is, or by a drill.
bool GoesDownByItself(const TVectorArray& path)
{
    if (const auto tools = CollectPathTools(path); !tools.empty() && UseOf(tools[0].Tool) == ToolForDrilling) return true;
    const auto made = ReadCamOperation(FindPathOperation(path, 0));
    const auto isDrilled = [](const TVectorArray& way) { return way.size() == 2; };        // as its cutter is as wide as the hole
    return made.Kind == OperationMadeOnce && SettingsOf<TPathSettings>(made).isHelix() && !std::ranges::all_of(SplitContours(path), isDrilled);
}

bool StaysInPlate(const TVectorArray& path)    // pockets, and bevels
{
    const auto made = ReadCamOperation(FindPathOperation(path, 0));
    const auto tools = CollectPathTools(path);
    const auto settings = SettingsOf<TPathSettings>(made);
    if (made.Kind == OperationMadeOnce && settings.shapesEdge()) return true;
    const bool saysSo = made.Kind == OperationContourMilling || (made.Kind == OperationMadeOnce && !tools.empty() && tools[0].Tool.PathKind == FamilyHoles);
    return saysSo && settings.ClearingMethod != ClearingNone;
}

// The extra depth is there to get through the plate: pockets have none, nor has what is engraved beside the cuts.
std::vector<float> ExtraDepthsOf(const std::vector<TVectorArray>& paths, const TToolRecord& tool, float extraDepth)
{
    const bool cutsThrough = !std::ranges::all_of(paths, StaysInPlate);
    std::vector<float> depths;
    for (const auto& path : paths) depths.push_back(cutsThrough && StaysInPlate(path) ? 0 : DepthOf(path, tool));
    const float deepest = std::ranges::max(depths);
    for (auto& depth : depths) depth = depth < deepest / 2 ? 0 : extraDepth;
    return depths;
}

}  // namespace

TDepthPassSettings DepthPassSettingsOf(const TGeneralSettings& settings)
{
    return {settings.ExtraDepth, settings.Infeed, settings.PassDivision == 1, settings.RampAngle, settings.ContourWise == 'J'};
}

TDepthPassSettings DepthPassSettingsOf(const TDepthPassOperation& operation)
{
    return {operation.MirrorDepth, operation.LayerDepth, operation.Division == 1, operation.PlungeAngle, operation.Orientation == 'J'};
}

float ThicknessOf(const TToolRecord& tool) { return 2 * (tool.FWi > 0 ? +tool.SnR : tool.FrS + tool.FrK); }

static float BornByCutter(const TToolRecord& tool, float depth)
{
    constexpr float widestBeam = 0.2f;        // lasers don't break
    const float thickness = ThicknessOf(tool);
    return thickness > widestBeam && depth > thickness ? thickness / 2 : depth;
}

float InfeedOf(const TToolRecord& tool)
{
    constexpr float least = 0.01f;
    return tool.STi < least ? BornByCutter(tool, tool.FEt) : +tool.STi;
}

float InfeedForCutter(const TVectorArray& paths, TToolRecord tool, float most)
{
    float infeed = most;
    for (const auto& r : paths) {
        if (IsToolRecord(r)) ApplyPathHeaderRecord(r, tool);
        const float depth = r.kind == KindPoint ? +tool.FEt : r.kind == KindLine ? +r.z : 0, born = BornByCutter(tool, depth);
        if (born < depth) infeed = std::min(infeed, born);
    }
    return infeed;
}

int DepthPassCount(float depth, float infeed)
{
    constexpr float most = 999;
    return infeed < SmallestInfeed ? 1 : int(std::clamp((depth - SameDepth) / infeed + 1, 1.0f, most));
}

int PassesDownTo(float extraDepth, float infeed) { return extraDepth > infeed / 4 ? DepthPassCount(extraDepth, infeed) : 0; }

TVectorArray PathsToDivide(const TVectorArray& paths)
{
    const auto parts = PartsOf(paths);
    const auto divided = AreDivided(parts);
    TVectorArray found;
    for (size_t i = 0; i < parts.size(); i++)
        if (divided[i]) found.insert(found.end(), parts[i].begin(), parts[i].end());
    return found;
}

std::optional<TVectorArray> CutInDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings, float* deepest)
{
    const auto own = GoesDownByItself(paths) ? TDepthPassSettings{.extraDepth = settings.extraDepth, .infeed = 0} : settings;
    TPassCutter cutter{tool, own};
    if (!CutPaths(cutter, paths)) return {};
    if (deepest) *deepest = cutter.deepest;
    return std::move(cutter.output);
}

std::optional<TVectorArray> GenerateDepthPasses(std::string_view pathFile, const TToolRecord& tool, const TDepthPassSettings& settings)
{
    const auto records = ReadVectors(pathFile);
    if (!records) return {};
    const auto paths = PartsOf(*records);
    const auto extraDepths = ExtraDepthsOf(paths, tool, settings.extraDepth);
    const auto divided = AreDivided(paths);
    TVectorArray all;
    for (size_t i = 0; i < paths.size(); i++) {
        if (!divided[i]) {
            all.insert(all.end(), paths[i].begin(), paths[i].end());
            continue;
        }
        float deepest = 0;
        auto own = settings;
        own.extraDepth = extraDepths[i];
        auto passes = CutInDepthPasses(paths[i], tool, own, &deepest);
        if (!passes || !RoomForPoints(double(all.size()) + double(passes->size()))) return {};
        const auto operation = OperationOf(own, deepest);                      // each leads back to what it was
        const std::string_view data{reinterpret_cast<const char*>(&operation), sizeof operation};
        if (!CollectPathTools(paths[i]).empty()) LinkPathToOperation(*passes, 0, RecordCamOperation(OperationDepthPasses, paths[i], data, *passes));
        all.insert(all.end(), passes->begin(), passes->end());
    }
    return all;
}

bool AppendRampedPasses(TVectorArray& output, const TVectorArray& contours, const TPassSeries& passes, const TToolRecord& tool)
{
    const size_t before = output.size();
    std::vector<TVectorArray> full;
    for (const auto& contour : SplitContours(contours, true))
        if (auto deep = WithDepths(contour, tool.FEt); !deep.empty()) full.push_back(std::move(deep));
    const auto levels = LevelsOf(passes, tool);
    if (!RoomForPoints(double(before) + double(contours.size()) * double(levels.size()))) return false;
    const double slope = std::tan(passes.plungeAngle * Degree);
    TLevel reached;
    for (const auto& level : levels) {
        const float rampLength = passes.plungeAngle < Vertical ? float((level.at(passes.depth) - reached.at(passes.depth)) / slope) : 0;
        const TPass pass{[&](float to) { return level.share > 0 ? reached.at((to - level.extra) / level.share) : reached.extra; }, rampLength};
        for (const auto& contour : full) {
            const bool isDown = passes.contourWise && &level != &levels.front() && SamePoint(LastPlace(output), contour.front());
            AppendPass(output, AtLevel(contour, [&](size_t) { return level; }), pass, isDown);
            if (EscPressed()) return output.resize(before), false;
        }
        reached = level;
    }
    return true;
}

void AppendWithRampPlunges(TVectorArray& output, const TVectorArray& paths, float plungeAngle, float startDepth, float endDepth)
{
    const float length = plungeAngle < Vertical ? float((endDepth - startDepth) / std::tan(plungeAngle * Degree)) : 0;
    if (length > SmallestRamp) InsertRampPlunges(output, paths, startDepth, endDepth, length);
    else output.insert(output.end(), paths.begin(), paths.end());
}

void InsertRampPlunges(TVectorArray& output, const TVectorArray& paths, float startDepth, float endDepth, float rampLength)
{
    const TPass pass{[=](float to) { return std::min(to, startDepth); }, rampLength};
    const auto append = [&](const TVectorArray& contours) {
        for (const auto& contour : SplitContours(contours, true))
            if (const auto deep = WithDepths(contour, endDepth); !deep.empty()) AppendPass(output, deep, pass, false);
        return true;
    };
    WalkPaths(paths, append, [&](const TVectorRecord& r) { output.push_back(r); });
}
