#include "post/header/header.h"

#include "shell/services/not_built.h"

TNcPattern Setup64To127(int)
{
    NotBuilt("Setup64To127");
    return {};
}
