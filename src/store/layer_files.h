// The drawing as it lies on disk: vector records in the data folder, one file of them per layer.
// Every function opens and closes its files itself. A file is replaced only when its successor is
// whole: what returns false has changed nothing, the user has been told, and nothing may be deleted.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/drawing_state.h"
#include "services/vector_records.h"
#include "store/plane_geometry.h"

constexpr int PathLayerCount = 16;             // of each of the last two
enum TLayerFamily { DrawingLayers = 0, PathLayers3D = 1, ReliefPathLayers = 2 };

std::string LayerFileName(int layer);         // Layer<n>.TMP
std::string WLayerFileName(int layer);        // WLayer<n>.TMP, 3-D paths
std::string PLayerFileName(int layer);        // PLayer<n>.TMP, relief machining
std::string RelLayFileName(int layer);        // RelLay<n>.TMR
std::string LayerFileOfFamily(TLayerFamily family, int layer);
std::string CurrentLayerFile();
int CurrentLayerColor();

bool AnyLayerFileUsed(TLayerFamily family);
void UpdateLayerCount(int layer);             // after every change of a layer file
void UpdateCurrentLayerCount();
void CountAllLayers();
int32_t TotalLayerRecords();

// Of 13- or 9-byte records. Nothing when the file is missing or can't be read whole.
std::optional<TVectorArray> ReadVectors(std::string_view name);
std::optional<std::vector<TVectorArray>> ReadAllLayers();  // of the drawing, by their numbers; a missing one is empty

enum TCopyFlags {
    CopyAnew = 1,                             // the target is replaced, else appended to
    CopyDrawn = 4,                            // in the colour given
    CopyWithoutPathHeads = 8,
    CopyWithoutLayerMarkers = 16,
};
// Copies between .TMP, .LG1 (13 bytes a record) and .H2R, .PLI (9 bytes) in any mix. Kind 0 is dropped.
bool CopyVectorFile(std::string_view source, std::string_view target, int flags, int color = 0);

void DrawVectors(const TVectorArray& records, int color);

enum TPointChange {
    MovePoints = 1,                           // by (a, b)
    MirrorPointsX = 2,                        // x becomes a - x
    MirrorPointsY = 3,                        // y becomes b - y
    ScalePoints = 4,                          // by (a, b) about the centre
    TurnPoints = 5,                           // by a radians about the centre, counter-clockwise
    SlantPoints = 6,                          // to the right by a for each millimetre above the centre
    MirrorPointsAtLine = 7,                   // through the centre, in the direction a
    SlantPointsUp = 8,                        // upwards by a for each millimetre right of the centre
};
struct TPointTransform { int mode = MovePoints; float a = 0, b = 0, centreX = 0, centreY = 0; };
TPlaneMap MapOf(const TPointTransform& transform);
void TransformPoint(const TPointTransform& transform, TVectorRecord& record);    // x and y, whatever the kind
void TransformRecords(const TPointTransform& transform, TVectorArray& records);  // what has a position, and boxes
bool TransformFilePoints(std::string_view name, const TPointTransform& transform);
void RotateRecords(TVectorArray& records, float centreX, float centreY, float angle);

void DeleteTmrFilesWithRO();                  // the snapshots that relief objects keep
void DeleteFolderFiles(std::string_view folder);
