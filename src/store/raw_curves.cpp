#include "store/raw_curves.h"

#include "shell/services/not_built.h"


TVectorArray ResolveRawRecords(const TVectorArray&, float, int)
{
    NotBuilt("ResolveRawRecords");
    return {};
}
bool ResolveCurveRecords(std::string_view, std::string_view, int, int)
{
    NotBuilt("ResolveCurveRecords");
    return {};
}
bool ConvertRawRecords(std::string_view, std::string_view, int, float, int)
{
    NotBuilt("ConvertRawRecords");
    return {};
}
bool DistributeFileToLayers(std::string_view)
{
    NotBuilt("DistributeFileToLayers");
    return {};
}
TVectorArray SmoothPolyline(const TVectorArray&, int)
{
    NotBuilt("SmoothPolyline");
    return {};
}
TVectorRecord PhantomEndPoint(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, bool)
{
    NotBuilt("PhantomEndPoint");
    return {};
}
bool FileContourClosed(std::string_view, bool)
{
    NotBuilt("FileContourClosed");
    return {};
}
bool AllTurnsSameDirection(std::string_view)
{
    NotBuilt("AllTurnsSameDirection");
    return {};
}
