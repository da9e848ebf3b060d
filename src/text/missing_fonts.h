// Texts whose font this computer lacks, or has without characters. They stand as their frames, and nothing leaves them out in
// silence: who makes vectors of texts asks for their fonts first.
#pragma once
#include <span>

#include "store/text_store.h"

bool RequireFonts(std::span<const TTextSlot> texts);       // false, with ErrorCode set: the user was told which are missing
bool ReplaceMissingFonts(std::span<TTextSlot> texts);      // asks for others, once for each; false: the user gave up
void ReplaceMissingFontsOfDrawing();                       // at start-up: fonts were deleted or renamed meanwhile
