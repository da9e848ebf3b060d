#include "machining/picked_contours.h"

#include <algorithm>
#include <cmath>

#include "edit/element_frame.h"
#include "paths/contours.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/main_window.h"

namespace {

struct TFoot {
    size_t line = 0;                          // the record that ends it; 0: there is none
    TVectorRecord place;
    float distance = 1e30f;
};

TFoot FootOn(const TVectorArray& contour, const TVectorRecord& point)
{
    TFoot nearest;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        auto place = SamePoint(a, b) ? std::nullopt : NearestPointOnSegment(a, b, point);
        if (!place || PointDistance(*place, point) >= nearest.distance) continue;
        const float along = PointDistance(a, *place) / PointDistance(a, b);
        if (b.kind == KindLine) place->kind = KindLine, place->z = a.kind == KindLine ? std::lerp(+a.z, +b.z, along) : +b.z;
        nearest = {i, *place, PointDistance(*place, point)};
    }
    return nearest;
}

// The head of the path that the place lies in.
std::optional<size_t> HeaderBefore(const TVectorArray& records, size_t place)
{
    const auto border = std::find_if(records.rend() - place, records.rend(), IsPathBorder);
    if (border == records.rend() || border->kind == KindPathEnd) return {};
    return size_t(records.rend() - border) - 1;
}

TContourPick PickIn(const TVectorArray& records, size_t place)
{
    const auto header = HeaderBefore(records, place);
    if (!header) return {.tool = ReadToolRecord(CurrentLayer)};
    const auto first = records.begin() + *header;
    return {
        .tool = ToolFromHeaderRecords(std::span(records).subspan(*header)),
        .operation = FindPathSource(records, *header),
        .others = {first + 1, std::find_if(records.begin() + place, records.end(), IsPathBorder)},
    };
}

}  // namespace

bool CurrentLayerHasPaths() { return !CollectPathTools(ReadVectorFile(CurrentLayerFile())).empty(); }

void ChangePickedContours(const std::function<std::optional<TVectorArray>(TContourPick& pick)>& change, void (*drawOver)())
{
    TLayerEdit edit;
    if (!edit.Begin(EditClearsMarkers)) return;
    TVectorRecord newPoint;
    while (const auto at = AskPick(PromptPoint, &newPoint)) {
        WaitMouseRelease();
        auto [taken, staying, place, numbers] = PickElementAt(edit.records, {at->kind, at->x, at->y}, TakeBySegment);
        const bool isGroup = std::ranges::any_of(taken, StartsGroupShape);
        PenUpPointsToStarts(taken);
        auto shapes = SplitContours(taken);
        if (shapes.empty()) continue;
        auto& shape = *std::ranges::min_element(shapes, {}, [&](const auto& contour) { return FootOn(contour, *at).distance; });
        if (ComesBackDeeper(shape) || HasOtherPasses(shape, staying)) {          // its other passes would stay as they are
            RefuseForPasses(shape);
            continue;
        }
        auto pick = PickIn(staying, place);
        pick.contour = shape, pick.at = newPoint;
        const auto changed = change(pick);
        if (!changed) continue;
        shape = *changed;
        auto element = JoinContours(shapes);
        if (isGroup) JoinToGroup(element);
        staying.insert(staying.begin() + place, element.begin(), element.end());
        edit.records = std::move(staying);
        if (!edit.Store()) return;
        drawOver();
    }
}

std::optional<TVectorArray> StartingNearest(const TVectorArray& contour, const TVectorRecord& point)
{
    const auto foot = FootOn(contour, point);
    if (foot.line == 0) return {};
    TVectorArray turned{{KindContour, foot.place.x, foot.place.y, 0}};
    const auto add = [&](TVectorRecord r) {
        if (r.kind == KindPoint) r.z = 0;
        const auto& last = turned.back();
        if (!SamePoint(last, r) || (last.kind == KindLine) != (r.kind == KindLine) || last.z != r.z) turned.push_back(r);
    };
    add(foot.place);
    std::for_each(contour.begin() + foot.line, contour.end(), add);
    add(StartAsPoint(contour));               // behind a tab the tool goes down again
    std::for_each(contour.begin() + 1, contour.begin() + foot.line, add);
    add(foot.place);
    return turned;
}
