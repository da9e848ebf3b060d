#include "ui/widgets/tab_panel.h"

#include "shell/services/not_built.h"

void OpenTabPanel(TTabPanelRecord&) { NotBuilt("OpenTabPanel"); }
int ChoosePanelTab(TTabPanelRecord&) { NotBuilt("ChoosePanelTab"); return {}; }
void CloseTabPanel() { NotBuilt("CloseTabPanel"); }
void PaintTabPanel() { NotBuilt("PaintTabPanel"); }
void DrawPanelTab(const TScreenRegion&, std::string_view) { NotBuilt("DrawPanelTab"); }
void OpenPanelTab(const TScreenRegion&) { NotBuilt("OpenPanelTab"); }
