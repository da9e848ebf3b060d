// Parts are laid onto the plate so that none touches another: the largest first, each in the lowest free place and turned
// so that the right side of the plate stays free. They are compared as rows of square cells.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "services/vector_records.h"

enum TPlateGrowth { PlateFixed = 1, PlateGrowsBothWays, PlateGrowsInX, PlateGrowsInY };
enum TNestingOrder { LargestFirst = 1, WidestFirst, HighestFirst };

#pragma pack(push, 1)
struct TNestingParams {
    int32_t Tool = 0, TargetLayer = 16;
    float Spacing = 1;                        // around each part, besides the cutter's diameter
    float Margin = 3;                         // of the plate
    int32_t Rotation = 5;                     // 1 to 7: none, every 180, 90, 45, 30, 20 or 10 degrees
    int32_t Fineness = 2;                     // 1 to 4: 500 to 5000 cells along the plate
    int32_t ColumnStep = 2;                   // cells from one place that is tried to the next
    int32_t PlateGrowth = PlateFixed, Order = LargestFirst;
};
#pragma pack(pop)
static_assert(sizeof(TNestingParams) == 36);

enum TNestingError { ErrorNestingGrid = 300, ErrorPartDoesntFit, ErrorPartOutline, ErrorNestingClearance };

struct TNestedParts {
    TVectorArray records;
    TExtentsRecord plate;
    float usedPercent = 100;                  // of its height within the margins
};

struct TNestingView {                         // for whoever shows the work
    std::function<void(const TExtentsRecord& plate, bool trial)> begins = [](const TExtentsRecord&, bool) {};
    std::function<void(const TVectorArray& part, bool placed)> shows = [](const TVectorArray&, bool) {};      // else it doesn't fit
};

// Nothing, with one of these errors, one of the offsets, or 1 after Esc.
std::optional<TNestedParts> NestParts(const std::vector<TVectorArray>& parts, const TNestingParams& params, float toolRadius,
                                      const TExtentsRecord& plate, const TNestingView& view = {}, bool trial = false);
// After up to four coarse trials, on a plate that is just large enough. Its lower left corner stays.
std::optional<TNestedParts> NestWithPlateGrowth(const std::vector<TVectorArray>& parts, const TNestingParams& params, float toolRadius,
                                                const TExtentsRecord& plate, const TNestingView& view = {});
