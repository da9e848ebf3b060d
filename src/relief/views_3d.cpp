#include "relief/views_3d.h"

#include "shell/services/not_built.h"

TViewOutcome View3DDialog(TViewAngles&) { NotBuilt("View3DDialog"); return ViewCancelled; }
TViewOutcome Run3DViewPanel(TViewAngles&, bool) { NotBuilt("Run3DViewPanel"); return ViewCancelled; }
void ShowRelief3DView() { NotBuilt("ShowRelief3DView"); }
void ShowReliefVolumeView() { NotBuilt("ShowReliefVolumeView"); }
void ShowVectorsIn3DView(std::string_view) { NotBuilt("ShowVectorsIn3DView"); }
void ShowLevelLines3D() { NotBuilt("ShowLevelLines3D"); }
