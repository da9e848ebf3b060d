// Finds a path again that an operation made: since then it may have been moved, turned, mirrored, scaled or edited.
#pragma once
#include <optional>
#include <span>

#include "services/vector_records.h"

struct TPathMap {
    double xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
    void apply(TVectorArray& records) const;
};
struct TFoundPath {
    TPathMap since;                          // leads from the made path to the one that is there now
    bool edited = false;                      // it has other points
};
std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path);       // heads don't count
