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
// A symmetric path may have come there in several ways. What it was made from tells which: as much of that as possible has to be drawn there.
std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, const TVectorArray& path);
void MoveWithPath(TVectorArray& records, const TPlaneMap& since);      // what the path was made from
