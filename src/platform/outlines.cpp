#include "platform/outlines.h"

#include "shell/services/not_built.h"

std::vector<TInstalledFont> InstalledFonts() { NotBuilt("InstalledFonts"); return {}; }
TOutlineFontOwner OpenOutlineFont(const std::string&, int) { NotBuilt("OpenOutlineFont"); return {}; }
std::vector<TOutlinePoint> GlyphOutline(const TOutlineFont&, char32_t) { NotBuilt("GlyphOutline"); return {}; }
float GlyphAdvance(const TOutlineFont&, char32_t) { NotBuilt("GlyphAdvance"); return {}; }
