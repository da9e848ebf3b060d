#include "post/number_words.h"

#include "shell/services/not_built.h"

std::string FormatNcNumber(const TNcBlockWriter&, float)
{
    NotBuilt("FormatNcNumber");
    return {};
}

std::string FormatRoundedInteger(double)
{
    NotBuilt("FormatRoundedInteger");
    return {};
}

std::string FormatZeroPadded(int, int)
{
    NotBuilt("FormatZeroPadded");
    return {};
}

float RoundToNcResolution(const TNcBlockWriter&, float)
{
    NotBuilt("RoundToNcResolution");
    return 0;
}

std::string NcXWord(const TNcBlockWriter&, float)
{
    NotBuilt("NcXWord");
    return {};
}

std::string NcYWord(const TNcBlockWriter&, float)
{
    NotBuilt("NcYWord");
    return {};
}

std::string ToolChangeMWord(const TNcBlockWriter&)
{
    NotBuilt("ToolChangeMWord");
    return {};
}

std::string NcRadiusRegisterWord(int)
{
    NotBuilt("NcRadiusRegisterWord");
    return {};
}

std::string NcPowerWord(float)
{
    NotBuilt("NcPowerWord");
    return {};
}

std::string AnsiText(std::string_view)
{
    NotBuilt("AnsiText");
    return {};
}
