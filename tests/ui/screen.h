// A window of 1024 x 768 with the plain layout, a grey scheme and one colour everywhere: what a widget leaves
// behind shows.
#pragma once
#include <algorithm>
#include <string>

#include "platform/script.h"
#include "services/folders.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

constexpr TColor GroundColor = RgbColor(90, 120, 60);

inline void StartScreen()
{
    Script::Start(1024, 768);
    LoadProgramTexts(ProgramFolder + "Voxa.TX0");
    ScreenMaxX = 1023, ScreenMaxY = 767, TopBarHeight = 51, SidePanelX = 847, StatusLineWidth = 846;
    WorkAreaRegion = {false, 0, 51, 846, 767};
    SideMenuRegion = {true, 847, 51, 1023, 529};
    ColorScheme = {.Highlight = 0xCBCBCB, .Button = 0xEEEEEE, .Panel = 0xE6F0F0, .Window = 0xE1E1E1, .Window2 = 0xF5F5F5, .FrameDark = 0x393939};
    ScaleX = ScaleY = 2, ViewMinX = ViewMinY = 0, ViewMaxX = 423, ViewMaxY = 358;
    GridShown = false;
    GraphicMode = 254;
    UiInterrupt = 0;
    CursorKind = CursorArrow;
    ResetViewport();
    FillRectRGB(0, 0, ScreenMaxX, ScreenMaxY, GroundColor);
}

inline bool GroundIsWhole()
{
    HideSoftCursor();
    const auto& screen = DrawingTarget();
    for (int y = 0; y <= ScreenMaxY; y++)
        for (int x = 0; x <= ScreenMaxX; x++)
            if (screen.Row(y)[x] != SwapRedBlue(GroundColor)) return false;
    return true;
}

// Where a text stands on one colour: how high it shows.
inline int RowsWithInk(const TScreenRegion& area)
{
    int rows = 0;
    for (int y = area.y1; y <= area.y2; y++) {
        const auto* row = DrawingTarget().Row(y);
        rows += std::any_of(row + area.x1, row + area.x2 + 1, [=](uint32_t pixel) { return pixel != row[area.x1]; });
    }
    return rows;
}
