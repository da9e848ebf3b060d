#include "store/contour_preparation.h"

#include "shell/services/not_built.h"


TVectorArray PrepareContours(const TVectorArray&, const TContourPreparation&)
{
    NotBuilt("PrepareContours");
    return {};
}
bool PrepareContourFile(std::string_view, std::string_view, int, const TContourPreparation&)
{
    NotBuilt("PrepareContourFile");
    return {};
}
bool JoinContoursToClosed(std::string_view, std::string_view, float)
{
    NotBuilt("JoinContoursToClosed");
    return {};
}
