#include "edit/path_collection.h"

#include "shell/services/not_built.h"

void WriteLayersToVectorFile(std::string_view, int) { NotBuilt("WriteLayersToVectorFile"); }
void CopyLayerInto(TLayerFamily) { NotBuilt("CopyLayerInto"); }
