// Lines that follow each other by their line spacing are one block: it is changed, shown and moved as a whole.
// And all texts of the drawing are fitted to the plate.
#pragma once
#include <string_view>

#include "shell/services/text_records.h"

extern bool TextBlockMode;                    // changes reach the whole block of the current line; anybody may switch it

enum TLineProperty {
    PropertyPosition = 0, PropertySide = 1, PropertyCase = 2, PropertyFont = 3, PropertyAlignment = 4, PropertyLayer = 5, PropertyWidthKind = 8,
    PropertyLineSpacing = 9, PropertyWidthFactor = 10, PropertyLineWidth = 11, PropertyLetterSpacing = 12, PropertyRadius = 14, PropertyHeight = 15,
    PropertySlant = 16, PropertyAngle = 17,
};
void UpdateTextBlock(int number, const TTextLineRecord& line, int property);     // stores the line and stacks its block anew
void PositionTextBlock(int mode);             // of the current line: 0 asks how, 1 in x, 2 in y, 3 by a distance, 7 to a point
bool FitTextsToPlate(int y, int alignment);

// What shows over the drawing while a line is edited.
void DrawCurrentBlockFrame(int number);
void EraseBlockFrame();
void DrawTextCaret(std::string_view before);
void DrawReferenceMarker(float x, float y);
void DrawCurrentTextLine(int colour);
void DrawTextLineRange(int first, int last, int colour);
void RedrawTextLineRange(int first, int last);
