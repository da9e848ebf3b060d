// Closed and open contours: told apart, filled and measured on the screen, split into layers or files.
// A contour is closed when it ends within 0.001 mm of its start.
#pragma once
#include <string_view>

#include "shell/services/vector_records.h"

struct TClassifiedContours { TVectorArray closed, open; };
TClassifiedContours ClassifyContours(const TVectorArray& records);

struct TContourColours { int closed = 0, open = 0; };             // 0: not drawn
bool ClassifyContoursToFiles(std::string_view file, std::string_view closedFile, std::string_view openFile, const TContourColours& colours = {});   // appends

struct TAreaScan {
    bool finished = false;                    // false: stopped by the user
    double area = 0;                          // square millimetres of what the work area shows
};
TAreaScan ScanClosedContours(const TVectorArray& closed, int colour, bool check, float lineSpacing);

bool ContourTurnsPositive(const TVectorArray& contour);           // counter-clockwise
void ShowContourOrientation(const TVectorArray& closed);

void PathCheckCommand();                      // 8802
void DrawPathCheckMarks();                    // the filled view of the current layer
void SplitClosedAndOpenContours();            // into two layers
