#include "paths/offset_extraction.h"

#include "shell/services/not_built.h"

bool OffsetAndJoinContours(std::string_view, float, int) { NotBuilt("OffsetAndJoinContours"); return false; }
bool OffsetContoursToFile(std::string_view, const TOffsetLines&) { NotBuilt("OffsetContoursToFile"); return false; }
bool OffsetCornerPieces(std::string_view, float, float, int, int) { NotBuilt("OffsetCornerPieces"); return false; }
