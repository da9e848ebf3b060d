#include "store/clipping.h"

#include "shell/services/not_built.h"


TVectorArray ClipVectors(const TVectorArray&, const TExtentsRecord&, float, float)
{
    NotBuilt("ClipVectors");
    return {};
}
bool ClipVectorFileToRect(std::string_view, std::string_view, bool, const TExtentsRecord&, float, float)
{
    NotBuilt("ClipVectorFileToRect");
    return {};
}
void DropEmptyPaths(TVectorArray&) { NotBuilt("DropEmptyPaths"); }
int TextFileLineEnds(std::string_view)
{
    NotBuilt("TextFileLineEnds");
    return {};
}
