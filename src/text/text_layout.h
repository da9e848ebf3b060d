// Lays a text line out on a straight line or an arc, and turns it into vectors.
// Control codes in a text: 4 shear, 15 extra slant, 19 wider spacing, 24 larger, 25 smaller,
// 29 wider, 30 raised, 31 lowered (each on and off again); 26 half a character forward, 27 back.
#pragma once
#include "shell/services/text_records.h"

extern bool TextFramesShown;                  // small texts are drawn as frames only; a view option, set by the settings

// Both bring the line's width factor or line width up to date, by its width kind.
float MeasureTextLine(const TTextStoreHeader& header, TTextLineRecord& line);
TTextFrame LayoutTextLine(const TTextStoreHeader& header, TTextLineRecord& line);

void WriteTextLineVectors(const TTextStoreHeader& header, const TTextLineRecord& line, const TTextFrame& frame, TVectorArray& records);
void DrawTextLineVectors(const TTextStoreHeader& header, const TTextLineRecord& line, const TTextFrame& frame);   // in the current pen
void DrawTextFrame(const TTextFrame& frame, int rasterOperation, int colour);     // only when frames are shown
bool TextFrameOutsideView(const TTextFrame& frame);

void DrawTextStore();
void ConvertTextStoreToVectors(bool emptyStore);      // into the layer files; after Esc the store stays as it is
