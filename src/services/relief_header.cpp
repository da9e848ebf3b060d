#include "services/relief_header.h"

#include <cmath>

void CheckReliefHeader(TReliefHeader& header)
{
    const auto within = [](float value, float limit) { return std::abs(value) <= limit; };     // false for what isn't a number
    if (!within(header.OriginX, 10000) || !within(header.OriginY, 10000) || !within(header.ZOffset, 5000))
        header.OriginX = header.OriginY = header.ZOffset = 0;
    const auto positive = [](float value) { return value > 0 && std::isfinite(value) ? value : 1; };
    header.SpacingX = positive(header.SpacingX);
    header.SpacingY = positive(header.SpacingY);
    header.ZFactor = positive(header.ZFactor);
    if (header.RawMax >= header.RawMin) return;
    header.RawMin = -32767;
    header.RawMax = 32767;
    header.CellKind = CellsInt16RangeUnknown;
}
