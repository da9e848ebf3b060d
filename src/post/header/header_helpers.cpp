#include "post/header/header_helpers.h"

#include "shell/services/not_built.h"

std::string StartXY(TNcBlockWriter&) { NotBuilt("StartXY"); return {}; }
std::string FirstMoveXY(TNcBlockWriter&) { NotBuilt("FirstMoveXY"); return {}; }
void WriteComment(TNcBlockWriter&, const TCommentStyle&, std::string_view) { NotBuilt("WriteComment"); }
std::string QuotedDialectName(const TNcBlockWriter&) { NotBuilt("QuotedDialectName"); return {}; }
std::string CylinderText(const TNcBlockWriter&) { NotBuilt("CylinderText"); return {}; }
void WriteToolList(TNcBlockWriter&, const TCommentStyle&) { NotBuilt("WriteToolList"); }
void WriteHeaderUserLines(TNcBlockWriter&) { NotBuilt("WriteHeaderUserLines"); }
void WriteSiemensProgramLines(TNcBlockWriter&) { NotBuilt("WriteSiemensProgramLines"); }
