#include "post/tool_change/tool_change.h"

#include "shell/services/not_built.h"

void WriteToolChangeAndApproach(TNcBlockWriter&, std::string_view)
{
    NotBuilt("WriteToolChangeAndApproach");
}
