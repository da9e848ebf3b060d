// Files may be damaged: what is read of them is held to this before anybody calculates with it.
#pragma once
#include <cmath>

#include "services/vector_records.h"

inline bool IsPossiblePoint(const TVectorRecord& r)       // false: no drawing can hold such numbers, or they are none
{
    constexpr float limit = 1000000;
    return std::abs(r.x) < limit && std::abs(r.y) < limit && std::abs(r.z) < limit;
}
