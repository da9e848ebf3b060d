// The pattern in contour: lines, or a motif at the points of a lattice, inside closed contours or on the plate around them.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/line_patterns.h"
#include "reliefobjects/kernels/placement_shapes.h"
#include "reliefobjects/kernels/shape_symbols.h"
#include "reliefobjects/kinds/motif_object.h"
#include "reliefobjects/object_kinds.h"

namespace {

constexpr TValueRange SpacingRange{0.1f, 100, 0.5f}, GrowthRange{1, 10}, OffsetRange{-10'000, 10'000};

constexpr struct { TMotifFamily family; int count; } Families[] = {        // in the order of their numbers, from 1
    {LinesMotif, LinePatternCount}, {KnobMotif, 1}, {SymbolMotif, ShapeSymbolCount}, {SpecialMotif, EightPointStar}, {ElementMotif, PlacedRing},
};

struct TPatternLayout : TPatternLattice, TMotifScale {
    int turnsReliefs = 0;                     // with the lattice
};

void EditLayout(TPatternLayout& layout)
{
    using T = TPatternLayout;
    const auto within = [](TValueRange range) { return Row::Number(range.min, range.max); };
    EditSettings(layout, 3447, {
        {3450, &T::offsetX, within(OffsetRange)},
        {3451, &T::offsetY, within(OffsetRange)},
        {3452, &T::growthX, within(GrowthRange)},
        {3453, &T::growthY, within(GrowthRange)},
        {3454, &T::seed,    Row::Whole(0, 100)},
        {3455, &T::x,       within(MotifScaleRange)},
        {3456, &T::y,       within(MotifScaleRange)},
        {3457, &T::z,       within(MotifScaleRange)},
    });
}

void EditReliefAngle(TPatternLayout& layout)
{
    EditSettings(layout, 3449, {
        {2746, &TPatternLayout::degrees,      Row::Number(-360, 360)},
        {3448, &TPatternLayout::turnsReliefs, Row::YesNo()},
    });
}

struct TPatternInContourObject : TMotifObject {
    TPatternInContourObject() : TMotifObject(ObjectPatternInContour, CombineMax) {}

    TPatternLayout layout;
    int around = 0;

    int PatternCount() const override { return LinePatternCount + 1 + StampCount; }
    TMotif MotifOfShape(int shape) const override
    {
        for (const auto& [family, count] : Families) {
            if (shape >= 1 && shape <= count) return {family, shape};
            shape -= count;
        }
        return {};
    }

    void Values(TPropertyValues& line) override
    {
        line.Whole(pattern);
        for (float* value : {&layout.spacingX, &layout.spacingY, &layout.growthX, &layout.growthY}) line.Number(*value);
        line.Whole(layout.seed);
        line.Number(layout.degrees);
        ScaleValues(line, layout);
        line.File(MotifFile());
        line.Number(baseHeight);
        line.Whole(combineMode, CombineMax);
        line.Whole(around);
        line.Number(layout.offsetX);
        line.Number(layout.offsetY);
        line.Whole(layout.turnsReliefs);
        for (float* spacing : {&layout.spacingX, &layout.spacingY}) HoldWithin(*spacing, SpacingRange);
        for (float* growth : {&layout.growthX, &layout.growthY}) HoldWithin(*growth, GrowthRange);
        for (float* offset : {&layout.offsetX, &layout.offsetY}) HoldWithin(*offset, OffsetRange);
    }

    TObjectRow AngleRow()
    {
        auto row = ObjectRow::Number(1000, "DreheWagger", layout.degrees, {-180, 360, 1});
        if (pattern == ReliefPattern) row.choose = [this] { EditReliefAngle(layout); };
        return row;
    }

    TObjectRows Rows() override
    {
        return {
            ModeRow(),
            MotifRow(),
            ProfileRow(),
            ObjectRow::Number(3407, "_FORMABSTX", layout.spacingX, SpacingRange),
            ObjectRow::Number(3408, "_FORMABSTY", layout.spacingY, SpacingRange),
            ObjectRow::Action(3447, "_FORMDABSTX", [this] { EditLayout(layout); }),
            AngleRow(),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Surround(around),
            ObjectRow::CombineMode(combineMode, OfferScale | OfferPressIn),
        };
    }

    bool Follows(const TPlaneMap& map) const override { return map.onlyMoves(); }       // it begins at a corner of its box
    void Moved(const TPlaneMap& map) override { layout.degrees = map.turned(layout.degrees); }

    bool SweepLines(TReliefGrid& grid, const TStamp& stamp, const TExtentsRecord& area)
    {
        const auto lines = BuildLinePattern(stamp.motif.shape, area, layout, stamp.profile.samples[0]);
        return lines ? SweepPolylines(grid, {.profile = stamp.profile, .baseHeight = baseHeight, .valley = false}, *lines) : RefuseTooMany();
    }

    bool StampLattice(TReliefGrid& grid, const TStamp& stamp, const TExtentsRecord& area)
    {
        const bool reliefs = pattern == ReliefPattern, early = stamp.motif.family == SymbolMotif && ShapeSymbolLeavesItsBox(stamp.motif.shape);
        const auto points = reliefs ? BuildReliefSymbolLattice(area, layout) : BuildPatternPointLattice(area, layout, early);
        if (!points) return RefuseTooMany();
        const float angle = reliefs && layout.turnsReliefs == 1 ? layout.radians() : 0;
        std::vector<TMotifPlace> places;
        for (const auto& point : *points) places.push_back({point.x, point.y, layout.x, layout.y, layout.z, angle});
        return StampMotifs(grid, stamp, places);
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto stamp = LoadStamp();
        if (!stamp) return false;
        if (stamp->motif.family == NoMotif) return true;
        auto outline = contours;
        auto area = PointListBox(outline);
        if (around == 1) AppendFrameRectangle(outline, area, grid.header);
        const bool covered = stamp->motif.family == LinesMotif ? SweepLines(grid, *stamp, area) : StampLattice(grid, *stamp, area);
        return covered && ScanRowsOfOutline(grid, outline, OutsideOutline, EmptyCell);
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewPatternInContourObject() { return std::make_unique<TPatternInContourObject>(); }
