#include "post/output_files.h"

#include "shell/services/not_built.h"

std::string NcFileExtension(int)
{
    NotBuilt("NcFileExtension");
    return {};
}

std::string AskNcOutputFileName(int)
{
    NotBuilt("AskNcOutputFileName");
    return {};
}

std::array<std::string, 4> EditHeaderUserLines(std::string_view)
{
    NotBuilt("EditHeaderUserLines");
    return {};
}
