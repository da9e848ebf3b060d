// Contours to try things on, and what is true about any place near them, found the slow and certain way.
// Outer boundaries run counter-clockwise, holes clockwise.
#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <random>

#include "services/vector_arrays.h"
#include "store/vectors.h"

inline void AddContour(TVectorArray& records, const std::vector<std::pair<double, double>>& points)
{
    for (size_t i = 0; i <= points.size(); i++) {
        const auto& [x, y] = points[i % points.size()];
        records.push_back({uint8_t(i == 0 ? KindContour : KindPoint), float(x), float(y)});
    }
}

inline TVectorArray Turned(TVectorArray records)         // each contour the other way round
{
    for (auto first = records.begin(); first != records.end();) {
        const auto last = std::find_if(first + 1, records.end(), [](const auto& r) { return r.kind == KindContour; });
        std::reverse(first, last);
        for (auto r = first; r != last; ++r) r->kind = r == first ? KindContour : KindPoint;
        first = last;
    }
    return records;
}

inline TVectorArray Moved(TVectorArray records, double angle, double x, double y)
{
    for (auto& r : records) {
        const double oldX = r.x, oldY = r.y;
        r.x = float(oldX * std::cos(angle) - oldY * std::sin(angle) + x);
        r.y = float(oldX * std::sin(angle) + oldY * std::cos(angle) + y);
    }
    return records;
}

inline TVectorArray AroundCentre(int points, const std::function<double(double angle)>& radius)
{
    std::vector<std::pair<double, double>> contour;
    for (int i = 0; i < points; i++) {
        const double angle = 2 * M_PI * i / points, r = radius(angle);
        contour.emplace_back(r * std::cos(angle), r * std::sin(angle));
    }
    TVectorArray records;
    AddContour(records, contour);
    return records;
}

inline TVectorArray Star(std::mt19937& random, int points, double inner, double outer)
{
    std::uniform_real_distribution<double> radius(inner, outer);
    return AroundCentre(points, [&](double) { return radius(random); });
}

inline TVectorArray Blob(std::mt19937& random, int points, double radius, double waves)
{
    std::uniform_real_distribution<double> share(0, 1);
    double height[6], phase[6];
    for (int i = 0; i < 6; i++) height[i] = share(random) * waves, phase[i] = share(random) * 2 * M_PI;
    return AroundCentre(points, [&](double angle) {
        double r = radius;
        for (int i = 0; i < 6; i++) r += height[i] * std::sin((i + 2) * angle + phase[i]);
        return r;
    });
}

inline TVectorArray Spiral(double turns, double pitch, double width)
{
    std::vector<std::pair<double, double>> points;
    const int steps = int(turns * 100);
    for (int i = 0; i < 2 * steps; i++) {
        const bool back = i >= steps;
        const double angle = 3 + 2 * M_PI * turns * (back ? 2 * steps - 1 - i : i) / steps;
        const double r = angle / 2 / M_PI * pitch + (back ? -width : width) / 2;
        points.emplace_back(r * std::cos(angle), r * std::sin(angle));
    }
    TVectorArray records;
    AddContour(records, points);
    return records;
}

// The boundaries of the cells that are set: necks, islands and contours that touch at corners.
inline TVectorArray Cells(int count, double size, const std::function<bool(int x, int y)>& isSet)
{
    using TNode = std::pair<int, int>;
    std::vector<char> set(size_t(count * count));
    for (int i = 0; i < count * count; i++) set[size_t(i)] = isSet(i % count, i / count);
    const auto at = [&](int x, int y) { return x >= 0 && y >= 0 && x < count && y < count && set[size_t(y * count + x)]; };
    std::multimap<TNode, TNode> edges;
    for (int y = 0; y < count; y++)
        for (int x = 0; x < count; x++) {
            if (!at(x, y)) continue;
            if (!at(x, y - 1)) edges.insert({{x, y}, {x + 1, y}});
            if (!at(x + 1, y)) edges.insert({{x + 1, y}, {x + 1, y + 1}});
            if (!at(x, y + 1)) edges.insert({{x + 1, y + 1}, {x, y + 1}});
            if (!at(x - 1, y)) edges.insert({{x, y + 1}, {x, y}});
        }
    TVectorArray records;
    while (!edges.empty()) {
        std::vector<std::pair<double, double>> points;
        const TNode start = edges.begin()->first;
        TNode before = start, node = start;
        do {
            points.emplace_back(node.first * size, node.second * size);
            const auto [first, last] = edges.equal_range(node);
            auto next = first;
            for (auto edge = first; edge != last; ++edge)        // where two contours touch, each keeps to its left
                if ((node.first - before.first) * (edge->second.second - node.second) > (node.second - before.second) * (edge->second.first - node.first))
                    next = edge;
            before = node;
            node = next->second;
            edges.erase(next);
        } while (node != start);
        AddContour(records, points);
    }
    return records;
}

// --- what is true ---

inline double Area(const TVectorArray& records)
{
    double twice = 0;
    for (size_t i = 1; i < records.size(); i++)
        if (records[i].kind != KindContour) twice += double(records[i - 1].x) * records[i].y - double(records[i].x) * records[i - 1].y;
    return twice / 2;
}

inline int Winding(const TVectorArray& records, double x, double y)
{
    int winding = 0;
    for (size_t i = 1; i < records.size(); i++) {
        const auto &a = records[i - 1], &b = records[i];
        if (b.kind == KindContour || (a.y <= y) == (b.y <= y)) continue;
        if (a.x + (y - a.y) / (double(b.y) - a.y) * (double(b.x) - a.x) > x) winding += b.y > a.y ? 1 : -1;
    }
    return winding;
}

inline double DistanceTo(const TVectorArray& records, double x, double y)
{
    double nearest = 1e30;
    for (size_t i = 1; i < records.size(); i++) {
        const auto &a = records[i - 1], &b = records[i];
        if (b.kind == KindContour) continue;
        const double dx = double(b.x) - a.x, dy = double(b.y) - a.y, square = dx * dx + dy * dy;
        const double t = square > 0 ? std::clamp(((x - a.x) * dx + (y - a.y) * dy) / square, 0.0, 1.0) : 0;
        nearest = std::min(nearest, std::hypot(x - a.x - t * dx, y - a.y - t * dy));
    }
    return nearest;
}
