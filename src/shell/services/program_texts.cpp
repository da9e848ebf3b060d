#include "shell/services/program_texts.h"

#include "shell/services/not_built.h"


std::string GetProgramText(int, int) { NotBuilt("GetProgramText"); return {}; }
std::string GetProgramTextFixed(int) { NotBuilt("GetProgramTextFixed"); return {}; }
std::string GetProgramTextIndented(int, int) { NotBuilt("GetProgramTextIndented"); return {}; }
bool LoadProgramTexts(std::string_view) { NotBuilt("LoadProgramTexts"); return {}; }
bool AskYesNo(std::string_view) { NotBuilt("AskYesNo"); return {}; }
bool AskYesNoText(int) { NotBuilt("AskYesNoText"); return {}; }
bool AskYesNoTwoLines(std::string_view, std::string_view) { NotBuilt("AskYesNoTwoLines"); return {}; }
void InfoBox(std::string_view) { NotBuilt("InfoBox"); }
void ErrorBox(int) { NotBuilt("ErrorBox"); }
void ErrorBoxText(std::string_view) { NotBuilt("ErrorBoxText"); }
std::string BlankString(int) { NotBuilt("BlankString"); return {}; }
std::string TrimLeadingBlanks(std::string_view) { NotBuilt("TrimLeadingBlanks"); return {}; }
std::string TrimTrailingBlanks(std::string_view) { NotBuilt("TrimTrailingBlanks"); return {}; }
std::string PadRight(std::string_view, int) { NotBuilt("PadRight"); return {}; }
std::string PadLeft(std::string_view, int) { NotBuilt("PadLeft"); return {}; }
std::string UpperCaseGerman(std::string_view) { NotBuilt("UpperCaseGerman"); return {}; }
