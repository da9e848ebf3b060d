#include "ui/widgets/status_line.h"

#include "shell/services/not_built.h"

constinit int StatusLineMode = {};
constinit int InputColumn = {};
constinit int InputMaxLength = {};
constinit int InputCursor = {};
constinit bool AutomarkOn = {};
void ClearStatusLine() { NotBuilt("ClearStatusLine"); }
void PrintStatusLine(int, std::string_view, int, int) { NotBuilt("PrintStatusLine"); }
void RefreshStatusLine() { NotBuilt("RefreshStatusLine"); }
void ShowStatusNotice(std::string_view) { NotBuilt("ShowStatusNotice"); }
void ShowStatusNoticeWithIcon(std::string_view, std::string_view) { NotBuilt("ShowStatusNoticeWithIcon"); }
void ShowAutomarkNotice() { NotBuilt("ShowAutomarkNotice"); }
void StartStatusInput(std::string_view) { NotBuilt("StartStatusInput"); }
void EditStatusInputStep(std::string&) { NotBuilt("EditStatusInputStep"); }
TVectorRecord2D AskPoint(std::string_view, bool) { NotBuilt("AskPoint"); return {}; }
TVectorRecord2D AskPointOrFunctionKey(std::string_view) { NotBuilt("AskPointOrFunctionKey"); return {}; }
std::optional<TExtentsRecord> PickRectangle() { NotBuilt("PickRectangle"); return {}; }
TCoordinateInput ParseCoordinateInput(std::string_view, int) { NotBuilt("ParseCoordinateInput"); return {}; }
int AskIntInStatusLine(std::string_view, int&, int, int) { NotBuilt("AskIntInStatusLine"); return {}; }
void StartStatusSpinInput(std::string_view, TSpinFieldRecord&) { NotBuilt("StartStatusSpinInput"); }
void StatusSpinInputStep(TSpinFieldRecord&) { NotBuilt("StatusSpinInputStep"); }
void WaitForMouseButton() { NotBuilt("WaitForMouseButton"); }
bool HundredthsElapsed(int&, int) { NotBuilt("HundredthsElapsed"); return {}; }
int TranslateNavigationKey(int) { NotBuilt("TranslateNavigationKey"); return {}; }
void DrawInputCursor(int, int, bool) { NotBuilt("DrawInputCursor"); }
