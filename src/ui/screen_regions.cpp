#include "ui/screen_regions.h"

#include "shell/services/not_built.h"

constinit int ScreenMaxX{}, ScreenMaxY{};
constinit int TopBarHeight{}, SidePanelX{}, StatusLineWidth{};
constinit TScreenRegion WorkAreaRegion{};
constinit TScreenRegion MenuBarRegion{}, SideMenuRegion{}, TabPanelRegion{}, LayerBarRegion{}, RulerTopRegion{}, RulerLeftRegion{};
constinit TColorScheme ColorScheme{};


