#include "post/header/header.h"

#include "shell/services/not_built.h"

TNcPattern ConversationalSetup(int)
{
    NotBuilt("ConversationalSetup");
    return {};
}
