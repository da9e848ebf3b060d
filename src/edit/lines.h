// Lines from point to point, by their measures, and drawn with a free hand.
#pragma once
#include <string_view>

// A stroke, from the button going down until it comes up, as a new vector file. True: it ended on its own start.
enum TFreehandFlags { FreehandDrawn = 1, FreehandSmoothed = 2 };
bool DrawFreehandCurve(std::string_view file, int flags);
