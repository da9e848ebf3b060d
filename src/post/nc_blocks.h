// Everything in an NC program passes through here: blocks with number and line end, and raw text.
// A failed write leaves WriteFailed set and, with it, the old program as it was.
#pragma once
#include <string>
#include <string_view>

#include "post/writer.h"

void OpenNcOutput(TNcBlockWriter& nc);         // beside the final name
void CloseNcOutput(TNcBlockWriter& nc);        // renames a whole program over the old one, drops half a one

void WriteNcBlock(TNcBlockWriter& nc, std::string_view text);          // drops one leading blank; nothing for an empty text
void AppendNcText(TNcBlockWriter& nc, std::string_view text);          // as it stands
void InsertNcTextFile(TNcBlockWriter& nc, std::string_view name);      // the user's own lines, one block each
std::string_view NcLineEnd(const TNcBlockWriter& nc);
