// Finds a path again that an operation made: since then it may have been moved, turned, mirrored, scaled or edited.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "services/vector_records.h"

struct TPathMap {
    double xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
    void apply(TVectorArray& records) const;
    bool keepsForms() const;
    bool keepsSizes() const;
    bool mirrors() const { return xx * yy < xy * yx; }
    bool isLike(const TPathMap& other) const;
    bool operator==(const TPathMap&) const = default;
};
struct TFoundPath {
    TPathMap since;                          // leads from the made path to the one that is there now
    bool edited = false;                      // it has other points, but lies where it was made
};
// Those that take each place to one of the path; first those that keep its form. A rectangle may have been turned or mirrored.
std::vector<TPathMap> WaysSince(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path);
std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path);       // heads don't count
bool IsPartOf(std::span<const TVectorRecord> path, std::span<const TVectorRecord> other);      // which goes through all its places, too
