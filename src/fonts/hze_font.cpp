#include "fonts/hze_font.h"

#include "shell/services/not_built.h"

THzeFontHeader FontHeader;
std::string FontFileName(std::string_view) { NotBuilt("FontFileName"); return {}; }
void LoadHzeFont(std::string_view) { NotBuilt("LoadHzeFont"); }
void ReloadFontHeader() { NotBuilt("ReloadFontHeader"); }
void FreeFontCache() { NotBuilt("FreeFontCache"); }
const std::string& GetLoadedFontName() { NotBuilt("GetLoadedFontName"); static const std::string none; return none; }
void SetLoadedFontName(std::string_view) { NotBuilt("SetLoadedFontName"); }
void SetDefaultFontHeader() { NotBuilt("SetDefaultFontHeader"); }
void ResetFontHeader() { NotBuilt("ResetFontHeader"); }
std::string AskFontTargetName(std::string_view) { NotBuilt("AskFontTargetName"); return {}; }
bool GlyphDefined(int) { NotBuilt("GlyphDefined"); return {}; }
float GlyphWidth(int) { NotBuilt("GlyphWidth"); return {}; }
void SetGlyphWidth(int, float) { NotBuilt("SetGlyphWidth"); }
std::string_view GlyphProgram(int) { NotBuilt("GlyphProgram"); return {}; }
void ReplaceGlyphProgram(int, std::string_view) { NotBuilt("ReplaceGlyphProgram"); }
bool WriteCurrentFont() { NotBuilt("WriteCurrentFont"); return {}; }
TCapital UpperCaseCharCode(int) { NotBuilt("UpperCaseCharCode"); return {}; }
int KerningOf(int, int) { NotBuilt("KerningOf"); return {}; }
void SetKerning(int, int, int) { NotBuilt("SetKerning"); }
void SetBuiltinKerning(int, int, int) { NotBuilt("SetBuiltinKerning"); }
int BuiltinKerningPairIndex(int, int) { NotBuilt("BuiltinKerningPairIndex"); return {}; }
int KerningPairIndex(bool, int, int) { NotBuilt("KerningPairIndex"); return {}; }
void CreateKerningClassTable() { NotBuilt("CreateKerningClassTable"); }
void SaveKerningClassTable() { NotBuilt("SaveKerningClassTable"); }
