// Which of the shapes in a part are its openings, and which are letters and pictures.
#pragma once
#include "documents/known_contours.h"
#include "paths/contour_areas.h"

// What is drawn in a part. Its openings are convex, more or less, and hold nothing, as it would fall out; in a narrow circle alone lies a bore. All
// others are letters and pictograms, with what stands beside them as letters and dots do, and what lies in them. Convex shapes that lie aslant in
// their part, or hardly apart, may be openings or a picture, and so may a leaf or drop, a bar with its dot, and strokes beside letters: only their
// user can tell.
struct TDrawnInParts { TKnownContours surely, maybe; };
TDrawnInParts DrawnInParts(const TKnownContours& contours, bool areInPart = false);        // which isn't among them
bool AreLetters(const TKnownContours& contours);           // some hold others and stand beside further ones: nobody would cut those out of their plate
TKnownContours LettersOfStrokes(const TKnownContours& drawn);        // the closed ones, as an O, among letters of single lines: plotter files have them
TKnownContours OpenLettersOfStrokes(const TKnownContours& drawn);    // and the others
TKnownContours BordersAmong(TKnownContours contours, const TKnownContours& milled = {});          // outermost ones that aren't milled, around letters
bool IsConvex(const TPolygon& polygon);        // hardly longer than a string around it
bool HasThread(const TKnownContour& hole, const TKnownContour& around);     // or a chamfer: two circles, one closely around the other
bool RunsAlongEdge(const TKnownContour& shape, const TKnownContour& part);  // as a chamfer does: a frame that thin breaks
bool AreDoubleLine(const TKnownContour& inner, const TKnownContour& outer); // engraved as a band: a window leaves more beside the groove around it
bool ReachesAcross(const TKnownContour& shape, const TKnownContour& part);  // from edge to edge, as a groove does: the part would fall in two
