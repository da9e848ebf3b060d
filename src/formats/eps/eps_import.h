// The paths of EPS and older AI files. This is no PostScript interpreter: it knows the short operators that drawing
// programs write behind their prolog. Each layer of the file goes to the next layer of the drawing.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadIllustratorEps(std::string_view text, int curveSteps, int firstLayer);

void ImportIllustratorEps();
