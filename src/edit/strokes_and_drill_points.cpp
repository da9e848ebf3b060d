#include "edit/strokes_and_drill_points.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "edit/element_frame.h"
#include "edit/point_edits.h"
#include "paths/contour_transform.h"
#include "paths/path_optimisation.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"


// --- holes ---------------------------------------------------------------------------------------

void EditDrillHole()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    const bool changed = edit.ChangePicked(*at, box, [](TElement& element) {
        for (auto& shape : element.shapes) {
            const auto [min, max] = VectorArrayExtents(shape.points);
            shape = {{KindContour}, {{KindPoint, (min.x + max.x) / 2, (min.y + max.y) / 2, 0}}, true};
        }
        return true;
    });
    if (!changed) return SignalBeep();
    edit.Store();
}

// --- strokes -------------------------------------------------------------------------------------

void SetStrokeWidth()
{
    using T = TGeneralSettings;
    auto settings = GetParam(GeneralBlock);
    const bool given = EditSettings(settings, 315, {
        {316, &T::StrokeWidth,  Row::Number(0.2f, 50)},
        {317, &T::StrokePasses, Row::Whole(2, 50, 2)},
        {318, &T::StrokeGap,    Row::Number(0.01f, 99.999f)},
    }, {.Picture = {"BreiteLinie", 230, 47}});
    if (given) PutParam(GeneralBlock, settings);
}

namespace {

// Short segments would turn over in the next offset.
TVectorArray Simplified(const TVectorArray& line, float step) { return OptimisedPaths(line, ThinningForStep(step)); }

// From the middle outwards, each beside the one before.
std::vector<TVectorArray> SidePasses(TVectorArray line, int count, float first, float step)
{
    std::vector<TVectorArray> passes;
    for (int i = 0; i < count; i++) {
        passes.push_back(TransformContours(line, TransformFilters | TransformQuietly, i == 0 ? first : step));
        line = Simplified(passes.back(), step);
    }
    return passes;
}

// The passes lie side by side, from the left edge of the stroke to the right one. Every second one runs back, so that
// the cutter needn't lift.
TContour Band(TContour contour, float width, int count, const TVectorRecord& depth)
{
    GiveDepth(contour, {KindPoint});
    auto line = RecordsOf(contour);
    const bool hasMiddle = count % 2 == 1;
    const float step = width / float(count - 1), first = hasMiddle ? step : step / 2;
    line = Simplified(line, step);
    auto passes = SidePasses(line, count / 2, first, step);
    std::ranges::reverse(passes);
    if (hasMiddle) passes.push_back(line);
    std::ranges::move(SidePasses(line, count / 2, -first, -step), std::back_inserter(passes));

    TContour band{contour.start};
    for (size_t i = 0; i < passes.size(); i++) {
        if (i % 2 == 1) std::ranges::reverse(passes[i]);
        for (const auto& r : passes[i]) band.points.push_back({depth.kind, r.x, r.y, depth.z});
    }
    return band;
}

}  // namespace

void WidenStroke()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto contour = edit.Pick(PromptPoint, TakeBySegment);
    if (!contour) return;
    const TContour& line = *contour;
    const auto depth = EvenDepth({&line, 1});
    if (!depth) return;
    const auto settings = GetParam(GeneralBlock);
    const auto band = Band(line, settings.StrokeWidth, std::max<int>(settings.StrokePasses, 2), *depth);
    if (band.points.size() < 2) return SignalBeep();
    edit.Put(*contour, {band});
    edit.Store();
}

namespace {

std::optional<TSegment> NearestLine(const TVectorArray& records, const TVectorRecord& at)
{
    const auto found = FindNearestRecord(records, {at.kind, at.x, at.y}, FindSegments);
    if (found.record.kind == KindEmpty || found.index == 0) return {};
    return TSegment{records[found.index - 1], found.record};
}

// As far from the crossing as wanted, but not beyond the other end.
TVectorRecord BeforeCrossing(const TVectorRecord& end, const TVectorRecord& neighbour, const TVectorRecord& crossing, float gap)
{
    const float length = PointDistance(crossing, neighbour);
    if (length < gap) return {end.kind, neighbour.x, neighbour.y, end.z};
    const float share = gap / length;
    return {end.kind, crossing.x + (neighbour.x - crossing.x) * share, crossing.y + (neighbour.y - crossing.y) * share, end.z};
}

}  // namespace

void ShortenStroke()
{
    constexpr int messageParallel = 437;
    TLayerEdit edit;
    edit.ends = AlongAxes;
    if (!edit.Begin()) return;
    const auto picked = edit.PickEnd(PromptPoint);
    if (!picked) return;
    if (picked->closed || picked->points.size() < 2) return SignalBeep();
    auto contour = *picked;
    const size_t last = contour.points.size() - 1;
    const bool atStart = edit.StartIsNearer(contour, picked->place);
    auto& end = contour.points[atStart ? 0 : last];
    const auto& neighbour = contour.points[atStart ? 1 : last - 1];
    const auto line = NearestLine(edit.records, end);
    if (!line) return SignalBeep();
    const auto crossing = MeetingPoint(line->from, line->to, neighbour, end);
    if (!crossing) return ErrorBox(messageParallel);
    end = BeforeCrossing(end, neighbour, *crossing, GetParam(GeneralBlock).StrokeGap);
    edit.Put(*picked, {contour});
    edit.Store();
}
