// The current relief in the work area, each height in a colour of the palette's ramp.
#pragma once

void DrawReliefRaster();

enum TReliefLevelMark { FlattenAbove, FlattenBelow };      // what reaches the level, or what doesn't rise above it, looks flat
void DrawReliefAtLevel(float level, TReliefLevelMark mark);            // millimetres, without the relief's z offset
