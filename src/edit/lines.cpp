#include "edit/lines.h"

#include "shell/services/not_built.h"

bool DrawFreehandCurve(std::string_view, int) { NotBuilt("DrawFreehandCurve"); return false; }
