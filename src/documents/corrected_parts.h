// Parts that are cut out already, and come once more with what is added to the drawing: mostly their drawing was corrected. Both together would give
// them the old holes and the new ones.
#pragma once
#include <optional>

#include "documents/known_contours.h"

std::optional<TKnownContours> PartsDrawnAnew(const TVectorArray& added);       // whose old drawing is to go. Nothing: the user was asked, and doesn't go on
bool AreDrawnIn(const TKnownContours& parts, const TVectorArray& lines);
TVectorArray WithoutDrawnIn(const TKnownContours& parts, const TVectorArray& layer);       // paths stay, until there are new ones
