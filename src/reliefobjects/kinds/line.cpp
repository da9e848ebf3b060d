// The line object: a profile runs along its paths, on both sides of them or on one.
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/one_sided_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/quiet_files.h"

namespace {

enum TLineMode { OnBothSides, OnTheLeft, OnTheRight };

struct TLineObject : TReliefObject {
    TLineObject() : TReliefObject(ObjectLine) {}

    std::string profile;
    int roundEnds = 1;
    float baseHeight = 0;
    int lineMode = OnBothSides;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        line.Byte(roundEnds, ByteOr4);
        line.Byte(combineMode, ByteOr4);
        line.Number(baseHeight);
        line.Whole(lineMode);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::RoundEnds(roundEnds),
            ObjectRow::Cycle(3482, "1_STRECKEZYL32", lineMode, {{OnBothSides, 3481}, {OnTheLeft, 3328}, {OnTheRight, 3330}}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const TBandSweep sweep{.profile = *table, .baseHeight = baseHeight, .roundEnds = roundEnds == 1};
        if (lineMode <= OnBothSides) return SweepPolylines(grid, sweep, contours);
        return SweepOneSided(grid, sweep, contours, lineMode == OnTheRight ? BandOnRight : BandOnLeft);
    }

    void Moved(const TPlaneMap& map) override
    {
        if (map.mirrors() && lineMode != OnBothSides) lineMode = lineMode == OnTheLeft ? OnTheRight : OnTheLeft;
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLineObject() { return std::make_unique<TLineObject>(); }
