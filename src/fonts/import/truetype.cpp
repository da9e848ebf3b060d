#include "fonts/import/truetype.h"

#include "shell/services/not_built.h"

void ImportTrueTypeFont() { NotBuilt("ImportTrueTypeFont"); }
bool ConvertTrueTypeFont(const TOutlineFont&, std::string_view) { NotBuilt("ConvertTrueTypeFont"); return {}; }
