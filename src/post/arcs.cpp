#include "post/arcs.h"

#include "shell/services/not_built.h"

void WriteArcBlock(TNcBlockWriter&, const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("WriteArcBlock");
}
