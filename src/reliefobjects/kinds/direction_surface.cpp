// The direction surface: its contours are cut into strips of one direction, and a profile is stretched along each from edge to edge.
#include <algorithm>
#include <cmath>

#include "relief/gap_filling.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/quiet_files.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/world_view.h"

namespace {

constexpr int MostPasses = 5, ColorOfArrow = ColorRed;

enum TCrossRun { FromTopEdge, FromBottomEdge, FromBothEdges };

struct TStrip { double from, to; };           // measured from a cell, in the direction

// A cell at the edge may lie just outside: it belongs to the nearest strip.
std::optional<TStrip> StripOf(std::vector<TContourDistance::TMeeting> meetings)
{
    std::erase_if(meetings, [](const auto& meeting) { return !meeting.crosses; });
    const auto away = [](const TStrip& strip) { return std::max(strip.from, -strip.to); };
    std::optional<TStrip> nearest;
    for (size_t i = 1; i < meetings.size(); i += 2)
        if (const TStrip strip{meetings[i - 1].along, meetings[i].along}; !nearest || away(strip) < away(*nearest)) nearest = strip;
    return nearest;
}

struct TDirectionSurfaceObject : TReliefObject {
    TDirectionSurfaceObject() : TReliefObject(ObjectDirectionSurface) {}

    float angle = 0, baseHeight = 0;          // degrees
    std::string profile, crossProfile;        // the dialog has no rows for the second one and its run
    int smoothing = 0, crossRun = FromTopEdge;

    void Values(TPropertyValues& line) override
    {
        line.Number(angle);
        line.Number(baseHeight);
        line.File(profile);
        line.File(crossProfile, "*");
        line.Byte(combineMode);
        line.Byte(smoothing);
        line.Byte(crossRun);
        smoothing = std::min(smoothing, MostPasses);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileMirror),
            ObjectRow::LiveNumber(2564, "RichtWinkel", angle, {-180, 180, 10}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Smoothing(smoothing),
            ObjectRow::CombineMode(combineMode, OfferScale | OfferPressIn),
        };
    }

    double Radians() const { return angle * Degree; }
    TVectorRecord Turned(const TVectorRecord& point) const { return RotatePointAround(point, {}, float(-Radians())); }      // strips lie level

    // The factors of the cross profile, which only counts for strips that are shorter than a cell.
    THeightAt CrossFactors(const TProfileTable& table) const
    {
        auto turned = contours;
        for (auto& r : turned) r = Turned(r);
        return [this, table, box = VectorArrayExtents(turned)](double x, double y) {
            const float across = Turned({KindPoint, float(x), float(y)}).y, fromTop = box.max.y - across, fromBottom = across - box.min.y;
            const float distance = crossRun == FromTopEdge ? fromTop
                : crossRun == FromBottomEdge ? fromBottom : std::min(fromTop, fromBottom);
            return distance < table.length ? ProfileHeightAt(table, distance) : 1;
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        constexpr float shortestProfile = 0.01f;
        const auto table = Profile(profile), cross = crossProfile.empty() ? TProfileTable() : Profile(crossProfile);
        if (!table || !cross) return false;
        if (table->length < shortestProfile) return true;

        const TContourDistance edges(contours);
        const auto crossFactor = CrossFactors(*cross);
        const double directionX = std::cos(Radians()), directionY = std::sin(Radians()), cell = grid.header.SpacingX;
        const bool filled = FillInside(grid, contours, [&](double x, double y) -> std::optional<double> {
            const auto strip = StripOf(edges.meetings(x, y, directionX, directionY));
            if (!strip) return {};
            const double length = strip->to - strip->from;
            if (length < cell) return ProfileHeightAt(*table, table->length / 2) * *crossFactor(x, y) * length / table->length + baseHeight;
            return ProfileHeightAt(*table, float(-strip->from / length * table->length)) + baseHeight;
        });
        for (int pass = 0; filled && pass < smoothing; pass++) SmoothReliefGrid7(grid, smoothing);
        return filled;
    }

    void Moved(const TPlaneMap& map) override
    {
        angle = map.turned(angle);
        if (map.mirrors() && crossRun != FromBothEdges) crossRun = crossRun == FromTopEdge ? FromBottomEdge : FromTopEdge;
    }

    void DrawMarks() const override
    {
        constexpr float leastPixels = 50;
        const auto box = VectorArrayExtents(contours);
        const TVectorRecord centre{KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
        const float half = std::max({box.max.x - centre.x, box.max.y - centre.y, leastPixels / ScaleX}), barb = (ViewMaxY - ViewMinY) / 100;
        TVectorArray arrow{{KindContour, -half}, {KindPoint, half},
                           {KindContour, half - 2 * barb, barb}, {KindPoint, half}, {KindPoint, half - 2 * barb, -barb}};
        for (auto& r : arrow) r = RotatePointAround({r.kind, centre.x + r.x, centre.y + r.y}, centre, float(Radians()));
        DrawVectors(arrow, ColorOfArrow);
    }

    TObjectSummary Summary() override { return {FileBaseName(profile) + ListNumbers({angle})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewDirectionSurfaceObject() { return std::make_unique<TDirectionSurfaceObject>(); }
