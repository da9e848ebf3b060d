// What the user points at in the view: asked for in the status line, while a preview follows the cursor.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "edit/contour_points.h"
#include "edit/guide_lines.h"
#include "edit/rubber_band.h"
#include "ui/widgets/status_line.h"
#include "vectorops/layout_files.h"

struct TCursorPreview {
    std::function<TVectorArray(const TVectorRecord2D& cursor)> lines = {};       // starts of kind 11
    std::function<std::string(const TVectorRecord2D& cursor)> notice = {};       // at the right end of the line
    std::function<void(int key)> functionKey = {};
    std::string_view letters = {};            // that are no part of a typed number
    std::function<void(char letter)> takeLetter = {};
    bool caughtOnTheWay = true;               // guide lines catch the cursor, not only the click
    int snapsTo = SnapCurrentLayer;           // of the menu behind the middle button, and of a click
    int numbers = 2;                          // that may be typed instead
};
struct TPointedOrTyped {
    TVectorRecord2D point;                    // where it was clicked, caught by guide lines and elements
    TCoordinateInput typed;                   // Count 0: nothing that can be read
};
std::optional<TPointedOrTyped> AskPointWithPreview(std::string_view prompt, const TCursorPreview& preview);     // nothing: cancelled

// Two typed numbers are the point as they stand.
std::optional<TVectorRecord2D> AskPlace(std::string_view prompt, const TCursorPreview& preview = {});

std::optional<TTwoPoints> PickTwoPoints(TLayoutScope snapsTo);             // each caught by the nearest point of the drawing
std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord& box);   // how far its lower left corner is moved

TVectorArray PreviewOf(const TVectorArray& records, size_t most = 6000);      // as lines to follow the cursor; its box when there are more
