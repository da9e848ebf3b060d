// Texts, and letters that are drawn lines by now, in the parts that they are engraved in.
#pragma once
#include <vector>

#include "documents/known_contours.h"
#include "services/vector_records.h"

TVectorArray WithoutTextsWithin(const TVectorArray& drawn, bool mayBeOpenings = true);      // nor their borders: what is left of their parts
TVectorArray PossibleOpenings(const TVectorArray& contours);               // drawn shapes that aren't surely engraved in their part
TVectorArray WithoutReliefsWithin(TVectorArray drawn);     // that rise in a part: what they were made from is no opening of it
TVectorArray WithoutBordersOfTexts(const TVectorArray& lines, int layer);  // those that a part has around its texts: they are engraved, too
TVectorArray WithoutTexts(const TVectorArray& contours);   // of the current layer
TElements TextsAndOthers(const TVectorArray& contours, bool areInPart = false);            // letters that are drawn lines are texts here
bool AreTexts(const TVectorArray& contours);               // and nothing else
std::vector<TKnownContours> LinesOfText();     // of all layers
TKnownContours LettersOfLayer(int number, bool areInPart = false, bool mayBeOpenings = true);
