#include "paths/depth_passes.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "paths/contours.h"
#include "paths/end_feed.h"
#include "paths/spirals.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/milling_params.h"
#include "tools/operation_list.h"
#include "tools/path_list.h"
#include "ui/widgets/fields.h"

namespace {

constexpr float SteepestHelix = 5, Vertical = 89.9f;          // degrees
constexpr float SmallestInfeed = 0.001f, SameDepth = 0.002f;
constexpr float SmallestRamp = 0.01f, SmallestStep = 0.05f;   // what is lower than that needs no ramp

// A contour's points with their full depths; new feeds on the way stay among them, and each record keeps its place.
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

std::vector<float> DepthsOf(const TPassSeries& passes, const TToolRecord& tool)
{
    const float infeed = passes.infeed < SmallestInfeed ? passes.depth : passes.infeed;
    const double slope = std::tan(std::min(+tool.FWi, 89.0f) * Degree), tipWidth = 2.0 * tool.FrS;
    std::vector<float> depths;
    for (int i = 1; passes.count > 0 ? i < passes.count : float(i) * infeed < passes.depth - SameDepth; i++) {
        if (passes.count == 0) depths.push_back(float(i) * infeed);
        else if (!passes.equalSections || tool.FWi < 1) depths.push_back(passes.depth * float(i) / float(passes.count));
        else depths.push_back(float(DepthOfSection((tipWidth + slope * passes.depth) * passes.depth * i / passes.count, tipWidth, slope)));
    }
    depths.push_back(passes.depth);
    return depths;
}

// The path of a cut-out has depths all along, and rises straight up onto its tabs, which have one height. Its passes above them lead over
// the tabs, too, and would reach into them.
std::vector<bool> RecordsDownToTabsOfCutOut(const TVectorArray& contour)
{
    float height = -1;
    const auto* last = &contour[0];
    for (const auto& r : contour) {
        if (IsToolRecord(r)) continue;
        if (last->kind == KindLine && r.kind == KindLine && r.x == last->x && r.y == last->y && r.z < last->z - SameDepth) height = r.z;
        last = &r;
    }
    std::vector<bool> onTabs;
    for (const auto& r : contour) onTabs.push_back(r.kind == KindLine && r.z < height + SameDepth);
    return onTabs;
}

struct TDeepContour {
    TVectorArray points;
    std::vector<bool> onTabs;                 // these hold the part, and get no extra depth

    TDeepContour(const TVectorArray& contour, float depthOfPoints, bool ofCutOut)
        : points(WithDepths(contour, depthOfPoints)), onTabs(ofCutOut ? RecordsDownToTabsOfCutOut(contour) : RecordsOnTabs(contour))
    {
        if (onTabs.size() > 1) onTabs[0] = onTabs[1];        // the start has the depth of the point behind it
    }
    TVectorArray atShare(const std::function<float(size_t point)>& share, float extraDepth) const
    {
        auto pass = points;
        for (size_t i = 0; i < pass.size(); i++)
            if (pass[i].kind == KindLine) pass[i].z = pass[i].z * share(i) + (onTabs[i] ? 0 : extraDepth);
        return pass;
    }
};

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
    const TDeepContour deep(contour, tool.FEt, passes.ofCutOut);
    const auto& full = deep.points;
    if (!CanClose(full) || !SamePoint(full.front(), LastPlace(full))) {
        InfoBox(TextLines({2955, 7754, 4157, MessageNotClosed}));
        return false;
    }
    const auto depths = DepthsOf(passes, tool);
    const size_t before = output.size();
    if (!RoomForPoints(double(before) + double(full.size()) * double(depths.size() + 1))) return false;
    const auto way = SharesOfWay(full);
    const auto cut = [&](float from, float to) {
        const auto share = [&](size_t i) { return passes.depth > 0 ? std::lerp(from, to, float(way[i])) / passes.depth : 1; };
        for (const auto& r : deep.atShare(share, passes.extraDepth)) Add(output, r);
    };
    Add(output, {KindContour, full[0].x, full[0].y, 0});
    float reached = 0;
    for (const float depth : depths) {
        cut(reached, depth);
        reached = depth;
        if (EscPressed()) return false;
    }
    cut(reached, reached);
    SlowRamps(output, tool, before);
    return true;
}

// --- a file of paths ------------------------------------------------------------------------------

float DepthOf(const TVectorArray& contours, const TToolRecord& tool)
{
    float depth = 0;
    for (const auto& r : contours) depth = std::max(depth, r.kind == KindPoint ? +tool.FEt : r.kind == KindLine ? +r.z : 0);
    return depth;
}

struct TPassCutter {
    TToolRecord tool;
    TDepthPassSettings settings;
    TVectorArray output = {};
    float deepest = 0;                        // of all contours
    bool ofCutOut = false;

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
            Append(output, contours);
            return true;
        }
        const TPassSeries passes{.depth = depth, .extraDepth = settings.extraDepth, .count = settings.equalPasses ? DepthPassCount(depth, settings.infeed) : 0,
                                 .infeed = settings.infeed, .plungeAngle = settings.plungeAngle, .contourWise = settings.contourWise, .ofCutOut = ofCutOut};
        TVectorArray cut;
        if (!(helical ? AppendHelicalPasses : AppendRampedPasses)(cut, contours, passes, tool)) return false;
        if (!RoomForPoints(double(output.size()) + double(cut.size()))) return false;
        Append(output, cut);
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
    const auto wanted = cutter.settings, asItIs = TDepthPassSettings{.extraDepth = wanted.extraDepth, .infeed = 0};
    const auto takeHeader = [&](TVectorRecord r) {
        ApplyPathHeaderRecord(r, cutter.tool);
        if (r.kind == KindToolCorner) {
            const auto made = ReadCamOperation(FindPathSource({r}, 0));
            cutter.settings = made.Kind == OperationMadeOnce && SettingsOf<TPathSettings>(made).GoesDownInTurns != 0 ? asItIs : wanted;
            r.y = -1;                                    // leads back to no operation
        }
        if (r.kind == KindToolPlunge) {
            cutter.ofCutOut = r.x == float(FamilyHoles);
            r.y = 1;                                     // the path has depth passes
        }
        cutter.output.push_back(r);
    };
    if (!WalkPaths(paths, [&](const auto& contours) { return cutter.cut(contours); }, takeHeader)) return false;
    UpdatePathBoxes(cutter.output);
    return true;
}

TDepthPassOperation OperationOf(const TDepthPassSettings& settings, float depth)
{
    return {settings.extraDepth, settings.infeed, int16_t(settings.equalPasses ? 1 : 2), settings.plungeAngle,
            settings.contourWise ? 'J' : 'N', depth, DepthPassCount(depth, settings.infeed)};
}

}  // namespace

TDepthPassSettings DepthPassSettingsOf(const TGeneralSettings& settings)
{
    return {settings.ExtraDepth, settings.Infeed, settings.PassDivision == 1, settings.RampAngle, settings.ContourWise == 'J'};
}

int DepthPassCount(float depth, float infeed)
{
    constexpr float most = 999;
    return infeed < SmallestInfeed ? 1 : int(std::clamp((depth - SameDepth) / infeed + 1, 1.0f, most));
}

std::optional<TVectorArray> CutInDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings, float* deepest)
{
    TPassCutter cutter{tool, settings};
    if (!CutPaths(cutter, paths)) return {};
    if (deepest) *deepest = cutter.deepest;
    return std::move(cutter.output);
}

std::optional<TVectorArray> GenerateDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings)
{
    float deepest = 0;
    auto passes = CutInDepthPasses(paths, tool, settings, &deepest);
    if (!passes) return {};
    const auto operation = OperationOf(settings, deepest);
    const std::string_view data = BytesOf(operation);
    const TPathList before(paths), now(*passes);
    for (size_t i = 0; i < now.paths.size(); i++)          // each leads back to what it was
        LinkPathToOperation(*passes, now.paths[i].first, RecordCamOperation(OperationDepthPasses, before.recordsOf(i), data, now.recordsOf(i)));
    return passes;
}

bool AppendRampedPasses(TVectorArray& output, const TVectorArray& contours, const TPassSeries& passes, const TToolRecord& tool)
{
    const size_t before = output.size();
    std::vector<TDeepContour> full;
    for (const auto& contour : SplitContours(contours, true))
        if (TDeepContour deep(contour, tool.FEt, passes.ofCutOut); !deep.points.empty()) full.push_back(std::move(deep));
    const auto depths = DepthsOf(passes, tool);
    if (!RoomForPoints(double(before) + double(contours.size()) * double(depths.size()))) return false;
    const double slope = std::tan(passes.plungeAngle * Degree);
    float reached = 0;
    for (const float depth : depths) {
        const float share = passes.depth > 0 ? depth / passes.depth : 1, above = depth > 0 ? reached / depth : 1;
        const float rampLength = passes.plungeAngle < Vertical ? float((depth - reached) / slope) : 0;
        const TPass pass{[&](float to) { return std::min(passes.extraDepth + (to - passes.extraDepth) * above, to); }, rampLength};
        for (const auto& contour : full) {
            const bool isDown = passes.contourWise && reached > 0 && SamePoint(LastPlace(output), contour.points.front());
            AppendPass(output, contour.atShare([=](size_t) { return share; }, passes.extraDepth), pass, isDown);
            if (EscPressed()) return output.resize(before), false;
        }
        reached = depth;
    }
    SlowRamps(output, tool, before);
    return true;
}

static void InsertRampPlunges(TVectorArray& output, const TVectorArray& paths, float startDepth, float endDepth, float rampLength)
{
    const TPass pass{[=](float to) { return std::min(to, startDepth); }, rampLength};
    const auto append = [&](const TVectorArray& contours) {
        for (const auto& contour : SplitContours(contours, true))
            if (const auto deep = WithDepths(contour, endDepth); !deep.empty()) AppendPass(output, deep, pass, false);
        return true;
    };
    WalkPaths(paths, append, [&](const TVectorRecord& r) { output.push_back(r); });
}

void AppendWithRampPlunges(TVectorArray& output, const TVectorArray& paths, float plungeAngle, float startDepth, float endDepth, const TToolRecord& tool)
{
    const size_t before = output.size();
    const float length = plungeAngle < Vertical ? float((endDepth - startDepth) / std::tan(plungeAngle * Degree)) : 0;
    if (length > SmallestRamp) InsertRampPlunges(output, paths, startDepth, endDepth, length);
    else Append(output, paths);
    SlowRamps(output, tool, before);
}
