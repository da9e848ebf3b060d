#include "post/path_conversions.h"

#include "shell/services/not_built.h"

void RotatePathFile90(std::string_view, std::string_view)
{
    NotBuilt("RotatePathFile90");
}

void SplitIntoRotaryGroups(std::string_view, float)
{
    NotBuilt("SplitIntoRotaryGroups");
}
