#include "ui/widgets/choice_field.h"

#include "shell/services/not_built.h"


bool PointerInRect(const TScreenRegion&) { NotBuilt("PointerInRect"); return {}; }
bool ClickInRect(const TScreenRegion&) { NotBuilt("ClickInRect"); return {}; }
std::string FitTextToWidth(std::string_view, int) { NotBuilt("FitTextToWidth"); return {}; }
std::string FitTextToWidthFromLeft(std::string_view, int) { NotBuilt("FitTextToWidthFromLeft"); return {}; }
char AskYesNoPopup(int, int, std::string_view, char) { NotBuilt("AskYesNoPopup"); return {}; }
char YesNoFieldInput(char, int&, int, int) { NotBuilt("YesNoFieldInput"); return {}; }
int EditChoiceField(char&, std::span<const TLetterChoice>, int, int) { NotBuilt("EditChoiceField"); return {}; }
void ShowWorkTime() { NotBuilt("ShowWorkTime"); }
