// Flat paths that sweep a rectangle, each one contour. An empty rectangle gives none.
#pragma once
#include "services/vector_records.h"

enum TRectClearStrategy : char {
    SweepLevel = 'H', SweepUpright = 'V',     // zigzag lines
    SweepInwardsLeft = 'S', SweepOutwardsRight = 'R', SweepInwardsRight = 'U', SweepOutwardsLeft = 'T',       // spirals, and how they turn
};

TVectorArray ZigzagOver(const TExtentsRecord& box, char strategy, float spacing, bool closingPass);
TVectorArray RectSpiralOver(const TExtentsRecord& box, char strategy, float spacing, float cornerRadius);     // 0: sharp corners
// Inwards and to the right, or outwards and to the left. Each ring has the box's proportions and is the rounder the farther in it lies.
TVectorArray SmoothSpiralOver(const TExtentsRecord& box, char strategy, float spacing);
