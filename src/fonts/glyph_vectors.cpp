#include "fonts/glyph_vectors.h"

#include "shell/services/not_built.h"

TVectorArray GlyphRecords(std::string_view) { NotBuilt("GlyphRecords"); return {}; }
std::string ProgramOfRecords(const TVectorArray&) { NotBuilt("ProgramOfRecords"); return {}; }
void GlyphToVectorFile(std::string_view, int) { NotBuilt("GlyphToVectorFile"); }
void ReplaceGlyphFromVectorFile(std::string_view, int) { NotBuilt("ReplaceGlyphFromVectorFile"); }
