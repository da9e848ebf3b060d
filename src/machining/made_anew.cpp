#include "machining/made_anew.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>

#include "documents/contours_within.h"
#include "documents/drawn_along.h"
#include "documents/known_paths.h"
#include "documents/made_before.h"
#include "documents/old_paths.h"
#include "documents/parts_elsewhere.h"
#include "documents/rest_of_layer.h"
#include "documents/set_holes.h"
#include "machining/bevels.h"
#include "machining/hole_paths.h"
#include "machining/machined_path.h"
#include "machining/other_contours.h"
#include "paths/contours.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/made_paths.h"

namespace {

// That it lies in. Nothing: it belongs to none.
const TMadePath* CutAround(const TMadePath& path, const TMadePaths& made)
{
    const auto isAround = [&](const TMadePath& cut) {
        const auto parts = cut.parts();
        return TPartsWithin(parts).goRoundSomeOf(path.contoursBeside());
    };
    const auto cut = std::ranges::find_if(made.paths, isAround);
    return cut == made.paths.end() ? nullptr : &*cut;
}

// As the list has it by now, unless that row holds one for other work.
TToolRecord ToolNow(const TMadePath& path)
{
    auto then = path.tool;
    then.DepthPassMark = 0;
    const int row = path.settings().ToolNumber;
    const auto tool = ReadToolRecord(row);
    const bool isOtherDrill = UseOf(tool) == ToolForDrilling && !IsSameCutter(tool, then);
    return row < 0 || UseOf(tool) != UseOf(then) || tool.FWi != then.FWi || isOtherDrill ? then : tool;
}

double WidthOf(const TKnownContour& contour) { return contour.right - contour.left; }

// A screw's head and its hole are one.
std::map<int, TKnownContours> BySizes(const TKnownContours& circles)
{
    constexpr double hundredth = 0.01;
    std::map<int, TKnownContours> sizes;
    for (const auto& circle : circles) {
        double width = 0;
        for (const auto& other : circles)
            if (std::hypot(other.x - circle.x, other.y - circle.y) < ContourSlack) width = std::max(width, WidthOf(other));
        sizes[int(std::lround(width / hundredth))].push_back(circle);
    }
    return sizes;
}

// What was drawn has its new size. What was typed stays.
void TakeSize(TCutOutParams& settings, float then, float now)
{
    const auto wasDrawn = [=](float size) { return std::abs(size - then) < ContourSlack; };
    const bool isHole = wasDrawn(settings.HoleDiameter);
    if (isHole || wasDrawn(settings.SinkDiameter)) settings.SinkDiameter *= now / then;
    if (isHole) settings.HoleDiameter = now;
}

// Older drawings don't know those of holes that were set.
std::optional<TCutOutParams> HoleSettingsOf(const TMadePath& path)
{
    auto noted = path.holeSettings();
    if (noted || !path.isPlaced() || path.tool.PathKind != FamilyHoles) return noted;
    noted = GetParam(CutOutBlock);
    noted->HoleDiameter = std::round(200 * RadiusOfHoles(path)) / 100;
    return noted;
}

struct TOrigin {                              // what a path is made from
    TKnownContours contours;
    TVectorArray places;                      // of holes that were set there
};

TVectorArray HolesAnew(const TMadePath& path, const THoleJob& job, const TOrigin& now)
{
    const auto clearing = TClearingMethod(path.settings().ClearingMethod);
    if (path.isPlaced()) {
        auto places = now.places;
        if (job.menuLine == CommandHoleCircle) places.push_back(MiddleOf(places));
        const auto points = DrillAtPoints(now.places, job);
        return points.empty() ? points : HolePath(points, job, places, clearing).records;
    }
    const auto before = BySizes(path.contoursBeside());
    const bool areHoles = !std::ranges::count(std::array{CommandCutInside, CommandPocket, CommandFollowLine}, job.menuLine);
    TVectorArray all;
    for (const auto& [size, contours] : areHoles ? BySizes(now.contours) : std::map<int, TKnownContours>{{0, now.contours}}) {
        auto sized = job;
        const bool isOther = areHoles && !before.contains(size);
        if (isOther && path.settings().cutsThread()) return {};        // which screw it is for by now, its user has to say
        if (isOther && before.size() == 1) TakeSize(sized.settings, float(before.begin()->first) / 100, float(size) / 100);
        if (!WriteVectorFile(SelectionFile, RecordsOf(contours))) return {};
        const auto points = PathOfHoles(sized);
        if (points.empty()) return {};
        all = JoinContours({all, HolePath(points, sized, {}, clearing).records});
    }
    return all;
}

TVectorArray PathAnew(const TMadePath& path, const TToolRecord& tool, const TOrigin& now, const TVectorArray& selected)
{
    const TPathAnew contours(selected);
    const auto settings = path.settings();
    const auto holes = HoleSettingsOf(path);
    if (!holes) return WriteVectorFile(SelectionFile, RecordsOf(now.contours)) ? EdgeAnew(settings, tool) : TVectorArray{};
    THoleJob job{*holes, tool, 0, settings.Command};
    if (settings.ToolNumber >= 0) job.settings.Tool = settings.ToolNumber;
    job.settings.Layer = int16_t(path.layer);
    auto measured = tool;
    job.radius = CuttingWidthAtDepth(measured);
    return HolesAnew(path, job, now);
}

bool PutInPlaceOf(const TMadePath& path, TVectorArray now)         // which may be nothing
{
    const auto name = LayerFileName(path.layer);
    TRestOfLayer rest{ReadVectorFile(name)};
    rest.place = path.first;
    rest.replace(path);
    if (!now.empty() && !TakePlaceOfOld(rest, now)) return false;
    rest.records.insert(rest.records.begin() + rest.place, now.begin(), now.end());
    if (!WriteVectorFile(name, rest.records)) return false;
    UpdateLayerCount(path.layer);
    return true;
}

// The operation that did it, or none: the path stays.
int MakeAnew(const TMadePath& path, const TToolRecord& tool, const TOrigin& now)
{
    TakeUndoSnapshot(UndoTexts);
    const auto selected = FileThere(SelectionFile) ? ReadVectorFile(SelectionFile) : TVectorArray{};         // commands take their contours from there
    const auto records = PathAnew(path, tool, now, selected);
    const bool isThere = WriteVectorFile(SelectionFile, selected) && !records.empty() && PutInPlaceOf(path, records);
    ErrorCode = 0;
    return isThere ? FindPathOperation(records, 0) : NoOperation;
}

bool IsMadeInParts(const TMadePath& path) { return (HoleSettingsOf(path) || path.isMadeBy(CommandEdges)) && !path.isMadeBy(CommandCutOutside); }

// --- parts that were scaled -----------------------------------------------------------------------

struct TScaledPart {
    TKnownContours then;                      // its outline
    TPathMap way;
    bool holesToo = false;                    // that were set in it, as its openings were, or as its user wants it
};

TKnownContours Scaled(const TScaledPart& part, const TKnownContours& contours)          // those that are drawn in it
{
    auto lines = contours;
    std::erase_if(lines, [&](const TKnownContour& contour) { return contour.places.size() < 2 || !StaysWithin(part.then[0], contour); });
    auto records = RecordsOf(lines);
    part.way.apply(records);
    return ContoursIn(records);
}

bool WereSetIn(const TScaledPart& part, const TMadePath& path) { return path.isPlaced() && IsAmong(path.contoursBeside(), part.then[0]); }

bool AreHolesWanted(const TScaledPart& part, const TMadePaths& made)
{
    std::vector<TPathOnWay> holes;
    for (const auto& path : made.paths)
        if (WereSetIn(part, path)) holes.push_back({&path, part.way});
    return !holes.empty() && AreWantedThere(holes, !MayBeDrawnAnew(part.then[0], part.way));
}

std::vector<TScaledPart> ScaledParts(const TMadePaths& made)
{
    const auto milled = ContoursOf(made.paths, &TMadePath::contoursBeside);
    std::vector<TScaledPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& then : cut.parts())
            for (const auto& now : made.drawn) {
                const auto way = now.madeInto == NoPath && IsAmong(cut.missing, then) ? WayOfScaled(then, now) : std::nullopt;
                if (!way) continue;
                TScaledPart part{{then}, *way};
                auto inner = Scaled(part, milled);
                std::erase_if(inner, [&](const TKnownContour& contour) { return AreSame(contour, now); });
                part.holesToo = inner.empty() ? AreHolesWanted(part, made) : AreSomeAmong(inner, made.drawn);
                parts.push_back(std::move(part));
            }
    return parts;
}

// Nothing: as it was.
std::optional<TOrigin> OriginNow(const TMadePath& path, const TMadePaths& made, const std::vector<TScaledPart>& scaled)
{
    for (const auto& part : scaled) {
        if (path.isPlaced() ? !part.holesToo || !WereSetIn(part, path) : path.missing.empty()) continue;
        TOrigin now{Scaled(part, path.contoursBeside()), path.places};
        part.way.apply(now.places);
        if (path.isPlaced() || (!now.contours.empty() && AreAllAmong(now.contours, made.drawn))) return now;
    }
    if (path.isPlaced() || path.missing.empty()) return {};
    return TOrigin{ContoursSince(path, made), {}};
}

}  // namespace

TPartsAnew::TPartsAnew()
{
    const TMadePaths made;
    const auto scaled = ScaledParts(made);
    for (const auto& path : made.paths | std::views::reverse) {            // the last ones first, as those before them keep their places
        last = std::max(last, path.operation);
        const auto settings = path.settings();
        if (!IsMadeInParts(path)) continue;
        const auto* cut = CutAround(path, made);
        const bool goesThrough = cut && path.depth >= cut->depth && path.hasToolOfList();
        if (goesThrough) through.insert(path.operation);
        const auto now = OriginNow(path, made, scaled);
        if (now && now->contours.empty() && !MayGoOutAsOld(path)) deleted.insert(path.operation);
        if (!now || now->contours.empty()) continue;
        auto tool = ToolNow(path);
        tool.FEt = path.tool.FEt;
        const int operation = MakeAnew(path, tool, *now);
        if (operation == NoOperation) continue;
        wasChanged();
        last = std::max(last, operation);
        if (goesThrough) through.insert(operation);
        const bool leavesHole = path.isPlaced() || (settings.shapesEdge() && settings.ClearingMethod == ClearingNone);
        if (!leavesHole) finished.insert(finished.end(), now->contours.begin(), now->contours.end());
    }
    std::ranges::sort(finished, {}, &TKnownContour::left);
}

void TPartsAnew::stay()
{
    TPathsAlong::stay();
    const TMadePaths made;
    NoteDrawn(made);
    for (const auto& path : made.paths | std::views::reverse) {
        const auto* cut = IsMadeInParts(path) ? CutAround(path, made) : nullptr;
        if (!cut || cut->operation <= last) continue;
        if (path.lacksAll() && deleted.contains(path.operation)) {
            PutInPlaceOf(path, {});
            continue;
        }
        auto tool = ToolNow(path);
        const bool isDeeperDrill = UseOf(tool) == ToolForDrilling && path.hasToolOfList() && tool.FEt > path.tool.FEt;          // than it was in the list
        if (through.contains(path.operation) ? tool.FEt < cut->depth : !isDeeperDrill) tool.FEt = path.tool.FEt;
        if (!IsSameCutter(path.tool, tool) || path.tool.FEt != tool.FEt) MakeAnew(path, tool, {path.contoursBeside(), path.places});
    }
}
