// The pattern along a line: a motif at even distances along its paths, which may turn with them and grow on the way.
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/stamping.h"
#include "reliefobjects/kinds/motif_object.h"
#include "reliefobjects/object_kinds.h"
#include "store/plane_geometry.h"

namespace {

constexpr TValueRange SpacingRange{0.01f, 1000, 1}, FactorRange{0.1f, 10, 0.05f};

enum TDistribution { SpacingAsItIs, SpacingNearest, SpacingWider, SpacingCloser };         // so that a path is divided evenly
enum TSizeCourse { SizeStays, SizeGrows, SizeGrowsToMiddle };

double FittedSpacing(double length, double spacing, int distribution)
{
    constexpr double overlooked = 0.05, rounding = 1e-4;   // of a spacing
    if (distribution == SpacingAsItIs || length < SamePointDistance) return spacing;
    const double periods = length / spacing;
    const double whole = distribution == SpacingNearest ? std::nearbyint(periods)
                       : distribution == SpacingWider   ? std::floor(periods + rounding)
                                                        : std::ceil(periods - overlooked);
    return length / std::max(whole, 1.0);
}

double SizeAtStation(size_t station, size_t count, bool closed, int course, double factor)
{
    if (course == SizeStays) return factor;
    const size_t toEnd = count - station - (closed ? 0 : 1);
    const size_t steps = course == SizeGrows ? station : course == SizeGrowsToMiddle ? std::min(station, toEnd) : 0;
    return 1 + double(steps) * (factor - 1);
}

struct TPatternAlongLineObject : TMotifObject {
    TPatternAlongLineObject() : TMotifObject(ObjectPatternAlongLine, CombineMax) {}

    float spacing = 10;
    int distribution = SpacingNearest;
    TMotifScale scale;
    int sizeCourse = SizeStays;
    float sizeFactor = 1;
    int turnsWithPath = 0;

    void Values(TPropertyValues& line) override
    {
        char turns = turnsWithPath ? 'J' : 'N';
        line.Whole(pattern);
        line.File(MotifFile());
        line.Number(spacing, 10);
        line.Whole(distribution, SpacingNearest);
        ScaleValues(line, scale);
        line.Whole(sizeCourse);
        line.Number(sizeFactor, 1);
        line.Letter(turns);
        line.Number(baseHeight);
        line.Byte(combineMode, {.missing = CombineMax});
        turnsWithPath = turns == 'J';
        distribution = std::clamp<int>(distribution, SpacingAsItIs, SpacingCloser);
        HoldWithin(spacing, SpacingRange);
        HoldWithin(sizeFactor, FactorRange);
    }

    void EditScale()
    {
        const auto factor = Row::Number(MotifScaleRange.min, MotifScaleRange.max);
        EditSettings(scale, 3447, {{3455, &TMotifScale::x, factor}, {3456, &TMotifScale::y, factor}, {3457, &TMotifScale::z, factor}});
    }

    TObjectRows Rows() override
    {
        const std::vector<TRowChoice> distributions{{SpacingAsItIs, 3318}, {SpacingNearest, 6005}, {SpacingWider, 3319}, {SpacingCloser, 3320}};
        const std::vector<TRowChoice> courses{{SizeStays, "1 - 1 - 1"}, {SizeGrows, "1 < 2 < 3"}, {SizeGrowsToMiddle, "1 < 2 > 3"}};
        return {
            ModeRow(),
            MotifRow(),
            ProfileRow(),
            ObjectRow::Number(3466, "MassX", spacing, SpacingRange),
            ObjectRow::Cycle(3326, "_RELKETTEAUSGL", distribution, distributions),
            ObjectRow::Switch(3467, "DREHEN", turnsWithPath),
            ObjectRow::Action(712, "MassX", [this] { EditScale(); }),
            ObjectRow::Cycle(3468, "MassX", sizeCourse, courses),
            ObjectRow::Number(3469, "MassX", sizeFactor, FactorRange),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode, OfferScale | OfferPressIn),
        };
    }

    bool AddPlaces(std::vector<TMotifPlace>& places, const TVectorArray& path) const       // false: too many
    {
        constexpr double endTolerance = 0.002, sameStation = 0.01;
        const double length = LengthAlong(path), step = FittedSpacing(length, spacing, distribution);
        const double steps = std::floor((length + endTolerance) / step);
        if (!(steps + double(places.size()) < MostPatternPoints)) return false;
        auto stations = StationsAlong(path, step, int(steps));
        const auto first = stations.front(), last = stations.back();
        const bool closed = stations.size() > 1 && std::hypot(last.x - first.x, last.y - first.y) < sameStation;
        if (closed) stations.pop_back();
        for (size_t i = 0; i < stations.size(); i++) {
            const auto& at = stations[i];
            const auto size = float(SizeAtStation(i, stations.size(), closed, sizeCourse, sizeFactor));
            if (size > 0.001f) places.push_back({at.x, at.y, size * scale.x, size * scale.y, size * scale.z, turnsWithPath ? at.direction : 0});
        }
        return true;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto stamp = LoadStamp();
        if (!stamp) return false;
        std::vector<TMotifPlace> places;
        for (const auto& path : SplitIntoPolylines(contours))
            if (!AddPlaces(places, path)) return RefuseTooMany();
        return StampMotifs(grid, *stamp, places);
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewPatternAlongLineObject() { return std::make_unique<TPatternAlongLineObject>(); }
