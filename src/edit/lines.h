// Lines from point to point, by their measures, and drawn with a free hand.
#pragma once
#include "edit/open_contour.h"

void DrawLines(TConstructionState& drawing);                  // 106
void DrawPolyline(TConstructionState& drawing);               // 123
void DrawFreehand(TConstructionState& drawing);               // 107
void RunLineModeMenu(TConstructionState& drawing);            // 135
void RemoveLastPoint(TConstructionState& drawing);            // 91, 229
void DeleteLastContour(TConstructionState& drawing);          // 90

// What the two typed numbers are; angles in degrees, steps of 15 degrees.
enum TLineMode { LineByOffsets = 1, LineByLength, LineBySteps, LineByLengthAndX, LineByLengthAndY, LineByAngleAndX, LineByAngleAndY };
void DrawLineByValues(TConstructionState& drawing, TLineMode mode, uint8_t kind);     // 11: the line leads to a new start

// A stroke, from the button going down until it comes up or the cursor comes back to the start, where it is closed then.
// Empty: cancelled.
enum TFreehandFlags { FreehandDrawn = 1, FreehandSmoothed = 2 };
TVectorArray DrawFreehandCurve(int flags);
