// A drawn profile as the path of a turning tool: x runs along the work, y = 0 is its surface and the depth lies below.
// The path goes into an NC program, not into the drawing.
#pragma once
#include <cstdint>

enum TLathePlacement : int16_t { LatheShiftedToTop = 1, LatheAsDrawn = 2 };
enum TLatheStrategy : int16_t { LatheContourOnly = 1, LatheLines = 2, LatheScaledPasses = 3 };

#pragma pack(push, 1)
struct TLatheContourParams {                  // the members' values are the factory settings
    int16_t ToolNumber = 0;
    int16_t Placement = LatheShiftedToTop, Strategy = LatheContourOnly;
    float Infeed = 1;
};
#pragma pack(pop)
static_assert(sizeof(TLatheContourParams) == 10);

void LatheContourCommand();                   // 796; leaves the path in VekAR2.TMP
