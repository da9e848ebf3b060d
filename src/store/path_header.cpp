#include "store/path_header.h"

#include "shell/services/not_built.h"

TVectorArray (*LayerTextVectorsProc)(int layer) = nullptr;

TPathHeader BuildPathHeader(int, const TToolRecord&, float)
{
    NotBuilt("BuildPathHeader");
    return {};
}
size_t StartPathHeader(TVectorArray&, int, const TToolRecord&, float)
{
    NotBuilt("StartPathHeader");
    return {};
}
void FinishPathHeader(TVectorArray&, size_t) { NotBuilt("FinishPathHeader"); }
bool ExtractLayerWithTexts(std::string_view, int)
{
    NotBuilt("ExtractLayerWithTexts");
    return {};
}
bool SelectionHasRecords()
{
    NotBuilt("SelectionHasRecords");
    return {};
}
void ExtractCurrentLayerToSelection() { NotBuilt("ExtractCurrentLayerToSelection"); }
