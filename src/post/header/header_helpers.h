// Pieces that the heads of several controllers share, mostly for the words of the block patterns.
#pragma once
#include <string>
#include <string_view>

#include "post/writer.h"

bool HasStartPoint(const TNcBlockWriter& nc);
TVectorRecord StartPoint(const TNcBlockWriter& nc);      // of the settings or, where none is set, the first move
void StandAt(TNcBlockWriter& nc, const TVectorRecord& point);    // a rotary axis has still to turn there

// The two numbers behind "G0 X", the second with its letter; CurrentPos follows. On the way to the first move they write a lift.
std::string StartXY(TNcBlockWriter& nc);
std::string FirstMoveXY(TNcBlockWriter& nc);             // whatever the settings say
std::string StartXYForMaho(TNcBlockWriter& nc);          // minus X, and Z
std::string StartXYDownwards(TNcBlockWriter& nc);        // minus Y
std::string StartXYForLathe(TNcBlockWriter& nc);         // the first move at Y 0

float LiftToSafeHeight(TNcBlockWriter& nc);              // returns it; CurrentPos follows
float BlankTop(const TNcBlockWriter& nc);
std::string CornerWords(const TNcBlockWriter& nc, float x, float y, float z);    // "0 Y0 Z-2"
std::string RolledRadius(TNcBlockWriter& nc);            // the controller rolls the drawing up from here on; 0 without a rotary axis
std::string WorkOffsetWord(const TNcBlockWriter& nc);    // "G54" to "G59"
void TurnRotaryToZero(TNcBlockWriter& nc);               // dialects 105, 114

// How a controller takes comments.
enum TNcLineKind { RawLines, NumberedBlocks, UpperCaseBlocks };
struct TCommentStyle {
    std::string_view open = "(", close = ")";
    TNcLineKind kind = RawLines;
    bool written = true;
};
void WriteComment(TNcBlockWriter& nc, const TCommentStyle& style, std::string_view text);

std::string ProgramLine(const TNcBlockWriter& nc);       // "O1234"; any other name as a comment
std::string QuotedDialectName(const TNcBlockWriter& nc);
std::string CylinderText(const TNcBlockWriter& nc);      // "Zylinderdurchmesser:40.000"
void WriteToolList(TNcBlockWriter& nc, const TCommentStyle& style);      // a line for each path
void WriteHeaderUserLines(TNcBlockWriter& nc);           // asks for them
void WriteSiemensProgramLines(TNcBlockWriter& nc);
