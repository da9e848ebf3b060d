// What a tool makes of a small part of the relief, shown in four panels for each spot that the user picks.
#pragma once
#include <array>

#include "relief/tool_compensation.h"

void MachiningPreviewCommand();               // 1784

enum TPreviewPanel { PanelRelief, PanelCompensated, PanelMachined, PanelRest };
using TPreviewGrids = std::array<TReliefGrid, 4>;

// So many cells around a spot, moved inside the relief. A smaller relief stands in the middle, on its lowest height.
TReliefGrid PreviewWindow(const TReliefGrid& workGrid, float x, float y, int columns, int rows);
// After rows at that distance, or with 0 after the tool has been everywhere. Nothing: stopped by the user.
std::optional<TPreviewGrids> MachiningPreview(const TReliefGrid& window, const TToolShape& tool, float distance);
