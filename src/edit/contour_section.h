// The part of a contour between two points, which an edit replaces.
#pragma once
#include <optional>

#include "edit/element_frame.h"

struct TSection {                             // in the contour's direction
    size_t from, to;
    bool overStart = false;                   // of a closed contour
    bool isWhole = false;                     // the same point was picked twice
};
// After the first point: asks for the second one, and for the side that is meant. At least one more point lies there.
// Nothing: cancelled, or refused with a message.
std::optional<TSection> PickSection(TLayerEdit& edit, const TPickedContour& contour);

TVectorArray PointsOf(const TContour& contour, const TSection& section);          // its ends, too
// New points between its ends. A closed contour that loses its start begins at the first of them.
TContour WithSectionReplaced(const TContour& contour, const TSection& section, TVectorArray points);
std::vector<TContour> WithoutSection(const TContour& contour, const TSection& section);
