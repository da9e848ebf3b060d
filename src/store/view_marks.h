// What the view shows over the drawing, as parameter blocks keep it.
#pragma once
#include <algorithm>
#include <iterator>
#include <span>

#include "services/vector_records.h"

constexpr float NoGuideLine = -10000;
constexpr int MostCrossingMarks = 500;

#pragma pack(push, 1)
struct TGuideLines {                          // in each list the first coordinate that isn't above NoGuideLine ends it
    float x[55], y[55];
    uint8_t shown = 0, snapping = 0, reserved = 0;
    TGuideLines() { std::fill(std::begin(x), std::end(x), NoGuideLine), std::fill(std::begin(y), std::end(y), NoGuideLine); }
};
struct TCrossingMarks {
    int16_t count = 0;
    float x[MostCrossingMarks] = {}, y[MostCrossingMarks] = {};
    void Add(float atX, float atY)            // those that find no room are left out
    {
        if (count == MostCrossingMarks) return;
        x[count] = atX;
        y[count++] = atY;
    }
};
#pragma pack(pop)
static_assert(sizeof(TGuideLines) == 443);
static_assert(sizeof(TCrossingMarks) == 4002);

inline std::span<const float> GuidesIn(const float (&slots)[55])
{
    return {std::begin(slots), std::ranges::find_if(slots, [](float at) { return !(at > NoGuideLine); })};
}
