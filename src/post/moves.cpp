#include "post/moves.h"

#include "shell/services/not_built.h"

std::string LinearMoveWords(TNcBlockWriter&, const TVectorRecord&)
{
    NotBuilt("LinearMoveWords");
    return {};
}

std::string RotaryAngleWords(TNcBlockWriter&, const TVectorRecord&)
{
    NotBuilt("RotaryAngleWords");
    return {};
}

void WriteNcMove(TNcBlockWriter&, const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("WriteNcMove");
}

void RetractToClearance(TNcBlockWriter&)
{
    NotBuilt("RetractToClearance");
}

void ApproachAndPlunge(TNcBlockWriter&, float)
{
    NotBuilt("ApproachAndPlunge");
}

void AddCutLength(TNcBlockWriter&, const TVectorRecord&)
{
    NotBuilt("AddCutLength");
}

void CheckToolLife(TNcBlockWriter&)
{
    NotBuilt("CheckToolLife");
}

float ApplyDialect5ZOffset(const TNcBlockWriter&, float)
{
    NotBuilt("ApplyDialect5ZOffset");
    return 0;
}
