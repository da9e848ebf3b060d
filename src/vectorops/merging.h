// Lines cut to what lies inside an outline, and two sets of closed contours made one.
#pragma once
#include <optional>

#include "vectorops/outline.h"

// The lines are cut where they cross the outline, and the pieces inside stay; so do the heads of tool paths. Nothing: stopped
// by the user.
std::optional<TVectorArray> ClipToOutline(const TVectorArray& records, const TOutline& outline);

enum TMergeKind { MergePunchOut, MergeUnion, MergeIntersection, MergeSecondWithoutFirst, MergeFirstWithoutSecond };
// A punch-out leaves the lines of the first set that lie inside the second; the others give contours again.
// Open lines are cut and kept like the sides of their set, and nothing joins them.
std::optional<TVectorArray> MergedContours(const TVectorArray& first, const TVectorArray& second, TMergeKind kind);

// A spiral about the plate's centre, as far as it lies inside the contours of the region. Nothing comes back when it fails or is stopped.
TVectorArray SpiralFillInRegion(const TVectorArray& region, int color, float pitch);
