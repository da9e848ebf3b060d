// Holes as paths: drilled when the tool is as wide, else milled. Radii and depths are millimetres; the tool's radius is
// the one it cuts at its depth. Appended to path; false: the tool is too wide and the user has been told, or he stopped it.
#pragma once
#include "paths/drill_cycles.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

bool MayDrillTooWide();                       // asks: the tool is wider than the hole
bool AppendHoleAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float toolRadius);
// One helix leaves a core in a wide hole, which the way to its centre would cut at full depth. So many from the middle out leave none.
int HelicesInHole(float wayRadius, float toolRadius);
bool AppendSpiralDrillAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float pitch, float toolRadius);

struct TCountersink {
    float boreDepth = 0, outerRadius = 0;
    float halfAngle = 45;                     // degrees, between the axis and the cone
    float radius = 0;                         // of the hole below
    float firstPlungePercent = 100;           // of the plunge feed, when that hole is drilled
};
int ObstacleToSink(const TToolRecord& tool, const TCountersink& sink);         // a message; 0: it can be made
// A pointed tool makes the cone alone, however deep its list says: further down its flank would widen it. The user is told that the hole is missing.
bool AppendCountersinkAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, const TCountersink& sink);

struct THolePasses {                          // radii are those on which the tool's centre runs
    float roughingRadius = 0, radius = 0;     // a roughing radius of 0 is drilled; one below the radius leaves the rest for a last round
    float roughingDepth = 0, depth = 0;       // of the passes, and of the last round
    float rampFromVertical = 20;              // degrees
    TDrillCycle drilling = {};                // its start depth and pecks are those of the passes, too
};
bool AppendHole(TVectorArray& path, float x, float y, const TToolRecord& tool, const THolePasses& hole);
