// Areas cleared with parallel lines.
#pragma once
#include <string_view>

#include "services/vector_records.h"

#pragma pack(push, 1)
struct THatchParams {
    float XMin = 0, XMax = 0, YMax = 0, YMin = 0;      // afterwards: the box that was used
    float Spacing = 1;
    float Clearance = 0;                      // that the lines keep from the contours
    float Angle = 0;                          // radians, counter-clockwise
    uint8_t BoxFromContours = 1;              // 1 hatches the inside of the contours, 0 the box without it
    uint8_t LinkPaths = 0;                    // one zigzag instead of single lines
    uint8_t BlockWise = 0;                    // for the hatch clearing command
    uint8_t LineMode = 0;                     // single lines: 1 all in one direction
};
#pragma pack(pop)
static_assert(sizeof(THatchParams) == 32);

// HatchContours of edit/hatch_fill. Returns 0, 3 when the user stopped it, or 20 to 25: that plus 20 is the ErrorCode to report.
extern int (*HatchContoursProc)(const TVectorArray& contours, TVectorArray& lines, int pen, THatchParams& params);

struct THatchClearing {
    std::string_view boundaryFile;            // contours to clear up to, outside; without any it is the rectangle
    bool inside = true;
    float spacing = 1;
    float angle = 0;                          // radians
    TExtentsRecord rectangle;
    int pen = -1;
    float clearance = 0.25f;                  // of the lines' ends from the contours, as a share of the spacing
};
// The area inside or around the contours of a file. Failures are left in ErrorCode, and the files as they were.
bool HatchContourArea(std::string_view file, const THatchClearing& hatch);               // replaces the contours by linked lines
bool HatchContourAreaTo(std::string_view file, std::string_view output, const THatchClearing& hatch);   // appends single lines

enum TBlockwiseFlags {
    HatchWithContours = 1,                    // each group's contours follow its lines
    HatchAlongLongerSide = 2,                 // with the first: as each group asks for
};
// Group after group, an outer contour with its islands, from the upper left on. Returns what the hatcher does.
int HatchBlockwise(const TVectorArray& contours, TVectorArray& lines, int pen, int flags, const THatchParams& params);
