// Finds a path again that an operation made: since then it may have been moved, turned, mirrored, scaled or edited.
#pragma once
#include <optional>
#include <span>

#include "services/vector_records.h"
#include "store/layer_files.h"

// What was done to these points. Three that span a triangle tell; a line was turned, a point was moved.
TPlaneMap MapBetween(const TVectorArray& before, const TVectorArray& after);

struct TFoundPath {
    TPlaneMap since;                          // leads from the made path to the one that is there now
    bool edited = false;                      // it has other points, but lies where it was made
};
std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path);       // heads don't count
void MoveAlong(TVectorArray& records, const TPlaneMap& map);      // elements and the boxes of paths
