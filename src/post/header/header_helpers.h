// Pieces that the heads of several controllers share, mostly for the words of the block patterns.
#pragma once
#include <string>
#include <string_view>

#include "post/writer.h"

// The two numbers behind "G0 X": the start point of the settings or, where none is set, the first move.
// CurrentPos follows to the first move; at the start point it stands already.
std::string StartXY(TNcBlockWriter& nc);
std::string FirstMoveXY(TNcBlockWriter& nc);             // whatever the settings say

// How a controller takes comments.
enum TNcLineKind { RawLines, NumberedBlocks, UpperCaseBlocks };
struct TCommentStyle {
    std::string_view open = "(", close = ")";
    TNcLineKind kind = RawLines;
    bool written = true;
};
void WriteComment(TNcBlockWriter& nc, const TCommentStyle& style, std::string_view text);

std::string QuotedDialectName(const TNcBlockWriter& nc);
std::string CylinderText(const TNcBlockWriter& nc);      // "Zylinderdurchmesser:40.000"
void WriteToolList(TNcBlockWriter& nc, const TCommentStyle& style);      // a line for each path
void WriteHeaderUserLines(TNcBlockWriter& nc);           // asks for them
void WriteSiemensProgramLines(TNcBlockWriter& nc);
