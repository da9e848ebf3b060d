#include "store/layer_files.h"

#include "shell/services/not_built.h"


std::string LayerFileName(int)
{
    NotBuilt("LayerFileName");
    return {};
}
std::string WLayerFileName(int)
{
    NotBuilt("WLayerFileName");
    return {};
}
std::string PLayerFileName(int)
{
    NotBuilt("PLayerFileName");
    return {};
}
std::string RelLayFileName(int)
{
    NotBuilt("RelLayFileName");
    return {};
}
std::string LayerFileOfFamily(TLayerFamily, int)
{
    NotBuilt("LayerFileOfFamily");
    return {};
}
std::string CurrentLayerFile()
{
    NotBuilt("CurrentLayerFile");
    return {};
}
int CurrentLayerColor()
{
    NotBuilt("CurrentLayerColor");
    return {};
}
bool AnyLayerFileUsed(TLayerFamily)
{
    NotBuilt("AnyLayerFileUsed");
    return {};
}
void UpdateLayerCount(int) { NotBuilt("UpdateLayerCount"); }
void UpdateCurrentLayerCount() { NotBuilt("UpdateCurrentLayerCount"); }
void CountAllLayers() { NotBuilt("CountAllLayers"); }
int32_t TotalLayerRecords()
{
    NotBuilt("TotalLayerRecords");
    return {};
}
bool CopyVectorFile(std::string_view, std::string_view, int, int)
{
    NotBuilt("CopyVectorFile");
    return {};
}
TExtents3D ReadVectorFileExtents(std::string_view)
{
    NotBuilt("ReadVectorFileExtents");
    return {};
}
void TransformPoint(const TPointTransform&, TVectorRecord&) { NotBuilt("TransformPoint"); }
void TransformRecords(const TPointTransform&, TVectorArray&) { NotBuilt("TransformRecords"); }
bool TransformFilePoints(std::string_view, const TPointTransform&)
{
    NotBuilt("TransformFilePoints");
    return {};
}
void RotateRecords(TVectorArray&, float, float, float) { NotBuilt("RotateRecords"); }
bool RotateFilePoints(std::string_view, float, float, float)
{
    NotBuilt("RotateFilePoints");
    return {};
}
void DeleteTmrFilesWithRO() { NotBuilt("DeleteTmrFilesWithRO"); }
void DeleteFolderFiles(std::string_view) { NotBuilt("DeleteFolderFiles"); }
