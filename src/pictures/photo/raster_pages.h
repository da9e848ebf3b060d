// The pages of the raster cut and of the dither raster. True: start.
#pragma once
#include "pictures/photo/photo_parameters.h"
#include "relief/relief_file.h"

bool RunRasterPage(TPhotoCutParams& params, const TReliefHeader& photo);
bool RunDitherPage(TPhotoCutParams& params, const TReliefHeader& photo);

constexpr float LeastRasterAngle = 1;         // below it depths grow beyond all limits
double FlankSlope(const TPhotoCutParams& params);         // by which the tool gets wider with its depth

// Tip, spacing and count hang together: each of these keeps the other of the two, as far as the count allows.
void SetRasterTip(TPhotoCutParams& params, float tip);
void SetRasterSpacing(TPhotoCutParams& params, float spacing);
