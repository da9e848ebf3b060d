// A relief cut at a height: the cells that reach it, and the closed contours around them.
#pragma once
#include "relief/relief_grid.h"

// Closed contours in millimetres with z 0 around the cells at or above the level: counter-clockwise around them, clockwise around
// holes. They run between the cells where the surface crosses the level, and half a cell outside the relief's edge.
// No scan file is used, so the user's scanned picture stays.
TVectorArray TraceReliefLevel(const TReliefGrid& workGrid, int rawLevel);

// The same every so many millimetres above the lowest cell, with their height as z. Empty after Esc.
TVectorArray TraceReliefLevels(const TReliefGrid& workGrid, float step);

// New curves join the vectors that relief objects are made of, and come along into the drawing.
void KeepLevelCurves(TVectorArray curves);
void ReliefOutlineToVectors();
void ReliefHeightPickLine();
void LevelCurvesMenu();
