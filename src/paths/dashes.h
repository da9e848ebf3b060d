// Lines cut into dashes and dots, and symbols in the place of dots. A dot is a start and a point in the same place.
#pragma once
#include <cstdint>

#include "services/vector_records.h"

constexpr int MostDashLengths = 12;

#pragma pack(push, 1)
struct TDashPattern {
    uint8_t reserved = 0;
    uint8_t Count = 0;                        // of the lengths that are used
    float Period = 0;                         // all of them together
    float Lengths[MostDashLengths] = {};      // above 0 a dash, below 0 a gap, 0 a dot
};
#pragma pack(pop)
static_assert(sizeof(TDashPattern) == 54);

TDashPattern DashPatternOf(const std::vector<float>& lengths);        // up to the last one that isn't 0

// Fitted, a contour of at least two periods holds a whole number of them. Only contours are left; nothing comes back
// when the period is below 0.01 mm or there would be no end of dashes.
TVectorArray ApplyDashPattern(const TVectorArray& records, const TDashPattern& pattern, bool fitted);
TVectorArray DotsAlong(const TVectorArray& records, float spacing);   // fitted; where contours meet there is one

enum TSymbolKind { SymbolTriangle = 1, SymbolRectangle = 2, SymbolEllipse = 3 };
TVectorArray SymbolsAtDots(const TVectorArray& records, int kind, float width, float height);
