#include "post/feed_moves.h"

#include "shell/services/not_built.h"

void WriteNcFeedMove(TNcBlockWriter&, std::string_view, float)
{
    NotBuilt("WriteNcFeedMove");
}
