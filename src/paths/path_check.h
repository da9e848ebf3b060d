// Closed and open contours: told apart, filled and measured on the screen, split into layers.
// A contour is closed when it ends within 0.001 mm of its start.
#pragma once
#include <string_view>

#include "services/vector_records.h"

struct TClassifiedContours { TVectorArray closed, open; };
TClassifiedContours ClassifyContours(const TVectorArray& records);           // closed ones then end exactly on their start

TClassifiedContours AreasOf(const TVectorArray& contours);        // closed are also those in pieces whose ends lie up to 1 mm apart

struct TAreaScan {
    bool finished = false;                    // false: stopped by the user
    double area = 0;                          // square millimetres of what the work area shows
};
// Lines fill what lies inside the contours. The check marks contours that lie in one another and run the same way; their area doesn't count.
TAreaScan ScanClosedContours(const TVectorArray& closed, int colour, bool check, float lineSpacing);
void ShowContourOrientation(const TVectorArray& closed);

void PathCheckCommand();                      // 8802
void DrawPathCheckMarks();                    // the filled view of the current layer
void SplitClosedAndOpenContours();            // into two layers
