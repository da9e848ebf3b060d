// Tool paths with their depth as colours, and the exact place of a point on a path.
#pragma once
#include <string_view>

void ShowWLayersByLevels(bool withDialog);    // the 3-D path layers that are shown
void ShowFileByLevels(std::string_view file, bool withDialog);
void QueryPosition3D(bool ofSelection);       // else of the 3-D path layers
