// Pieces that the heads of several controllers share. For the words of the block patterns.
#pragma once
#include <string>
#include <string_view>

#include "post/writer.h"

// The two numbers behind "G0 X": the start point of the settings or, where none is set, the first move.
// CurrentPos follows to the first move; at the start point it stands already.
std::string StartXY(TNcBlockWriter& nc);
std::string FirstMoveXY(TNcBlockWriter& nc);             // whatever the settings say

std::string QuotedDialectName(const TNcBlockWriter& nc);

enum TNcLineKind { RawLines, NumberedBlocks };
void WriteHeaderToolList(TNcBlockWriter& nc, std::string_view open, std::string_view close, TNcLineKind kind);
void WriteHeaderCylinderLine(TNcBlockWriter& nc, std::string_view open, std::string_view close);
void WriteHeaderUserLines(TNcBlockWriter& nc);           // asks for them
void WriteSiemensProgramLines(TNcBlockWriter& nc);
void WriteUpperCaseBlock(TNcBlockWriter& nc, std::string_view text);
