// The values of the current text line: the side menu shows them, and while one is changed the text on the plate follows.
// A change reaches the whole block in block mode, and is one step to undo.
#pragma once
#include <functional>

#include "text/block_view.h"
#include "text/text_blocks.h"

void ShowLineValues();                        // in the side menu of the sign editor
void ShowLineWidth();                         // only what changes with the text
bool EditLineValue(int command, TBlockView& view);         // 1320 to 1332; false for any other

void ChangeCurrentLine(TBlockView& view, TLineProperty property, const std::function<void(TTextLineRecord&)>& change);
