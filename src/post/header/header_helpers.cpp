#include "post/header/header_helpers.h"

#include "shell/services/not_built.h"

std::string StartXY(TNcBlockWriter&)
{
    NotBuilt("StartXY");
    return {};
}

std::string FirstMoveXY(TNcBlockWriter&)
{
    NotBuilt("FirstMoveXY");
    return {};
}

std::string QuotedDialectName(const TNcBlockWriter&)
{
    NotBuilt("QuotedDialectName");
    return {};
}

void WriteHeaderToolList(TNcBlockWriter&, std::string_view, std::string_view, TNcLineKind)
{
    NotBuilt("WriteHeaderToolList");
}

void WriteHeaderCylinderLine(TNcBlockWriter&, std::string_view, std::string_view)
{
    NotBuilt("WriteHeaderCylinderLine");
}

void WriteHeaderUserLines(TNcBlockWriter&)
{
    NotBuilt("WriteHeaderUserLines");
}

void WriteSiemensProgramLines(TNcBlockWriter&)
{
    NotBuilt("WriteSiemensProgramLines");
}

void WriteUpperCaseBlock(TNcBlockWriter&, std::string_view)
{
    NotBuilt("WriteUpperCaseBlock");
}
