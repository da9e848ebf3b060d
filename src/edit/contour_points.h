// A contour as edits see it: every point is there once. In a file a closed one comes back to its first point, and a
// first point with a depth of its own takes two records.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "services/vector_records.h"
#include "store/elements.h"

struct TSegment { TVectorRecord from, to; };

struct TContour {
    TVectorRecord start{KindContour};         // only kind and z count, which may mark the contour
    TVectorArray points;                      // kind 10, or 12 with a depth
    bool closed = false;
    TVectorRecord end{KindPoint};             // of a closed one: kind and z with which it comes back
    bool flatStart = false;                   // a first point of kind 10 has its own record before one of kind 12, too
    std::vector<TFeedOnWay> feeds;
    bool slopesDown = false;                  // from the surface: a first point of kind 12 has no record of its own while it lies there
};
void AddContour(TVectorArray& records, const TContour& contour);
TVectorArray RecordsOf(const TContour& contour);

// The shapes of one element. A group stays one whatever has become of its shapes, and keeps its mark.
struct TElement {
    TVectorRecord start;
    std::vector<TContour> shapes;
    bool group = false;
    size_t record = 0;                        // where ChangeElements found it
};
TElement ElementOf(std::span<const TVectorRecord> records);
void AddElement(TVectorArray& records, TElement element);

// Every element of a file in its place, and what lies between them as it was. False from the change: it stays, too.
// Tells whether any has changed.
bool ChangeElements(TVectorArray& records, const std::function<bool(TElement& element)>& change);

size_t NearestPoint(const TContour& contour, const TVectorRecord& at);
// A segment has the number of the point that ends it, from 1; the one that closes the contour is the last. 0: there is none.
size_t NearestSegment(const TContour& contour, const TVectorRecord& at);
size_t SegmentCount(const TContour& contour);
const TVectorRecord& PointOf(const TContour& contour, size_t index);              // goes on at the start of a closed one

bool IsInside(const TVectorRecord& point, const TExtentsRecord& box);              // or on its edge

TVectorArray RectangleOutline(const TVectorRecord& corner, const TVectorRecord& opposite);      // along x first
TVectorArray OutlineOf(const TExtentsRecord& box);

// From one point to another, both included. On a closed contour the second may lie up to a round further.
TVectorArray Run(const TContour& contour, size_t from, size_t to);
TContour Piece(const TContour& contour, size_t from, size_t to);                  // the same as an open contour
void StartAt(TContour& contour, size_t index);                                    // a closed one
void RemovePoint(TContour& contour, size_t index);
void ReplaceStart(TContour& contour, TVectorArray corner);                        // of a closed one; a tab that ends there keeps its length
void Reverse(TContour& contour);
void Close(TContour& contour, float mergedGap);                                   // ends that near become one point

// Points between two others: plain ones, or with depths that change evenly on the way when both ends have one.
void GiveDepths(TVectorArray& points, const TVectorRecord& from, const TVectorRecord& to);

// The one depth of some contours, for what takes their place: kind and z count. Nothing: they have several, and the user is told.
std::optional<TVectorRecord> EvenDepth(std::span<const TContour> contours);
void TellOfDepths();                                                              // that several are in the way
void GiveDepth(TContour& contour, const TVectorRecord& depth);

// Where two lines meet. Nothing: they are parallel, or nearly so.
std::optional<TVectorRecord> MeetingPoint(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2);
