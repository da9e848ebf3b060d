#include "store/file_copy.h"

#include "shell/services/not_built.h"


TExtents3D ReadExtents3D(std::string_view, bool)
{
    NotBuilt("ReadExtents3D");
    return {};
}
TExtentsRecord ReadExtentsRecord(std::string_view, bool)
{
    NotBuilt("ReadExtentsRecord");
    return {};
}
TExtentsRecord ScanExtentsXY(std::string_view)
{
    NotBuilt("ScanExtentsXY");
    return {};
}
TExtents3D VectorArrayExtents3D(const TVectorArray&)
{
    NotBuilt("VectorArrayExtents3D");
    return {};
}
TExtentsRecord VectorArrayExtents(const TVectorArray&)
{
    NotBuilt("VectorArrayExtents");
    return {};
}
TExtentsRecord UnionExtents(const TExtentsRecord&, const TExtentsRecord&)
{
    NotBuilt("UnionExtents");
    return {};
}
TExtents3D UnionExtents3D(const TExtents3D&, const TExtents3D&)
{
    NotBuilt("UnionExtents3D");
    return {};
}
TExtentsRecord FlatExtents(const TExtents3D&)
{
    NotBuilt("FlatExtents");
    return {};
}
bool CopyFile(std::string_view, std::string_view, bool)
{
    NotBuilt("CopyFile");
    return {};
}
void OfferZeroTopOfFile(std::string_view, int) { NotBuilt("OfferZeroTopOfFile"); }
void AskShiftPathFileDepth(std::string_view, int, float) { NotBuilt("AskShiftPathFileDepth"); }
bool ShiftPathFileDepth(std::string_view, float, float)
{
    NotBuilt("ShiftPathFileDepth");
    return {};
}
int CountVectorFileDamage(std::string_view)
{
    NotBuilt("CountVectorFileDamage");
    return {};
}
int RepairVectorFile(std::string_view)
{
    NotBuilt("RepairVectorFile");
    return {};
}
int RepairLayerFiles()
{
    NotBuilt("RepairLayerFiles");
    return {};
}
