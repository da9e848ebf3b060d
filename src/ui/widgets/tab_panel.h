// A centred window with a row of up to six tabs. The caller draws the content of the chosen tab and asks for the
// next choice until it is NoTab. Only one is open at a time.
#pragma once
#include <string>
#include <string_view>

#include "services/screen_region.h"

constexpr int NoTab = 255;                     // the panel was closed

struct TTabPanelRecord {
    std::string Title;
    std::string TabCaptions[6];
    int Chosen = 0;
    // Set on opening, in pixels:
    TScreenRegion CloseRegion, TabRegions[6];
    int ContentX1 = 0, ContentX2 = 0, TabBottom = 0, ContentBottom = 0;
    int LastTab = 0, TabRowTop = 0;
};

void OpenTabPanel(TTabPanelRecord& panel);
int ChoosePanelTab(TTabPanelRecord& panel);    // returns Chosen
void CloseTabPanel();
void PaintTabPanel();
void DrawPanelTab(const TScreenRegion& region, std::string_view caption);
void OpenPanelTab(const TScreenRegion& region);
