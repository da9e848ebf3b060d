#include "platform/font.h"

#include "shell/services/not_built.h"

const Font& fontOf(FontFace, int, int, int) { static const Font font; NotBuilt("fontOf"); return font; }
