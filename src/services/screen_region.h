// A rectangle of the screen that may take clicks: every button, field and area of the user interface is one.
// Pixels of the window's inside, all corners included.
#pragma once

struct TScreenRegion {
    bool Used = false;                        // shown, and takes clicks
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;

    constexpr bool Contains(int x, int y) const { return x >= x1 && x <= x2 && y >= y1 && y <= y2; }
};
