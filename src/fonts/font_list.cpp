#include "fonts/font_list.h"

#include "shell/services/not_built.h"

std::vector<TFontEntry> ReadFontList() { NotBuilt("ReadFontList"); return {}; }
void RebuildFontList(bool) { NotBuilt("RebuildFontList"); }
void AskRebuildFontList() { NotBuilt("AskRebuildFontList"); }
void CheckFontFilesPresent() { NotBuilt("CheckFontFilesPresent"); }
std::string ReadFontTitle(std::string_view) { NotBuilt("ReadFontTitle"); return {}; }
void WriteFontHeaderFile(std::string_view) { NotBuilt("WriteFontHeaderFile"); }
std::string FontTitleSortKey(std::string_view) { NotBuilt("FontTitleSortKey"); return {}; }
std::string ChooseFont(std::string_view, std::string_view) { NotBuilt("ChooseFont"); return {}; }
