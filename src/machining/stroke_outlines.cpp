#include "machining/stroke_outlines.h"

#include "shell/services/not_built.h"

TVectorArray StrokeOutline(const TVectorArray&, float)
{
    NotBuilt("StrokeOutline");
    return {};
}
