// Lines that follow each other by their line spacing are one block: a change of one line reaches all of them, and the
// block keeps together and moves as a whole.
#pragma once
#include "services/text_records.h"
#include "text/block_view.h"

extern bool TextBlockMode;                    // anybody may switch it; off, lines are changed and moved alone

enum TLineProperty {
    PropertyPosition = 0, PropertySide = 1, PropertyCase = 2, PropertyFont = 3, PropertyAlignment = 4, PropertyLayer = 5, PropertyWidthKind = 8,
    PropertyLineSpacing = 9, PropertyWidthFactor = 10, PropertyLineWidth = 11, PropertyLetterSpacing = 12, PropertyRadius = 14, PropertyHeight = 15,
    PropertySlant = 16, PropertyAngle = 17,
};
void CopyTextProperty(TTextLineRecord& to, const TTextLineRecord& from, TLineProperty property);
// What moves the lines below, also when a line is changed alone.
inline bool MovesOtherLines(TLineProperty property) { return property == PropertyLineSpacing || property == PropertyHeight; }
void UpdateTextBlock(int number, const TTextLineRecord& line, TLineProperty property);     // stores the line, which is the current one afterwards

enum TBlockMove { MoveAsChosen = 0, MoveSideways = 1, MoveUpAndDown = 2, MoveByDistance = 3, MoveToPoint = 7 };
bool PositionTextBlock(TBlockView& view, TBlockMove how);  // with the mouse, or by typed numbers; false: given up
bool DragTextBlock(TBlockView& view);         // for as long as the mouse button is held; false: it was only a click
