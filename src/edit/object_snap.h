// The menu behind the middle button, while a point is asked for: end points, middles, crossings and the like.
#pragma once
#include <string>

#include "services/vector_records.h"

// Call it after an input step that left MouseState at MouseMiddle; the source is a TSnapSource. A point that was found
// is the cursor's, as if clicked there, and the text is empty. Otherwise the input is cancelled, or goes on after the
// menu's first entry. Perpendiculars start at the last point, which is the layer's unless the caller has one.
void SnapPoint(const TVectorRecord2D& reference, std::string& text, int source, const TVectorRecord& last = {});
