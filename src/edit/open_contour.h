// The last contour of the current layer, where the next drawing tool goes on. What a tool draws is in the layer at once.
#pragma once
#include "services/vector_records.h"

constexpr int MessageNoStart = 67;

struct TConstructionState {                   // lives for one command
    TVectorRecord contourStart;               // of kind 0 when there is none; so is the last point
    TVectorRecord lastPoint;                  // the next element begins here
    int contourStartIndex = 0;                // its record in the layer; the right button selects from there on
    bool startWritten = true;                 // a start reaches the layer together with what follows it
    bool keepsArcs = false;                   // curves are written as one record or a few
    bool undoTaken = false;
    int catchRadius = 0;                      // pixels
    TVectorArray marks;                       // points that the user gave, shown until the command ends
};
TConstructionState LoadLastContourState();
bool NewContourPending(const TConstructionState& drawing);            // the last contour is closed, or there is none
bool PointsDiffer(const TVectorRecord& a, const TVectorRecord& b);

void StartContour(TConstructionState& drawing, const TVectorRecord& at);
void WriteStart(TConstructionState& drawing);                         // though nothing follows yet
// Points of kind 10 or 12. One that ends on the contour's start closes it, which shows. With records those are written
// in place of the points.
void AddToContour(TConstructionState& drawing, TVectorArray points, const TVectorArray& records = {});
void AddOutline(TConstructionState& drawing, const TVectorArray& outline, const TVectorArray& records = {});     // a contour of its own, with its start
void CloseCurrentContour(TConstructionState& drawing);

void CutLayer(TConstructionState& drawing, int records);              // so many of the current layer stay
void MoveNewElementsToSelection(const TConstructionState& drawing);
