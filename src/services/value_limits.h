// Numbers that come from a file are held to the limits of the dialog that would have made them.
#pragma once
#include <algorithm>
#include <initializer_list>

struct TLimitedValue { float value, min, max; };          // both limits are allowed

inline bool AllWithin(std::initializer_list<TLimitedValue> values)        // a number that is none isn't
{
    return std::ranges::all_of(values, [](const auto& v) { return v.value >= v.min && v.value <= v.max; });
}
