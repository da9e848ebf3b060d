// What a stamp is milled with: up to ten passes, each a tool and a kind, and how the area around is cleared. Parameter block 17,
// and files that keep it together with its tools.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "paths/stamp_layers.h"

constexpr int MostStampPasses = 10;

enum TPassKind : char { PassFlat = '2', PassWithFlank = '3', PassFlankOnly = 'A', PassCorners = 'E' };
enum TStampClearing : char {
    ClearZigzag = 'Z', ClearLines = 'Y', ClearRings = 'C', ClearRingsAndRest = 'D', ClearStrip = 'B', ClearNothing = 'K', ClearOutline = 'A', ClearSpiral = 'S',
};
enum TVCutMode : char { SizeAtSurface = 'S', SizeAtBottom = 'G' };     // where the contours are true to size
enum TStampForm : char { StampRaised = 'E', StampRecessed = 'V' };

#pragma pack(push, 1)
struct TStampPassChoice {
    int16_t Tool = -1;                        // below 0: the row is empty
    char Kind = PassWithFlank;
};
struct TStampParams {
    float RingValue = 0;                      // only kept, for parameter sets
    float ClearingAngle = 0;                  // degrees
    float ClearingWidth = 0;                  // of a strip
    float ExtraOffset = 0;                    // added to every radius
    TStampPassChoice Passes[MostStampPasses] = {{0}};
    char Clearing = ClearZigzag, VCutMode = SizeAtSurface, Form = StampRaised;
};
#pragma pack(pop)
static_assert(sizeof(TStampParams) == 49);

std::vector<TStampPassRow> StampRowsOf(const TStampParams& params);    // up to the first one without a tool that cuts
bool ConfirmStampParams(TStampParams& params);                         // tells or asks what is wrong; may raise the extra offset
void LimitRingValue(TStampParams& params);                             // to 1 to 100 radii of the last tool, when rings clear
void AssignToolGroup(TStampParams& params, int first);                 // those of its ten tools that have a station

void SaveParameterSet(const TStampParams& params);
void LoadParameterSet(TStampParams& params);  // the correction settings and the passes' tools are replaced at once
