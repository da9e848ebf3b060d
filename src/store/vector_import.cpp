#include "store/vector_import.h"

#include "shell/services/not_built.h"

bool ImportVectorFileToLayers(std::string_view, bool) { NotBuilt("ImportVectorFileToLayers"); return false; }
bool IsPathFile(std::string_view) { NotBuilt("IsPathFile"); return false; }
bool BeginsWithToolPath(const TVectorArray&) { NotBuilt("BeginsWithToolPath"); return false; }
void EnsureLayerCount(int) { NotBuilt("EnsureLayerCount"); }
