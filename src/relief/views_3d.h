// The relief and paths seen from the side, and the dialog and the panel that turn such a view. No view changes the relief.
#pragma once
#include <string_view>

#include "edit/path_view_3d.h"

TViewOutcome View3DDialog(TViewAngles& view);             // accepted or cancelled; a cancel leaves the angles alone
TViewOutcome Run3DViewPanel(TViewAngles& view, bool ofReliefPaths);      // waits for one choice

void ShowRelief3DView();
void ShowReliefVolumeView();
void ShowVectorsIn3DView(std::string_view file);          // over the relief; "PLayer" means all relief path layers
void ShowLevelLines3D();
