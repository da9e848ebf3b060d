// Dimensions that are lines by now, as printed drawings and plotter files have them.
#pragma once
#include "documents/known_contours.h"

TKnownContours MarksOfDimensions(const TKnownContours& drawn);       // the figures and arrow heads beside parts, closed or not
