#include "ui/screen_regions.h"

constinit int ScreenMaxX = 0, ScreenMaxY = 0;
constinit int TopBarHeight = 51, SidePanelX = 0, StatusLineWidth = 0;
constinit TScreenRegion WorkAreaRegion, MenuBarRegion, SideMenuRegion, TabPanelRegion, LayerBarRegion, RulerTopRegion, RulerLeftRegion;
constinit int MenuLayoutMode = TabPanelAlone;
constinit TColorScheme ColorScheme;
