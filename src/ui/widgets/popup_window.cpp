#include "ui/widgets/popup_window.h"

#include "shell/services/not_built.h"

void OpenPopupWindow(TPopupWindowRecord&) { NotBuilt("OpenPopupWindow"); }
void OpenPopupWindowSlot(TRepaintCallback, TPopupWindowRecord&) { NotBuilt("OpenPopupWindowSlot"); }
void ClosePopupWindow(TPopupWindowRecord&) { NotBuilt("ClosePopupWindow"); }
void ClosePopupWindowSlot(TPopupWindowRecord&) { NotBuilt("ClosePopupWindowSlot"); }
bool DragPopupWindow(TPopupWindowRecord&) { NotBuilt("DragPopupWindow"); return {}; }
void RegisterPopupWindow(TRepaintCallback, TPopupWindowRecord&) { NotBuilt("RegisterPopupWindow"); }
void RegisterRepaintSlot(TRepaintCallback, TPopupWindowRecord&) { NotBuilt("RegisterRepaintSlot"); }
void FreeRepaintSlot(TPopupWindowRecord&) { NotBuilt("FreeRepaintSlot"); }
void RepaintPopupWindows() { NotBuilt("RepaintPopupWindows"); }
void SavePopupBackground(TPopupWindowRecord&) { NotBuilt("SavePopupBackground"); }
void RestorePopupBackground(TPopupWindowRecord&) { NotBuilt("RestorePopupBackground"); }
void OpenTopPopupWindow(TPopupWindowRecord&, int, std::string_view) { NotBuilt("OpenTopPopupWindow"); }
void OpenTopNoteWindow(TPopupWindowRecord&) { NotBuilt("OpenTopNoteWindow"); }
void OpenSidePanelWindow(TPopupWindowRecord&, std::string_view) { NotBuilt("OpenSidePanelWindow"); }
void DrawPopupFrame(const TPopupWindowRecord&, std::string_view) { NotBuilt("DrawPopupFrame"); }
void OpenWorkAreaWindow() { NotBuilt("OpenWorkAreaWindow"); }
void CloseWorkAreaWindow() { NotBuilt("CloseWorkAreaWindow"); }
void FreeWorkAreaWindow() { NotBuilt("FreeWorkAreaWindow"); }
int RowsForHeight(int) { NotBuilt("RowsForHeight"); return {}; }
void DrawSunkenFrame(int, int, int, int) { NotBuilt("DrawSunkenFrame"); }
void DrawRaisedFrame(int, int, int, int) { NotBuilt("DrawRaisedFrame"); }
void DrawInsetFrame(int, int, int, int) { NotBuilt("DrawInsetFrame"); }
void DrawInsetPanel(int, int, int, int) { NotBuilt("DrawInsetPanel"); }
void DrawSunkenBox(int, int, int, int, int) { NotBuilt("DrawSunkenBox"); }
void DrawCellFieldBox(int, int, int) { NotBuilt("DrawCellFieldBox"); }
void DrawInputField(int, int, int, int) { NotBuilt("DrawInputField"); }
void DrawInputFieldRGB(int, int, int, int, TColor) { NotBuilt("DrawInputFieldRGB"); }
void DrawEngravedHLine(int, int, int) { NotBuilt("DrawEngravedHLine"); }
void DrawEngravedVLine(int, int, int) { NotBuilt("DrawEngravedVLine"); }
void DrawTitleGradient(int, int, int, int) { NotBuilt("DrawTitleGradient"); }
void DrawWarmGradient(int, int, int, int) { NotBuilt("DrawWarmGradient"); }
void DrawGradientBar(int, int, int, int) { NotBuilt("DrawGradientBar"); }
void DrawShadedGradient(int, int, int, int, float, float) { NotBuilt("DrawShadedGradient"); }
void DrawCaptionBar(int, int, int, int, int, std::string_view) { NotBuilt("DrawCaptionBar"); }
void DrawCaptionBarStd(int, int, int, int, std::string_view) { NotBuilt("DrawCaptionBarStd"); }
void DrawCaptionBarWarm(int, int, int, int, std::string_view) { NotBuilt("DrawCaptionBarWarm"); }
void DrawWindowBox(int, int, int, int, std::string_view, int) { NotBuilt("DrawWindowBox"); }
void DrawWindowBoxStd(int, int, int, int, std::string_view) { NotBuilt("DrawWindowBoxStd"); }
void DrawWindowBoxGradient(int, int, int, int, std::string_view) { NotBuilt("DrawWindowBoxGradient"); }
TViewState SaveViewState() { NotBuilt("SaveViewState"); return {}; }
void RestoreViewState(const TViewState&) { NotBuilt("RestoreViewState"); }
void OpenViewWindow(TViewWindowRecord&, int, int, int, int, const TExtentsRecord&) { NotBuilt("OpenViewWindow"); }
void EnterViewWindow(TViewWindowRecord&, bool) { NotBuilt("EnterViewWindow"); }
void LeaveViewWindow(TViewWindowRecord&) { NotBuilt("LeaveViewWindow"); }
void CloseViewWindow(TViewWindowRecord&) { NotBuilt("CloseViewWindow"); }
void SetArrowCursor() { NotBuilt("SetArrowCursor"); }
void SetMenuCursor() { NotBuilt("SetMenuCursor"); }
Point ScreenCentreCell() { NotBuilt("ScreenCentreCell"); return {}; }
void DrawBmpFile8(std::string_view, int, int, float, int, int, int) { NotBuilt("DrawBmpFile8"); }
void DrawArchivePicture(std::string_view, std::string_view, int, int, int, int, float) { NotBuilt("DrawArchivePicture"); }
void DrawArchivePictureFitted(std::string_view, std::string_view, int, int, int, int) { NotBuilt("DrawArchivePictureFitted"); }
void DrawArchiveLogo(int, int, int, int, std::string_view, float, int, int, int) { NotBuilt("DrawArchiveLogo"); }
void DrawDialogPicture(std::string_view, int, int, int, int, int) { NotBuilt("DrawDialogPicture"); }
void DeleteFileIfExists(std::string_view) { NotBuilt("DeleteFileIfExists"); }
TPopupWindowRecord::~TPopupWindowRecord() = default;
