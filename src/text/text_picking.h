// Which text or object of the drawing the user means, and texts placed beside one.
#pragma once
#include <functional>
#include <optional>
#include <string_view>

#include "services/text_records.h"
#include "ui/widgets/status_line.h"

// The first line whose frame holds the point; 0: none. Layer -1 means all.
int PickTextLineAtPoint(std::string_view store, int layer, TVectorRecord2D point);

// Numbers typed in the status line, or else the place of a click. Follow runs while nothing is typed.
struct TPlaceAnswer {
    TCoordinateInput typed;                   // as many as were asked for, or none
    TVectorRecord2D clicked;
};
std::optional<TPlaceAnswer> AskNumbersOrPlace(std::string_view prompt, int numbers, const std::function<void()>& follow = [] {});

std::optional<TExtentsRecord> PickObjectBox();             // of an element that the user clicks on; with Ctrl on any layer

// Asks for a gap, an object and a place on the guide lines around it. The alignment follows from the line that was hit.
bool PlaceTextBesideObject(TTextLineRecord& line);
