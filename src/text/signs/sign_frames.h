// What is engraved or cut around the signs of a plate, and how a whole plate of signs gets into the drawing.
#pragma once
#include <span>
#include <string>

#include "store/text_store.h"

enum TSignFrameKind { FrameNone = 0, FrameOutline = 1, FrameCorners = 2, FramePoints = 3, FrameCutLines = 4 };

// Cut lines run across all boxes, one along each row and column of edges.
TVectorArray SignFrames(int kind, std::span<const TExtentsRecord> boxes);

std::string SignFrameKindText(int kind);
int PickSignFrameKind(int kind, TSignFrameKind last);     // as it was when cancelled

// A run changes all texts of the drawing. The user is asked first, but not for what is still as the run before left it, which is known
// until the program ends.
bool MayChangeTexts(const TTextStore& next);              // false: the user said no
void NoteTextsOfSigns(const TTextStore& texts);

// Replaces all texts, the frames of the run before and, where there are frames, what their layer holds: together, and as one
// step to undo. False: the user was asked and said no, or the disk is full.
bool StoreSigns(const TTextStore& texts, const TVectorArray& frames, int frameLayer);
