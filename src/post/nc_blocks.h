// Everything in an NC program passes through here: blocks with number and line end, and raw text. What
// fails is remembered in the writer's Output, which then leaves the old program as it was.
#pragma once
#include <string>
#include <string_view>

#include "post/writer.h"

void StartNcOutput(TNcBlockWriter& nc);

void WriteNcBlock(TNcBlockWriter& nc, std::string_view text);          // drops one leading blank; nothing for an empty text
void AppendNcText(TNcBlockWriter& nc, std::string_view text);          // as it stands
void InsertNcTextFile(TNcBlockWriter& nc, std::string_view name);      // the user's own lines, a block each; may be missing
std::string_view NcLineEnd(const TNcBlockWriter& nc);

// Names come from drawings, libraries and the disk, and must never be read as code. Both give Windows-1252.
std::string NameInProgram(std::string_view name, std::string_view ends);       // blanks for control codes and for these signs
std::string PlainFileName(std::string_view name);        // fit for any place in any program
