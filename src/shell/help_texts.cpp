#include "shell/help_texts.h"

#include "shell/services/not_built.h"

THelpTopic ReadHelpTopic(int) { NotBuilt("ReadHelpTopic"); return {}; }
std::string HelpTopicText(int) { NotBuilt("HelpTopicText"); return {}; }
void ShowHelpTopic(int) { NotBuilt("ShowHelpTopic"); }
void ShowCurrentCommandHelp() { NotBuilt("ShowCurrentCommandHelp"); }
bool OpenHelpNote(int, TPopupWindowRecord&, bool) { NotBuilt("OpenHelpNote"); return false; }
void CloseHelpNote(TPopupWindowRecord&) { NotBuilt("CloseHelpNote"); }
void EditTextFileByKind(int) { NotBuilt("EditTextFileByKind"); }
void EditTextStoreTexts(bool) { NotBuilt("EditTextStoreTexts"); }
