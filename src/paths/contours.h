// The contours of a drawing one by one: each its start and the points behind it.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

// Whatever is no contour is left out; new feeds on a contour's way stay if they are wanted.
std::vector<TVectorArray> SplitContours(const TVectorArray& records, bool withFeeds = false);
constexpr bool IsToolRecord(const TVectorRecord& r) { return r.kind >= KindToolShape && r.kind <= KindToolNumber; }
TVectorArray JoinContours(const std::vector<TVectorArray>& contours);
TVectorRecord StartAsPoint(const TVectorArray& contour);          // to pass through it once more, at the depth with which the contour begins
bool StartsFlat(const TVectorArray& contour);                     // at the depth of the tool, with a record for that before a point with its own
bool CanClose(const TVectorArray& contour);                       // a single line would only lead back
struct TRound { size_t first, last; };
std::optional<TRound> RoundOf(const TVectorArray& contour);       // the part that goes once round, without what leads in and out; none of a zigzag
TVectorArray StartingAt(const TVectorArray& contour, size_t point);       // a closed contour from another of its points on

struct TRun {                                 // a way along a contour
    TVectorArray points;
    std::vector<double> lengths;              // in the plane, up to each of them
};
TRun RunAlong(const TVectorArray& contour, double length);        // from its start, or less when it is shorter
TRun ThereAndBack(const TVectorArray& contour, double length);    // the same, and back to the start

// For commands after which only contours are left. They don't touch tool paths that the user wants to keep, and say so.
bool MayBecomeContours(std::string_view file);
std::string ContoursToEdit();                 // the selection or the current layer; empty: there is nothing, or the user said no
bool BeginContourEdit(std::string_view file); // then, when the work begins: an undo step, and the properties go that were asked about
