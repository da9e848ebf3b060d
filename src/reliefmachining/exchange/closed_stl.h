// Rectangles of a relief as triangles, counter-clockwise from above. Where the corner of a small one lies on the edge of a
// large one, two plain triangles each would leave a crack.
#pragma once
#include <span>

#include "reliefmachining/exchange/grid_subdivision.h"

enum TFacetSeams {
    SeamsOpen,
    SeamsConnected,                           // the large one gets that corner too
    SeamsClosed,                              // the corner is moved onto the edge
};

using TTakeFacet = std::function<void(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)>;
void EmitFacets(const TReliefGrid& grid, std::span<const TGridRectangle> rectangles, TFacetSeams seams, const TTakeFacet& take);
