// Which text or object of the drawing the user means, and texts placed beside one.
#pragma once
#include <optional>
#include <string_view>

#include "shell/services/text_records.h"

// The first line whose frame holds the point; 0: none. Layer -1 means all.
int PickTextLineAtPoint(std::string_view store, int layer, TVectorRecord2D point);

std::optional<TExtentsRecord> PickObjectBox();             // of an element that the user clicks on; with Ctrl on any layer

// Asks for a gap, an object and a place on the guide lines around it. The alignment follows from the line that was hit.
bool PlaceTextBesideObject(TTextLineRecord& line);
