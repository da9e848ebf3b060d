// The order of the contours in a file, which is the order in which they are cut. A group counts as one contour, what stands
// before the first start stays there, and where contours are cut in passes, no pass goes before the one above it.
#pragma once
#include <string_view>
#include <vector>

#include "services/vector_records.h"

TVectorArray SortedByTravel(const TVectorArray& records);         // the shortest of several orders, the present one among them
TVectorArray InReverseOrder(const TVectorArray& records);
TVectorArray WithContourMoved(const TVectorArray& records, size_t record, int places);      // the one that holds the record; negative: forward

// Of closed contours: for each the innermost one around it, or NoParent.
constexpr int NoParent = -1;
std::vector<int> ContourParents(const std::vector<TVectorArray>& contours, bool showsProgress = false);

enum TInsideOutOrder {
    InnerContoursFirst = 0,                   // open ones, then part by part, each contour after those within it
    OuterContoursFirst = 1,                   // level by level, then the open ones
};
constexpr float OutermostMark = 10009;        // z of the start with which a part is cut free, in the first order
TVectorArray SortedInsideOutside(const TVectorArray& records, TInsideOutOrder order);
// A part must not come loose before its holes are cut: each goes before those around it, and else the order stays.
TVectorArray WithInnerFirst(const TVectorArray& closed);

// The clearing paths of a stamp: sorted, and joined over short gaps, as in TPathSorting, where that crosses none of the contours.
TVectorArray AutoSortLayer(const TVectorArray& clearing, const TVectorArray& contours, float tolerance);

void NumberContourStarts(std::string_view file);                  // in the view, until it is drawn again
