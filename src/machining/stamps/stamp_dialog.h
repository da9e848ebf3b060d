// The window in which the passes of a stamp are set up.
#pragma once
#include <span>
#include <string>

#include "machining/stamps/stamp_settings.h"

bool StampParameterDialog(TStampParams& params);          // false: cancelled, and they are as they were

struct TLetterText { char letter; int text; };
inline constexpr TLetterText StampClearings[] = {
    {ClearZigzag, 1545}, {ClearLines, 1477}, {ClearRings, 1546}, {ClearRingsAndRest, 1548}, {ClearStrip, 1723}, {ClearNothing, 1547},
};
inline constexpr TLetterText StampForms[] = {{StampRaised, 1549}, {StampRecessed, 1550}};
std::string TextOfLetter(std::span<const TLetterText> choices, char letter);       // the letter itself when it is none of them
