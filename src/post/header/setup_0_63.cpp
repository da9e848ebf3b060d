#include "post/header/header.h"

#include "shell/services/not_built.h"

TNcPattern Setup0To63(int)
{
    NotBuilt("Setup0To63");
    return {};
}
