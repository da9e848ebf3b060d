#include "ui/widgets/button_bar.h"

#include "shell/services/not_built.h"

constinit TScreenRegion BarButtonRegions[BarButtonCount];
constinit TScreenRegion StatusButtonRegions[StatusTabCount];
constinit int ButtonBarMode = {};
std::string_view BarButtonIcon(int) { NotBuilt("BarButtonIcon"); return {}; }
void DrawButtonBar() { NotBuilt("DrawButtonBar"); }
void RedrawButtonBar() { NotBuilt("RedrawButtonBar"); }
void RestoreButtonBar() { NotBuilt("RestoreButtonBar"); }
void EnableSearchMarks() { NotBuilt("EnableSearchMarks"); }
void PlaceBarButton(int, bool, std::string_view, TScreenRegion&) { NotBuilt("PlaceBarButton"); }
void PlaceStatusTab(int, int, int, bool) { NotBuilt("PlaceStatusTab"); }
void SetStatusTabRegion(int, int, int) { NotBuilt("SetStatusTabRegion"); }
void ClearBarGap(int, int) { NotBuilt("ClearBarGap"); }
void DrawWideBarButton(const TScreenRegion&, std::string_view, int, int) { NotBuilt("DrawWideBarButton"); }
int BarSlotX(int) { NotBuilt("BarSlotX"); return {}; }
void ClearRegion(TScreenRegion&) { NotBuilt("ClearRegion"); }
