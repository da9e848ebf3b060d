// Draws the entities that DXF had in its release 12, with their blocks, layers and line types. Others are passed over.
// Units are taken as millimetres, and everything as lying in the plane of x and y.
#pragma once
#include "formats/dxf/dxf_parser.h"
#include "formats/imported.h"

// The shift is added before the numbers become floats: a map that lies kilometres out keeps its millimetres.
TImported DrawDxf(const TDxfDrawing& drawing, TPenPoint shift = {});
