#include "paths/path_sorting.h"

#include "shell/services/not_built.h"

TContourIndex BuildContourIndex(std::span<const TVectorRecord>, float) { NotBuilt("BuildContourIndex"); return {}; }
bool SortPaths(std::string_view, std::string_view, std::string_view, const TPathSorting&) { NotBuilt("SortPaths"); return false; }
bool SortPathsWithContours(std::string_view, std::string_view, std::span<const TVectorRecord>, const TPathSorting&) { NotBuilt("SortPathsWithContours"); return false; }
bool ConnectionCrossesContours(std::span<const TVectorRecord>, const TVectorRecord&, const TVectorRecord&) { NotBuilt("ConnectionCrossesContours"); return false; }
