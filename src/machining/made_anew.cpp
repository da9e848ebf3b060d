#include "machining/made_anew.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <utility>

#include "documents/known_paths.h"
#include "documents/made_before.h"
#include "documents/replaced_paths.h"
#include "machining/bevels.h"
#include "machining/cut_outs.h"
#include "machining/machined_path.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "paths/contours.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/made_paths.h"
#include "tools/tool_library.h"

namespace {

// By the tool list of now, of the part that it goes through. 0: it has a depth of its own.
float ThicknessAround(const TMadePath& path, const TMadePaths& made)
{
    for (const auto& cut : made.paths) {
        const auto parts = cut.parts();
        if (path.depth < cut.depth || !TPartsWithin(parts).holdSomeOf(path.contoursBeside())) continue;
        return cut.hasToolOfList() ? ReadToolRecord(cut.settings().ToolNumber).FEt : cut.depth;
    }
    return 0;
}

// As the list has it by now, unless that row holds one for other work.
TToolRecord ToolNow(const TMadePath& path, const TMadePaths& made)
{
    auto then = path.tool;
    then.DepthPassMark = 0;
    const int row = path.settings().ToolNumber;
    auto tool = ReadToolRecord(row);
    if (row < 0 || UseOf(tool) != UseOf(then) || tool.FWi != then.FWi) return then;
    const float thickness = ThicknessAround(path, made);
    if (!path.hasToolOfList() || thickness == 0 || tool.FEt < thickness) tool.FEt = then.FEt;
    return tool;
}

TVectorArray LinesOf(const TKnownContours& contours)
{
    TVectorArray lines;
    for (const auto& contour : contours) lines.insert(lines.end(), contour.places.begin(), contour.places.end());
    return lines;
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
        return HolePath(DrillAtPoints(now.places, job), job, places, clearing).records;
    }
    const auto before = BySizes(path.contoursBeside());
    TVectorArray all;
    for (const auto& [size, contours] : BySizes(now.contours)) {
        auto sized = job;
        if (before.size() == 1 && !before.contains(size)) TakeSize(sized.settings, float(before.begin()->first) / 100, float(size) / 100);
        if (!WriteVectorFile(SelectionFile, LinesOf(contours))) return {};
        const auto points = PathOfHoles(sized);
        if (points.empty()) return {};
        all = JoinContours({all, HolePath(points, sized, {}, clearing).records});
    }
    return all;
}

TVectorArray PathAnew(const TMadePath& path, const TToolRecord& tool, const TOrigin& now)
{
    const auto settings = path.settings();
    const auto holes = path.holeSettings();
    if (!holes) return WriteVectorFile(SelectionFile, LinesOf(now.contours)) ? EdgeAnew(settings, tool) : TVectorArray{};
    THoleJob job{*holes, tool, 0, settings.Command};
    if (settings.ToolNumber >= 0) job.settings.Tool = settings.ToolNumber;
    job.settings.Layer = int16_t(path.layer);
    auto measured = tool;
    job.radius = CuttingWidthAtDepth(measured);
    return HolesAnew(path, job, now);
}

bool PutInPlaceOf(const TMadePath& path, TVectorArray now)
{
    const auto name = LayerFileName(path.layer);
    TRestOfLayer rest{ReadVectorFile(name)};
    rest.place = path.first;
    rest.replace(path);
    if (now.empty() || !TakePlaceOfOld(rest, now)) return false;
    rest.records.insert(rest.records.begin() + rest.place, now.begin(), now.end());
    if (!WriteVectorFile(name, rest.records)) return false;
    UpdateLayerCount(path.layer);
    return true;
}

// --- parts that were scaled -----------------------------------------------------------------------

struct TScaledPart {
    TKnownContours then;                      // its outline
    TPathMap way;
    bool isSure = false;                      // there is more in it than holes that were set, and is drawn there
};

bool LiesIn(const TKnownContours& part, const TMadePath& path) { return TPartsWithin(part).goRoundSomeOf(path.contoursBeside()); }

TKnownContours Scaled(const TScaledPart& part, const TKnownContours& contours)          // those that are drawn in it
{
    auto lines = contours;
    std::erase_if(lines, [&](const TKnownContour& contour) { return contour.places.size() < 2 || !StaysWithin(part.then[0], contour); });
    auto records = LinesOf(lines);
    part.way.apply(records);
    return ContoursIn(records);
}

std::vector<TScaledPart> ScaledParts(const TMadePaths& made)
{
    std::vector<TScaledPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& then : cut.parts())
            for (const auto& now : made.drawn) {
                if (!IsAmong(cut.missing, then) || now.madeInto != NoPath || HasSameForm(then, now)) continue;
                const auto found = FindMadePath(then.places, now.places);
                if (!found || found->edited || !found->since.keepsForms()) continue;
                TScaledPart part{{then}, found->since};
                part.isSure = std::ranges::any_of(made.paths, [&](const TMadePath& path) {
                    const auto inner = Scaled(part, path.contoursBeside());
                    return inner.size() > IsAmong(inner, now) && AreAllAmong(inner, made.drawn);
                });
                parts.push_back(std::move(part));
            }
    return parts;
}

// Nothing: as it was.
std::optional<TOrigin> OriginNow(const TMadePath& path, const TMadePaths& made, const std::vector<TScaledPart>& scaled)
{
    for (const auto& part : scaled) {
        if (!LiesIn(part.then, path)) continue;
        TOrigin now{Scaled(part, path.contoursBeside()), path.places};
        part.way.apply(now.places);
        if (path.isPlaced() ? part.isSure : AreAllAmong(now.contours, made.drawn)) return now;
    }
    if (path.isPlaced() || path.missing.empty()) return {};
    return TOrigin{ContoursSince(path, made), {}};
}

}  // namespace

TPartsAnew::TPartsAnew()
{
    const TMadePaths made;
    const auto scaled = ScaledParts(made);
    const auto selected = SelectionActive ? ReadVectorFile(SelectionFile) : TVectorArray{};
    bool isFirst = true;
    for (const auto& path : made.paths | std::views::reverse) {            // the last ones first, as those before them keep their places
        const auto settings = path.settings();
        if ((!path.holeSettings() && settings.Command != CommandEdges) || settings.Command == CommandCutOutside) continue;
        const auto tool = ToolNow(path, made);
        const auto now = OriginNow(path, made, scaled);
        if (!now && IsSameCutter(path.tool, tool) && path.tool.FEt == tool.FEt) continue;
        const auto origin = now.value_or(TOrigin{path.contoursBeside(), path.places});
        if (origin.contours.empty()) continue;
        if (std::exchange(isFirst, false)) TakeUndoSnapshot(UndoTexts);
        if (PutInPlaceOf(path, PathAnew(path, tool, origin))) {
            wasChanged();
            const bool leavesHole = path.isPlaced() || (settings.shapesEdge() && settings.ClearingMethod == ClearingNone);
            if (!leavesHole) finished.insert(finished.end(), origin.contours.begin(), origin.contours.end());
        }
        ErrorCode = 0;
    }
    if (isFirst) return;
    WriteVectorFile(SelectionFile, selected);
    std::ranges::sort(finished, {}, &TKnownContour::left);
}
