#include "store/depth_display.h"

#include "shell/services/not_built.h"

void ShowWLayersByLevels(bool) { NotBuilt("ShowWLayersByLevels"); }
void ShowFileByLevels(std::string_view, bool) { NotBuilt("ShowFileByLevels"); }
void QueryPosition3D(bool) { NotBuilt("QueryPosition3D"); }
