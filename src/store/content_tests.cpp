#include "store/content_tests.h"

#include "shell/services/not_built.h"

bool ProtectPathsOption = false;
bool ProtectLinesOption = false;

bool FileHasPathRecords(std::string_view)
{
    NotBuilt("FileHasPathRecords");
    return {};
}
bool FileHasLines(std::string_view)
{
    NotBuilt("FileHasLines");
    return {};
}
int FileContentFlags(std::string_view, int)
{
    NotBuilt("FileContentFlags");
    return {};
}
int ScanFileContent(std::string_view)
{
    NotBuilt("ScanFileContent");
    return {};
}
bool FileHasKind131(std::string_view)
{
    NotBuilt("FileHasKind131");
    return {};
}
bool FileHasObjectMarkers(std::string_view)
{
    NotBuilt("FileHasObjectMarkers");
    return {};
}
bool FileHoldsOnlyPoints(std::string_view)
{
    NotBuilt("FileHoldsOnlyPoints");
    return {};
}
bool ArrayContoursClosed(const TVectorArray&)
{
    NotBuilt("ArrayContoursClosed");
    return {};
}
bool AllContoursClosed(std::string_view)
{
    NotBuilt("AllContoursClosed");
    return {};
}
float LowestLineDepth(std::string_view, float)
{
    NotBuilt("LowestLineDepth");
    return {};
}
TPathCount CountPathsAndMaxDepth(std::string_view)
{
    NotBuilt("CountPathsAndMaxDepth");
    return {};
}
int CountMarkedPaths(std::string_view)
{
    NotBuilt("CountMarkedPaths");
    return {};
}
bool FileHasPenUpPoints(std::string_view)
{
    NotBuilt("FileHasPenUpPoints");
    return {};
}
bool PenUpPointsToStarts(std::string_view)
{
    NotBuilt("PenUpPointsToStarts");
    return {};
}
bool ClearContourStartMarkers(std::string_view, int)
{
    NotBuilt("ClearContourStartMarkers");
    return {};
}
bool StripPathRecords(std::string_view)
{
    NotBuilt("StripPathRecords");
    return {};
}
bool ConvertLineRecords(std::string_view)
{
    NotBuilt("ConvertLineRecords");
    return {};
}
bool ConfirmVectorFileEdit(std::string_view, int, int)
{
    NotBuilt("ConfirmVectorFileEdit");
    return {};
}
int ConfirmLineEdit(std::string_view)
{
    NotBuilt("ConfirmLineEdit");
    return {};
}
int ConfirmPathLayerEdit(std::string_view)
{
    NotBuilt("ConfirmPathLayerEdit");
    return {};
}
bool PrepareCurrentLayerEdit(int)
{
    NotBuilt("PrepareCurrentLayerEdit");
    return {};
}
std::string EditSourceFileName()
{
    NotBuilt("EditSourceFileName");
    return {};
}
