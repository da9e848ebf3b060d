// A tool as it is stored in the settings, in drawings and in tool libraries, and copied into the head
// of every path it cuts. Lengths are millimetres, angles degrees, feeds metres per minute.
#pragma once
#include <cstddef>
#include <cstdint>

#include "platform/text.h"

#pragma pack(push, 1)
struct TToolRecord {
    uint8_t version = 53;
    TText<40> FrText;                         // the tool's name
    float FEt = 0;                            // depth
    float Off = 1;                            // flying height above the work
    float FrS = 0;                            // tip radius
    float FWi = 0;                            // angle between flank and axis
    float FrK = 0;                            // ball radius
    float SnR = 2;                            // shank radius, the largest that cuts
    float VXY = 2;                            // feed in X and Y
    float EVZ = 1;                            // plunge feed
    float Spd = 0;                            // revolutions per minute
    float StZ = 0;                            // tool life, as length cut
    uint16_t WSt = 0;                         // station of the changer, the tool number; 0 = no tool
    uint16_t ToolColor = 0;                   // colour index
    float Zu[5] = {};                         // infeed depths, ascending
    uint8_t ZuFlags = 0;                      // bit i switches Zu[i] on
    uint8_t reserved107 = 0;
    float Weg = 0;                            // length cut, for the statistics
    float STi = 0;                            // infeed per pass, when drilling
    float BrZ = 0;                            // retract when drilling
    float Sof = 0;                            // finishing share of holes and cut-outs, percent
    float SpanEintWi = 0;                     // plunge angle of depth passes
    float reserved128 = 0;
    uint8_t PathKind = 0;                     // the operation that made the path it was read from
    uint8_t DepthPassMark = 0;                // 1: that path came from depth passes
    uint8_t reserved134[5] = {};
    uint8_t WidthClamped = 0;                 // 1: the cutting radius was cut back to SnR
};
#pragma pack(pop)
static_assert(sizeof(TToolRecord) == 140);
static_assert(offsetof(TToolRecord, WSt) == 82 && offsetof(TToolRecord, Weg) == 108 && offsetof(TToolRecord, PathKind) == 132);
