// Closed and open contours: told apart, filled and measured on the screen, split into layers.
// A contour is closed when it ends within 0.001 mm of its start.
#pragma once
#include <optional>

#include "services/vector_records.h"

struct TClassifiedContours { TVectorArray closed, open; };
TClassifiedContours ClassifyContours(const TVectorArray& records);           // closed ones then end exactly on their start

TClassifiedContours AreasOf(const TVectorArray& contours);        // closed are also those in pieces whose ends lie up to 1 mm apart

// Both go by what lies inside, however the contours run.
void ScanClosedContours(const TVectorArray& closed, int color);             // fills them, as far as they show
std::optional<double> AreaOfClosedContours(const TVectorArray& closed, float lineSpacing);     // square millimetres; nothing: stopped by the user
void ShowContourOrientation(const TVectorArray& closed);

void PathCheckCommand();                      // 8802
void DrawPathCheckMarks();                    // the filled view of the current layer
void SplitClosedAndOpenContours();            // into two layers
