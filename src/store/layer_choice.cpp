#include "store/layer_choice.h"

#include "shell/services/not_built.h"


bool RunLayerChoice(int, TLayerFlags&)
{
    NotBuilt("RunLayerChoice");
    return {};
}
void ChooseLayers(bool) { NotBuilt("ChooseLayers"); }
void SelectLayerInBar() { NotBuilt("SelectLayerInBar"); }
void DeleteChosenLayers() { NotBuilt("DeleteChosenLayers"); }
void ResetWorkFiles(int) { NotBuilt("ResetWorkFiles"); }
void ClearWLayerFiles() { NotBuilt("ClearWLayerFiles"); }
void CreateMissingLayerFiles() { NotBuilt("CreateMissingLayerFiles"); }
int32_t SumLayerRecords(int)
{
    NotBuilt("SumLayerRecords");
    return {};
}
TDrawingContent CheckDrawingContent()
{
    NotBuilt("CheckDrawingContent");
    return {};
}
void FillContoursByScanLines(const TVectorArray&, int, float) { NotBuilt("FillContoursByScanLines"); }
