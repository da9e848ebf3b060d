#include "post/path_body.h"

#include "shell/services/not_built.h"

void WritePathBody(TNcBlockWriter&)
{
    NotBuilt("WritePathBody");
}
