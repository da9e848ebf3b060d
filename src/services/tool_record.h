// A tool as the tool table, drawings and tool libraries store it. Lengths are millimetres, angles degrees,
// feeds metres a minute. Widths of a tool are radii, also where a name says width.
#pragma once
#include <cstddef>

#include "platform/text.h"

#pragma pack(push, 1)
struct TToolRecord {                          // the members' values are the default tool
    uint8_t version = 53;
    TText<40> FrText;                         // the name
    float FEt = 0;                            // depth
    float Off = 1;                            // flying height above the work
    float FrS = 0;                            // radius of the tip
    float FWi = 0;                            // angle between flank and axis
    float FrK = 0;                            // radius of the ball or corner
    float SnR = 2;                            // radius of the shank, the largest that cuts
    float VXY = 2, EVZ = 1;                   // feed, plunge feed
    float Spd = 0;                            // revolutions a minute
    float StZ = 0;                            // tool life as a path length
    uint16_t WSt = 0;                         // station of the tool changer; 0: no tool
    uint16_t ToolColor = 0;
    float Zu[5] = {};                         // infeed depths, ascending
    uint8_t ZuFlags = 0;                      // bit 0 switches Zu[0] on, and so forth
    uint8_t reserved1 = 0;
    float Weg = 0;                            // length of the paths it cut
    float STi = 0;                            // infeed a pass, when drilling
    float BrZ = 0;                            // retract when drilling
    float Sof = 0;                            // finishing share of milled holes, percent
    float SpanEintWi = 0;                     // plunge angle of depth passes
    float reserved2 = 0;
    uint8_t PathKind = 0;                     // the operation that made the path this was read from
    uint8_t DepthPassMark = 0;
    uint8_t reserved3[5] = {};
    uint8_t WidthClamped = 0;                 // at its depth the flank is wider than the shank
};
#pragma pack(pop)
static_assert(sizeof(TToolRecord) == 140);
static_assert(offsetof(TToolRecord, WSt) == 82 && offsetof(TToolRecord, Weg) == 108 && offsetof(TToolRecord, PathKind) == 132);
