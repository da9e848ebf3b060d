// LOG files of Torbelan engraving machines: a header in braces, then a keyword and its numbers on each line. Keywords
// about machining begin tool paths; a file without them gives plain contours.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadLogFile(std::string_view text);

void ImportLogFile();
