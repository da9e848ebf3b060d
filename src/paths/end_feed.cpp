#include "paths/end_feed.h"

#include "shell/services/not_built.h"

bool MoveStartToTopPoint(std::string_view) { NotBuilt("MoveStartToTopPoint"); return false; }
bool AddHatchFill(std::string_view, int, float) { NotBuilt("AddHatchFill"); return false; }
