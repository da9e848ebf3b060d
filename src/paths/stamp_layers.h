// What stamps and contours cut by a tool's flank share: the 3-D path layers with their tools, paths whose depth follows
// the room that there is, extra moves into sharp corners. Depths are positive downwards.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "services/tool_record.h"
#include "services/vector_records.h"

struct TPreparedOffsets;

#pragma pack(push, 1)
struct TStampPassRow {
    int16_t Tool = -1;                        // below 0: the row is empty, and so are all behind it
    int16_t Color = 0;
    float Depth = 0, Off = 0;
    float TipRadius = 0, FlankAngle = 0, CornerRadius = 0;
    float CuttingRadius = 0;                  // at its depth
    char Strategy = 'E';
};
#pragma pack(pop)
static_assert(sizeof(TStampPassRow) == 29);

constexpr std::string_view StampSourceFile = "VekARH0.TMP";       // the layer with its texts, while the stamp module runs
constexpr int StampClearingLayer = 10, StampProfileLayer = 11;
TVectorArray StampLayerHeader(int layer, const TToolRecord& tool);

// Each empties all 16 layers first. False: a disk error.
bool WriteWLayerHeader(int layer, const TToolRecord& tool);                    // the layer then holds nothing else

// Where the tool's flanks make the side of the shape, it rises as the room gets narrow: that cuts corners sharp. The levels
// are those of OffsetLevels: 1 where there is room for the whole distance.
struct TLevelDepths {
    float depth = 0;                          // at level 1
    float factor = 1;                         // distance / (distance - the one at which the tip alone would run)
    bool clipped = false;                     // without what lies at the full depth, which another pass cuts
    int pen = -1;
    float flankDepth = 1e30f;                 // where the flank ends in the shank: deeper the tool goes only where it has all the room
};
float FlankDepth(float flankWidth, float flankAngle);             // degrees
TVectorArray LevelsToDepthPath(const TVectorArray& levels, const TLevelDepths& how);
// The same for a row of a stamp. A tool without flanks runs at the full depth.
TVectorArray FlankPath(const TPreparedOffsets& offsets, const TStampPassRow& row, float extraDistance);

// In corners that turn by more than 36 degrees the tool rises along its flanks and cuts them sharp. The contours lie on
// the given side of the paths. ErrorCode 54: the row has no depth, flank angle or radius.
bool AddCornerMoves(TVectorArray& output, const TVectorArray& paths, bool contoursAtLeft, const TStampPassRow& row);

enum TContourStart { StartAsDrawn = 1, StartAtSharpestCorner = 2, StartInLongestLine = 3 };
void ChooseContourStarts(TVectorArray& contours, bool rightTurns, int start);  // the corner is one that turns to that side

TExtentsRecord GrowBoxWithPlate(const TExtentsRecord& box, float margin);
void RemoveIsolatedLines();                   // of the layers 0 to 9; where they were, the view shows marks
