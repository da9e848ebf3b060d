#include "text/text_options.h"

#include "shell/services/not_built.h"

std::string TextOptionCaption(int) { NotBuilt("TextOptionCaption"); return {}; }
int ChooseTextOption(TTextOption, std::string_view, int value) { NotBuilt("ChooseTextOption"); return value; }
int ChooseAlignment(std::string_view, int alignment) { NotBuilt("ChooseAlignment"); return alignment; }
char ChooseWidthKind(char widthKind) { NotBuilt("ChooseWidthKind"); return widthKind; }
float LineSpacingDialog(float spacing, float) { NotBuilt("LineSpacingDialog"); return spacing; }
int ExportTextsToList(std::string_view, bool) { NotBuilt("ExportTextsToList"); return 0; }
void ImportTextsFromList(std::string_view, bool, bool, int, int) { NotBuilt("ImportTextsFromList"); }
void EditTextStoreTexts(bool, std::string_view) { NotBuilt("EditTextStoreTexts"); }
