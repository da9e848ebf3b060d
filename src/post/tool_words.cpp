#include "post/tool_words.h"

#include "shell/services/not_built.h"

std::string NcToolCallWord(TNcBlockWriter&)
{
    NotBuilt("NcToolCallWord");
    return {};
}

std::string NcNextToolWord(TNcBlockWriter&)
{
    NotBuilt("NcNextToolWord");
    return {};
}

std::string NcSpindleWord(TNcBlockWriter&)
{
    NotBuilt("NcSpindleWord");
    return {};
}

std::string NcFeedWord(const TNcBlockWriter&)
{
    NotBuilt("NcFeedWord");
    return {};
}
