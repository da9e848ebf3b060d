// The polylines and polygons of Windows metafiles, at 600 units an inch. Everything else in them is passed over.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadWmf(std::string_view bytes);

void ImportWmf();
