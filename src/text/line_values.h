// The values of a text line: the side menu shows them, and while one is changed the text on the plate follows.
// Every edit is one step to undo.
#pragma once
#include <functional>

#include "text/text_blocks.h"

void ShowLineValues(const TTextLineRecord& line);          // at the entries of their commands, on whatever page is there
void ShowLineWidth(const TTextLineRecord& line);           // only what changes with the text

int SideMenuEntryOf(int command);                          // -1: not on this page

// A spin box at the side menu's entry of a command. Apply gets every new value; false: cancelled.
struct TSideMenuSpin {
    int command;
    float value, min, max;
    std::function<float(float value)> step;
    std::function<void(float value)> apply;
    std::string_view unit = {};
    bool redrawsView = false;                 // apply does
};
bool RunSideMenuSpin(const TSideMenuSpin& edit);

// The line at hand, and whoever passes its changes on: to its block, or to all marked lines.
struct TEditedLines {
    std::function<TTextLineRecord()> line;
    std::function<void(const TTextLineRecord&, TLineProperty)> change;     // stores it and shows the result
    std::function<void()> readAgain;          // after an undo
    // Lines that aren't in the text store have their own way back, and show by a redraw of the view.
    std::function<void()> remember = {}, takeBack = {};
    bool knowsFields = false;                 // else a text field is one no more once its width or factor is set
};
bool EditLineValue(int command, const TEditedLines& lines);                // 1320 to 1332; false for any other
// Also when the line stays as it is: the others get its value. False from change: cancelled.
void ChangeLine(const TEditedLines& lines, TLineProperty property, const std::function<bool(TTextLineRecord&)>& change);
