#include "paths/orientation.h"

#include "shell/services/not_built.h"

bool OrientContoursByContainment(std::string_view, std::string_view, const TOrientation&) { NotBuilt("OrientContoursByContainment"); return false; }
TVectorArray OrientedContours(const TVectorArray&, const TOrientation&) { NotBuilt("OrientedContours"); return {}; }
bool ReverseContours(std::string_view, int) { NotBuilt("ReverseContours"); return false; }
void ReverseContourBuffer(std::span<TVectorRecord>, int) { NotBuilt("ReverseContourBuffer"); }
bool ReverseVectorFile(std::string_view) { NotBuilt("ReverseVectorFile"); return false; }
