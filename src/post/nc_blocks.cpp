#include "post/nc_blocks.h"

#include "shell/services/not_built.h"

void OpenNcOutput(TNcBlockWriter&)
{
    NotBuilt("OpenNcOutput");
}

void CloseNcOutput(TNcBlockWriter&)
{
    NotBuilt("CloseNcOutput");
}

void WriteNcBlock(TNcBlockWriter&, std::string_view)
{
    NotBuilt("WriteNcBlock");
}

void AppendNcText(TNcBlockWriter&, std::string_view)
{
    NotBuilt("AppendNcText");
}

void InsertNcTextFile(TNcBlockWriter&, std::string_view)
{
    NotBuilt("InsertNcTextFile");
}

std::string_view NcLineEnd(const TNcBlockWriter&)
{
    NotBuilt("NcLineEnd");
    return {};
}
