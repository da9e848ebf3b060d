#include "paths/hatch_clearing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/progress.h"

namespace {

// The contours with a margin, and the rectangle.
TExtentsRecord BoxOf(const TVectorArray& contours, const THatchClearing& hatch)
{
    const float margin = hatch.spacing / 4;
    auto box = VectorArrayExtents(contours);
    box.min.x -= margin, box.min.y -= margin;
    box.max.x += margin, box.max.y += margin;
    return UnionExtents(box, hatch.rectangle);
}

TVectorArray ContourOfBox(const TExtentsRecord& box)
{
    const float left = box.min.x, right = box.max.x, bottom = box.min.y, top = box.max.y;
    return {{KindContour, left, bottom}, {KindPoint, right, bottom}, {KindPoint, right, top}, {KindPoint, left, top}, {KindPoint, left, bottom}};
}

// --- group by group ---

struct TGroupContour {
    TVectorArray records;
    TExtentsRecord box;
};

std::vector<TGroupContour> ContoursOf(const TVectorArray& records)
{
    std::vector<TGroupContour> contours;
    for (const auto& record : records) {
        if (record.kind == KindContour || contours.empty()) contours.emplace_back();
        contours.back().records.push_back(record);
    }
    for (auto& contour : contours) contour.box = VectorArrayExtents(contour.records);
    return contours;
}

bool LiesWithin(const TExtentsRecord& inner, const TExtentsRecord& outer)
{
    return inner.min.x >= outer.min.x && inner.min.y >= outer.min.y && inner.max.x <= outer.max.x && inner.max.y <= outer.max.y;
}

bool IsInside(const TVectorRecord& point, const TVectorArray& contours)
{
    bool inside = false;
    for (size_t i = 1; i < contours.size(); i++) {
        const auto &a = contours[i - 1], &b = contours[i];
        if (b.kind == KindContour || (a.y <= point.y) == (b.y <= point.y)) continue;
        if (a.x + (double(point.y) - a.y) / (double(b.y) - a.y) * (double(b.x) - a.x) < point.x) inside = !inside;
    }
    return inside;
}

// Takes the contour that begins nearest to the place, and its islands, out of those that are left.
TVectorArray TakeGroup(std::vector<TGroupContour>& left, double x, double y, double width, double height)
{
    double nearest = 10000;
    auto found = left.end();
    for (auto contour = left.begin(); contour != left.end(); ++contour) {
        const auto& box = contour->box;
        if (box.max.y < y - height || box.min.x > x + width) continue;
        const double distance = std::hypot(box.min.x - x, box.max.y - y);
        if (distance < nearest) nearest = distance, found = contour;
    }
    if (found == left.end()) return {};
    const TGroupContour outer = std::move(*found);
    left.erase(found);
    TVectorArray group = outer.records;
    std::erase_if(left, [&](const TGroupContour& contour) {
        const bool island = LiesWithin(contour.box, outer.box) && IsInside(contour.records.front(), outer.records);
        if (island) Append(group, contour.records);
        return island;
    });
    return group;
}

bool Crosses(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c, const TVectorRecord& d)
{
    const auto side = [](const TVectorRecord& p, const TVectorRecord& q, const TVectorRecord& r) {
        return (double(q.x) - p.x) * (double(r.y) - p.y) - (double(r.x) - p.x) * (double(q.y) - p.y);
    };
    return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
}

// The cutter may go on from the last line to the contours when nothing lies between. That line may end on one of them.
bool LeadsOn(const TVectorArray& lines, const TVectorArray& group)
{
    if (lines.empty() || !IsInside(MidpointRecord(lines.back(), group.front()), group)) return false;
    for (size_t i = 1; i < group.size(); i++)
        if (group[i].kind != KindContour && Crosses(lines.back(), group.front(), group[i - 1], group[i])) return false;
    return true;
}

bool HatchGroup(TVectorArray group, TVectorArray& output, int pen, int flags, THatchParams params)
{
    const auto box = VectorArrayExtents(group);
    const bool withContours = flags & HatchWithContours;
    if (withContours && flags & HatchAlongLongerSide)
        params.Angle = box.max.y - box.min.y > box.max.x - box.min.x ? float(std::numbers::pi / 2) : 0;
    const auto lines = HatchLinesOf(group, params, pen);
    if (!lines) return false;
    Append(output, *lines);
    if (!withContours) return true;
    if (params.LinkPaths && LeadsOn(*lines, group)) group.front().kind = KindPoint;
    for (const auto& r : group) output.push_back({r.kind == KindLine ? uint8_t(KindPoint) : r.kind, r.x, r.y, 0});
    return true;
}

}  // namespace

std::optional<TVectorArray> HatchContourArea(const TVectorArray& contours, const THatchClearing& hatch)
{
    constexpr size_t fewestRecords = 4;
    constexpr float smallestSpacing = 0.001f;
    if (contours.size() < fewestRecords) return TVectorArray{};
    if (hatch.spacing < smallestSpacing) return Fail(ErrorToolRadius), std::nullopt;
    const bool toBoundary = !hatch.inside && !hatch.boundaryFile.empty();
    const auto box = BoxOf(contours, hatch);
    const auto border = toBoundary ? WeldedContours(ReadVectorFile(hatch.boundaryFile)) : ContourOfBox(box);
    const auto area = toBoundary ? AreaWithout(border, contours) : contours;       // they may reach beyond it
    if (ErrorCode > 0) return {};
    if (area.empty()) return area;

    const THatchParams params{
        .XMin = box.min.x, .XMax = box.max.x, .YMax = box.max.y, .YMin = box.min.y,
        .Spacing = hatch.spacing, .Clearance = hatch.spacing * hatch.clearance, .Angle = hatch.angle,
        .BoxFromContours = hatch.inside || toBoundary, .LinkPaths = hatch.linked, .LineMode = !hatch.linked,
    };
    auto lines = HatchLinesOf(area, params, hatch.pen);
    if (!lines || hatch.inside || std::abs(hatch.angle) < 0.0001f) return lines;
    Append(*lines, LinesOutside(border, contours));        // slanted lines leave steps at the border; going round it once takes them away
    return lines;
}

std::optional<TVectorArray> HatchBlockwise(const TVectorArray& contours, const THatchParams& params, int pen, int flags)
{
    TVectorArray lines;
    if (contours.size() < 4) return lines;
    const auto box = VectorArrayExtents(contours);
    const double width = std::max(2.0, (double(box.max.x) - box.min.x) / 20), height = std::max(2.0, (double(box.max.y) - box.min.y) / 20);
    auto left = ContoursOf(contours);
    const int count = int(left.size());
    ProgressStartIfOn(count);
    for (double y = box.max.y; !left.empty() && y >= box.min.y - height; y -= height)
        for (double x = box.min.x; !left.empty() && x <= box.max.x + width; x += width)
            for (auto group = TakeGroup(left, x, y, width, height); !group.empty(); group = TakeGroup(left, x, y, width, height)) {
                if (!HatchGroup(std::move(group), lines, pen, flags, params)) return {};
                ProgressUpdate(count - int(left.size()));
            }
    return lines;
}
