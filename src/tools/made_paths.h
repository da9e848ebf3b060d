// Finds a path again that an operation made: since then it may have been moved, turned, mirrored, scaled or edited.
#pragma once
#include <optional>
#include <span>

#include "services/vector_records.h"
#include "store/plane_geometry.h"

struct TFoundPath {
    TPlaneMap since;                         // leads from the made path to the one that is there now
    bool edited = false;                      // it has other points
};
std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path);       // heads don't count
void MoveWithPath(TVectorArray& records, const TPlaneMap& since);      // what the path was made from
