#include "paths/contour_paths.h"

#include "shell/services/not_built.h"

TVectorArray GenerateContourPaths(const TVectorArray&, const TContourMillingParams&, const TToolRecord&)
{
    NotBuilt("GenerateContourPaths");
    return {};
}
