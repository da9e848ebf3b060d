// Which tools engrave letters and lines.
#pragma once
#include <cstdint>

#include "services/tool_record.h"
#include "services/vector_records.h"

bool FitsIntoLetters(TToolRecord tool, const TVectorArray& letters, double room = 1.25);    // in cutters: it leaves little in their corners
bool MayBePartsOfBoard(const TVectorArray& letters, const TToolRecord& tool, double wide = 3);         // in no outline, and an engraver would take hours
bool WritesClearly(TToolRecord tool, const TVectorArray& letters);           // and isn't there for parts, while the user has an engraver
bool FollowsClearly(const TToolRecord& tool, const TVectorArray& lines);     // texts, or any others
int16_t ToolToEngrave(int16_t proposed, bool fits, float part, bool clears = false);        // how deep this is cut out; 0: there is none
int16_t CutterToEngrave(int16_t proposed, const TVectorArray& letters);     // or where that doesn't fit, the user's widest that does, or his thinnest
// A ball cutter or a thin end mill that the user has, in place of a pointed tool that he hasn't.
int16_t OwnToolToWrite(int16_t pointed, const TVectorArray& lines, float part);
