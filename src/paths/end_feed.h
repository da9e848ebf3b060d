// The settings of cut-outs and holes, and what is done to a contour before it is cut.
#pragma once
#include <cstddef>
#include <cstdint>

#include "services/tool_record.h"
#include "services/vector_records.h"

#pragma pack(push, 1)
struct TCutOutParams {                        // parameter block 35; the members' values are the factory settings
    float BoreDepth = 0.5f;                   // of countersinks
    float SinkDiameter = 5, SinkAngle = 90;   // degrees, the full angle
    float HoleDiameter = 3.2f;
    float HelixPitch = 0.5f;
    int16_t Tool = 0, Layer = 0;              // chosen last
    float EndFeedPercent = 100, EndFeedDistance = 0;
    float RampAngle = 20;                     // from the vertical; dialogs show the plunge angle
    uint8_t Direction = 1;
    int16_t reserved37 = 1;
    float FirstPlungePercent = 100;           // of drill cycles
    int16_t DrillCycle = 1;
    int16_t TabCount = 0;
    float TabAngle = 90, TabWidth = 3, TabHeight = 0.2f;
    float reserved59[2] = {1, 1};
    float LoopAllowance = 10;                 // of trochoidal milling, as the next five; percent of the tool's tip radius
    float LoopRadius = 1.5f;                  // times that radius
    float LoopAdvance = 50, PlungePitch = 20; // percent of it, a turn
    char HelicalPlunge = 'J', Finishing = 'J';
    char reserved85 = 'N';
    uint8_t reserved86 = 1, reserved87 = 0;
};
#pragma pack(pop)
static_assert(sizeof(TCutOutParams) == 88);
static_assert(offsetof(TCutOutParams, RampAngle) == 32 && offsetof(TCutOutParams, TabCount) == 45 && offsetof(TCutOutParams, LoopAllowance) == 67);

// The tool's feed goes down for the last stretch of a contour, as the settings say, and so a part doesn't break out at
// full speed; behind it the feed is as before. Contours that aren't larger than the limit in both directions stay as they are.
void ReduceFeedAtContourEnd(TVectorArray& contour, float sizeLimit, const TToolRecord& tool);
// The last stretch rises to the depth. False: a tab is there already, or the stretch has depths of its own.
bool MarkTabAtContourEnd(TVectorArray& contour, float length, float depth);
void MoveStartToTopPoint(TVectorArray& contours);                      // of each closed one
bool AddHatchFill(TVectorArray& contours, int pen, float spacing);     // hatch lines in front of them
