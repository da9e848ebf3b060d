#include "ui/icons.h"

#include "shell/services/not_built.h"

void DrawNamedBitmap(int, int, int, int, std::string_view, int) { NotBuilt("DrawNamedBitmap"); }
bool HasNamedBitmap(std::string_view) { NotBuilt("HasNamedBitmap"); return {}; }
