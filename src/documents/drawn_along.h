// What is drawn in parts that were cut out and stand elsewhere by now, or have copies.
#pragma once
#include "documents/known_paths.h"
#include "services/text_records.h"
#include "tools/made_paths.h"

// "Select all" takes the current layer alone: the holes and texts of others stay behind. The user is asked whether they go along. False: nothing does.
bool TakeDrawnAlong();
void NoteDrawn(const TMadePaths& made);       // in parts that are where they were cut out: what lies there later, too, was left behind
void NoteDrawn();                             // before anything is moved
void TakeTextAlong(TTextLineRecord& line, TPathMap way, const TExtentsRecord& letters);         // in a part that was mirrored it stays legible
