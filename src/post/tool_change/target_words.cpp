#include "post/tool_change/target_words.h"

#include "shell/services/not_built.h"

std::string TargetXYWords(TNcBlockWriter&)
{
    NotBuilt("TargetXYWords");
    return {};
}

std::string TargetXYZWords(TNcBlockWriter&)
{
    NotBuilt("TargetXYZWords");
    return {};
}

std::string TargetWordsAtSafeHeight(TNcBlockWriter&)
{
    NotBuilt("TargetWordsAtSafeHeight");
    return {};
}
