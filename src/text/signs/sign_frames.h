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

// Replaces all texts and, where there are frames, what their layer holds: together, and as one step to undo.
bool StoreSigns(const TTextStore& texts, const TVectorArray& frames, int frameLayer);
