// Surfaces of DXF 3DFACE entities.
#pragma once
#include "reliefmachining/exchange/stl_reader.h"

TSolid ReadDxf3DFaces(std::string_view text);             // as triangles, from anywhere in it; a corner that is no number drops its face
bool ImportDxf3DFaceAsRelief(std::string_view file = {}); // asks without a name; false: the relief is as it was, and the user knows why
