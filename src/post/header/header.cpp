#include "post/header/header.h"

#include "shell/services/not_built.h"

void WriteProgramHeader(TNcBlockWriter&)
{
    NotBuilt("WriteProgramHeader");
}
