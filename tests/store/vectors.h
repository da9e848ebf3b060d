// Vector records as tests write and read them.
#pragma once
#include <doctest/doctest.h>

#include <cmath>
#include <cstdio>
#include <string>

#include "services/vector_records.h"

inline TVectorRecord P(float x, float y, float z = 0) { return {KindPoint, x, y, z}; }
inline TVectorRecord Start(float x, float y, float z = 0) { return {KindContour, x, y, z}; }
inline TVectorRecord Line(float x, float y, float z = 0) { return {KindLine, x, y, z}; }

inline TVectorArray Rectangle(double x1, double y1, double x2, double y2)
{
    const auto left = float(x1), low = float(y1), right = float(x2), high = float(y2);
    return {Start(left, low), P(right, low), P(right, high), P(left, high), P(left, low)};
}

inline TVectorArray operator+(TVectorArray a, const TVectorArray& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// "11(0 0) 10(10 0) 12(10 5 -2)": kinds, and z where it isn't 0, to a thousandth.
inline std::string Text(const TVectorArray& records)
{
    std::string text;
    for (const auto& r : records) {
        const auto number = [](float value) { return std::round(value * 1000.0) / 1000 + 0.0; };
        char part[80];
        std::snprintf(part, sizeof part, "%s%d(%.9g %.9g", text.empty() ? "" : " ", int(r.kind), number(r.x), number(r.y));
        text += part;
        if (r.z != 0) std::snprintf(part, sizeof part, " %.9g", number(r.z)), text += part;
        text += ')';
    }
    return text;
}

inline void CheckPoint(TVectorRecord point, float x, float y)
{
    CHECK(doctest::Approx(point.x).epsilon(1e-5) == x);
    CHECK(doctest::Approx(point.y).epsilon(1e-5) == y);
}
