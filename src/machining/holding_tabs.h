// Short stretches of closed contours that aren't cut to the full depth, so that a part stays in its plate.
#pragma once
#include "services/general_settings.h"
#include "services/tool_record.h"

enum TTabMode { TabAtPoint = 1, TabAtStart = 2, TabsEverywhere = 3, TabAsBand = 4 };
enum TTabVariant { TabsAnywhere = 0, TabsInPaths = 1 };
void HoldingTabsCommand(TTabVariant variant);             // 854 and 860

// One at the end of each contour that is longer than it, by the tool of its path or else the given one.
TVectorArray WithTabsEverywhere(const TVectorArray& records, const TGeneralSettings& settings, const TToolRecord& layerTool);
