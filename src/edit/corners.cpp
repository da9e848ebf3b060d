#include "edit/corners.h"

#include <algorithm>
#include <cmath>

#include "edit/element_frame.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

enum TCornerKind : uint8_t { CornerRounded = 1, CornerRoundedInwards = 2, CornerChamfered = 3 };

struct TCorner { TVectorRecord before, point, after; };

TVectorRecord Towards(const TVectorRecord& from, const TVectorRecord& to, double distance)
{
    const double share = distance / PointDistance(from, to);
    const float z = from.kind == KindLine && to.kind == KindLine ? float(from.z + (double(to.z) - from.z) * share) : from.z;
    return {from.kind, float(from.x + (double(to.x) - from.x) * share), float(from.y + (double(to.y) - from.y) * share), z};
}

bool TooClose(const TVectorRecord& a, const TVectorRecord& b, float nearest)
{
    return std::abs(a.x - b.x) < nearest && std::abs(a.y - b.y) < nearest;
}

bool TooSmall(const TCorner& corner, float nearest)
{
    return TooClose(corner.before, corner.point, nearest) || TooClose(corner.point, corner.after, nearest) || TooClose(corner.before, corner.after, nearest);
}

// Depths change evenly between the two ends.
TVectorArray PointsOfArc(const TVectorRecord& from, const TVectorRecord& to, const TArc& arc)
{
    TVectorArray points{from};
    ArcToPoints(points, from, arc);
    for (size_t i = 1; i < points.size(); i++) {
        points[i].kind = from.kind;
        points[i].z = float(from.z + (double(to.z) - from.z) * double(i) / double(points.size() - 1));
    }
    return points;
}

// Touches both segments. Empty: one of them is too short, or the contour turns back here.
TVectorArray TangentCorner(const TCorner& corner, float radius, bool chamfered)
{
    constexpr double sharpest = Pi - 0.01;
    if (TooSmall(corner, 0.02f)) return {};
    const double in = Direction(Way(corner.before, corner.point)), sweep = std::remainder(Direction(Way(corner.point, corner.after)) - in, 2 * Pi);
    const double length = std::abs(std::tan(sweep / 2)) * radius;
    const double before = PointDistance(corner.before, corner.point), after = PointDistance(corner.point, corner.after);
    if (std::abs(sweep) > sharpest || length > std::min(before, after) + SamePointDistance) return {};
    const auto from = Towards(corner.point, corner.before, std::min(length, before)), to = Towards(corner.point, corner.after, std::min(length, after));
    if (chamfered) return {from, to};
    return PointsOfArc(from, to, {radius, in - std::copysign(Pi / 2, sweep), sweep});
}

TVectorArray CentredCorner(const TCorner& corner, float radius)
{
    if (TooSmall(corner, 0.01f)) return {};
    const auto from = Towards(corner.point, corner.before, radius), to = Towards(corner.point, corner.after, radius);
    return PointsOfArc(from, to, ArcFromCentre(from, to, corner.point));
}

TVectorArray WorkedCorner(const TContour& contour, size_t index, float radius, int kind)
{
    const size_t n = contour.points.size();
    if (!contour.closed && (index == 0 || index + 1 == n)) return {};     // the ends of a contour are no corners
    const TCorner corner{PointOf(contour, index + n - 1), PointOf(contour, index), PointOf(contour, index + 1)};
    return kind == CornerRoundedInwards ? CentredCorner(corner, radius) : TangentCorner(corner, radius, kind == CornerChamfered);
}

bool AskCorner(TGeneralSettings& settings)
{
    using T = TGeneralSettings;
    const bool given = EditSettings(settings, 116, {
        {117,  &T::CornerRadius, Row::Number(0.001f, 9999.999f)},
        {1859, &T::CornerKind,   Row::Choice({1860, 2431, 1861})},
    }, {.Picture = {"BogenFase", 92, 31}});
    if (given) PutParam(GeneralBlock, settings);
    else MouseButtons = MouseRight;           // as if a point had been refused
    return given;
}

}  // namespace

void RoundCorner()
{
    constexpr int messageImpossible = 1285;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    auto settings = GetParam(GeneralBlock);
    if (!AskCorner(settings)) return;
    while (auto contour = edit.Pick(PromptPoint, 0)) {
        const size_t index = NearestPoint(*contour, contour->place);
        const auto points = WorkedCorner(*contour, index, settings.CornerRadius, settings.CornerKind);
        if (points.empty()) {
            Mark(edit.overlay, contour->points[index]);
            ErrorBox(messageImpossible);
            edit.Put(*contour, {*contour});
            edit.overlay.Clear();
            continue;
        }
        if (index == 0) {
            ReplaceStart(*contour, points);
        } else {
            const auto place = contour->points.erase(contour->points.begin() + index);
            contour->points.insert(place, points.begin(), points.end());
        }
        edit.Put(*contour, {*contour});
        if (!edit.Store()) return;
    }
}
