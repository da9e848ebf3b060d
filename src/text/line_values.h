// The values of a text line: the side menu shows them, and while one is changed the text on the plate follows.
// Every edit is one step to undo.
#pragma once
#include <functional>

#include "text/text_blocks.h"

void ShowLineValues(const TTextLineRecord& line);          // at the entries of their commands, on whatever page is there
void ShowLineWidth(const TTextLineRecord& line);           // only what changes with the text

// The line at hand, and whoever passes its changes on: to its block, or to all marked lines.
struct TEditedLines {
    std::function<TTextLineRecord()> line;
    std::function<void(const TTextLineRecord&, TLineProperty)> change;     // stores it and shows the result
    std::function<void()> readAgain;          // after an undo
};
bool EditLineValue(int command, const TEditedLines& lines);                // 1320 to 1332; false for any other
void ChangeLine(const TEditedLines& lines, TLineProperty property, const std::function<void(TTextLineRecord&)>& change);
