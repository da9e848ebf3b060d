#include "shell/screen_layout.h"

#include "shell/services/not_built.h"


void ComputeScreenLayout() { NotBuilt("ComputeScreenLayout"); }
void ApplyScreenLayout() { NotBuilt("ApplyScreenLayout"); }
void ResetViewRectangles() { NotBuilt("ResetViewRectangles"); }
void SetWorkAreaLayout(bool, bool) { NotBuilt("SetWorkAreaLayout"); }
void ClearSidePanel() { NotBuilt("ClearSidePanel"); }
void LoadColorScheme() { NotBuilt("LoadColorScheme"); }
void ApplyColorScheme(int) { NotBuilt("ApplyColorScheme"); }
void RebuildMainScreen() { NotBuilt("RebuildMainScreen"); }
void RefreshWorkData() { NotBuilt("RefreshWorkData"); }
void PrepareRepaint() { NotBuilt("PrepareRepaint"); }
void RefreshSelectionHandles() { NotBuilt("RefreshSelectionHandles"); }
