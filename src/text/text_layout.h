// Lays a text line out on a straight line or an arc, and turns it into vectors.
// Control codes in a text: 4 shear, 15 extra slant, 19 wider spacing, 24 larger, 25 smaller,
// 29 wider, 30 raised, 31 lowered (each on and off again); 26 half a character forward, 27 back.
// How much is in the text settings, the store's header.
#pragma once
#include <map>

#include "store/text_store.h"

extern bool TextFramesShown;                  // from the editor's end on: frames are drawn, and small texts as frames alone

// Both bring the line's width factor or line width up to date, as its width kind asks. A text field keeps both.
float MeasureTextLine(const TTextStoreHeader& settings, TTextLineRecord& line);
TTextFrame LayoutTextLine(const TTextStoreHeader& settings, TTextLineRecord& line);

// With the width factor that its letters are drawn at: a text that is too wide for its field gets narrower.
TTextLineRecord LineAsDrawn(const TTextStoreHeader& settings, TTextLineRecord line);

float ReferenceX(const TTextLineRecord& line, float left, float right);        // in a room that the text is to stand in as it is aligned
bool TextHasStrokes(const TTextLineRecord& line);     // more than blanks
bool HasOutlinedLetters(const TTextLineRecord& line); // and none of single lines: its font has no open T
// False, with ErrorCode set, when the font is missing or damaged: nothing is appended then.
bool WriteTextLineVectors(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame, TVectorArray& records);
TVectorArray LettersOrFrame(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame);    // to look at: no text is invisible
void DrawTextLineVectors(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame);   // in the current pen
void DrawTextFrame(const TTextFrame& frame, int rasterOperation, int color);     // only when frames are shown
TVectorArray TextFrameOutline(const TTextFrame& frame);                           // a closed contour
bool TextFrameOutsideView(const TTextFrame& frame);

struct TTextCaret { TTextFrame::TCorner bottom, top; };
// Where the text cursor stands in front of a character, counted from 0, or behind the last one.
TTextCaret CaretInLine(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame, int character);

void DrawTextStore();
void DrawLegibleTexts();                              // for a small picture of the drawing
using TLettersOfLayers = std::map<int, TVectorArray>;
bool StoreLetters(const TLettersOfLayers& letters, const TTextStore& texts);      // and the texts that are left: all or nothing
bool ConvertTextStoreToVectors(int layer);            // -1: all. Into the layer files; what can't be converted stays in the store
