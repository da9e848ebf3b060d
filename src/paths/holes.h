// Holes at single points, appended to VekAR2.TMP: drilled when the tool is as wide, else milled. Radii and depths are
// millimetres, the tool's radius is the one it cuts at its depth. False: the tool is too wide, the user has been told.
#pragma once
#include "shell/services/tool_record.h"
#include "shell/services/vector_records.h"

bool AppendHoleAtPoint(const TVectorRecord& point, const TToolRecord& tool, int pen, float radius, float toolRadius);
bool AppendSpiralDrillAtPoint(const TVectorRecord& point, const TToolRecord& tool, int pen, float radius, float pitch, bool closingCircle, float toolRadius);

struct TCountersink {
    float boreDepth = 0, outerRadius = 0;
    float halfAngle = 45;                     // degrees, between the axis and the cone
    float radius = 0;                         // of the hole below
};
bool AppendCountersinkAtPoint(const TVectorRecord& point, const TToolRecord& tool, int pen, const TCountersink& sink, float toolRadius);
