#include "post/dialect_chooser.h"

#include "shell/services/not_built.h"

int RunDialectChooser()
{
    NotBuilt("RunDialectChooser");
    return 0;
}
