// Where everything lies on the window, and the colours it is drawn in. Filled by the screen layout;
// drawing code reads them, modules with a screen of their own change the work area for a while.
#pragma once
#include <cstdint>

#include "services/screen_region.h"

extern int ScreenMaxX, ScreenMaxY;         // last column and row of the window
extern int TopBarHeight, SidePanelX, StatusLineWidth;
extern TScreenRegion WorkAreaRegion;       // Used: with rulers
extern TScreenRegion MenuBarRegion, SideMenuRegion, TabPanelRegion, LayerBarRegion, RulerTopRegion, RulerLeftRegion;

enum TMenuLayout { SideMenuAlone = 1, TabPanelAlone = 2, SideMenuAndTabPanel = 3 };
extern int MenuLayoutMode;                 // what the side panel shows

inline int& WorkLeft = WorkAreaRegion.x1;
inline int& WorkTop = WorkAreaRegion.y1;
inline int& WorkRight = WorkAreaRegion.x2;
inline int& WorkBottom = WorkAreaRegion.y2;
inline int& ReadoutTop = SideMenuRegion.y1;

// Colour numbers are 0x00BBGGRR, as the settings and drawings hold them.
using TColor = uint32_t;
constexpr TColor RgbColor(int red, int green, int blue) { return TColor(red | green << 8 | blue << 16); }
constexpr int RedOf(TColor color) { return int(color & 255); }
constexpr int GreenOf(TColor color) { return int(color >> 8 & 255); }
constexpr int BlueOf(TColor color) { return int(color >> 16 & 255); }

struct TColorScheme {
    TColor PanelBase = 0, IconTint = 0, Highlight = 0, ViewBack = 0, WorkAreaBase = 0, Button = 0, ViewMark = 0, Bar = 0;
    TColor LayerBar = 0, Marker = 0, Panel = 0, Window = 0, Window2 = 0, GreyPanel = 0, FrameDark = 0, FrameLight = 0;
};
extern TColorScheme ColorScheme;           // chosen by ApplyColorScheme
