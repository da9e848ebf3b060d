#include "store/selection.h"

#include "shell/services/not_built.h"


void ClearSelection() { NotBuilt("ClearSelection"); }
bool ReturnSelectionToFile(std::string_view)
{
    NotBuilt("ReturnSelectionToFile");
    return {};
}
bool ReturnSelectionToLayer()
{
    NotBuilt("ReturnSelectionToLayer");
    return {};
}
void SelectWholeCurrentLayer() { NotBuilt("SelectWholeCurrentLayer"); }
void DeselectPickedElements() { NotBuilt("DeselectPickedElements"); }
bool ParkSelection()
{
    NotBuilt("ParkSelection");
    return {};
}
void RestoreParkedSelection() { NotBuilt("RestoreParkedSelection"); }
void RecoverSelection() { NotBuilt("RecoverSelection"); }
void ClearVectorClipboard() { NotBuilt("ClearVectorClipboard"); }
void CutSelection() { NotBuilt("CutSelection"); }
void CopySelection() { NotBuilt("CopySelection"); }
void PasteVectorClipboard() { NotBuilt("PasteVectorClipboard"); }
bool RequireSelection()
{
    NotBuilt("RequireSelection");
    return {};
}
bool RequireSelectionConfirmed()
{
    NotBuilt("RequireSelectionConfirmed");
    return {};
}
void SelectionStatisticsBox() { NotBuilt("SelectionStatisticsBox"); }
void PickVectors(std::string_view, int) { NotBuilt("PickVectors"); }
void SelectVectorsCommand(std::string_view, int) { NotBuilt("SelectVectorsCommand"); }
void PickNearestElementAnyLayer(int) { NotBuilt("PickNearestElementAnyLayer"); }
bool TakeElementFromFile(std::string_view, TVectorRecord2D, int)
{
    NotBuilt("TakeElementFromFile");
    return {};
}
bool TakeElementsInBox(std::string_view, const TExtentsRecord&, int)
{
    NotBuilt("TakeElementsInBox");
    return {};
}
int TakeElementNearestEnd(std::string_view, std::string_view, TVectorRecord2D, float, int)
{
    NotBuilt("TakeElementNearestEnd");
    return {};
}
std::optional<TPathHeader> TakePathFromFile(std::string_view, std::string_view, TVectorRecord2D, int)
{
    NotBuilt("TakePathFromFile");
    return {};
}
TFoundRecord FindNearestRecordInFile(std::string_view, TVectorRecord2D, int)
{
    NotBuilt("FindNearestRecordInFile");
    return {};
}
TFoundRecord NearestRecordAnyLayer(TVectorRecord2D, int)
{
    NotBuilt("NearestRecordAnyLayer");
    return {};
}
TFoundRecord NearestSegmentInFile(std::string_view, TVectorRecord2D)
{
    NotBuilt("NearestSegmentInFile");
    return {};
}
bool ConvertPenUpMarkers(std::string_view, int)
{
    NotBuilt("ConvertPenUpMarkers");
    return {};
}
