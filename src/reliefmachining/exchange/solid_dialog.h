// The window in which a solid is turned until its best side looks up, while the work area shows it from above.
#pragma once
#include "reliefmachining/exchange/stl_reader.h"

bool StlImportDialog(TSolid& solid);          // turns it about its centre; false: cancelled, and it is as it was
void DrawFacetOutlines(const TVectorArray& corners);      // from above; of very many only some
