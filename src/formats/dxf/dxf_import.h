// DXF files into the drawing: the layers of the file go to the layers of the drawing, its texts stay texts.
#pragma once
#include "formats/dxf/dxf_entities.h"

TVectorArray JoinDxfContours(const TVectorArray& records);         // of each layer; those with depths stay as they are

void ImportDxf();
