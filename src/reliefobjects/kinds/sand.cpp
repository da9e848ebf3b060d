// Sand: cells inside closed contours are picked by chance, and each gets a height by chance. The others stay empty.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/random_numbers.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"

namespace {

struct TSandObject : TReliefObject {
    TSandObject() : TReliefObject(ObjectSand) {}

    float baseHeight = 0;
    float grainHeight = 0.2f;                 // of the highest, above the base
    float density = 3;                        // one cell of so many is a grain

    void Values(TPropertyValues& line) override
    {
        for (float* value : {&baseHeight, &grainHeight, &density}) line.Number(*value);
        line.Byte(combineMode);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::AnyHeight(1016, "StreuHoehe", grainHeight),
            ObjectRow::Number(2140, "StreuDichte", density, {1, 20, 1}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const int cellsPerGrain = NearestWithin(density, 1, 1'000'000);
        TRandomNumbers random;
        return ForEachSpanInside(grid.header, contours, [&](const TCellSpan& span) {
            for (int column = span.first; column <= span.last; column++)
                if (random.below(cellsPerGrain) == 0) grid.at(span.row, column) = RawOfHeight(grid.header, baseHeight + random.next() * grainHeight);
        });
    }

    bool Follows(const TPlaneMap& map) const override { return map.onlyMoves(); }       // each grain is drawn by lot, row after row

    TObjectSummary Summary() override { return {ListNumbers({grainHeight, density})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSandObject() { return std::make_unique<TSandObject>(); }
