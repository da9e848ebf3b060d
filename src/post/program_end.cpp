#include "post/program_end.h"

#include "shell/services/not_built.h"

void WriteProgramEnd(TNcBlockWriter&)
{
    NotBuilt("WriteProgramEnd");
}
