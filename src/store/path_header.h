// Tool paths. Each begins with a header of records that carry its box, its length and its tool,
// and ends with a record of its own. A path is built in memory and appended to its layer whole.
#pragma once
#include <span>
#include <string_view>

#include "services/tool_record.h"
#include "services/vector_records.h"

constexpr int RecordsBeforeTool = 4, RecordsOfTool = 8, PathHeaderLength = RecordsBeforeTool + RecordsOfTool;
#pragma pack(push, 1)
struct TPathHeader { TVectorRecord records[PathHeaderLength]; };
#pragma pack(pop)
bool BeginsPath(std::span<const TVectorRecord> records);       // with its header

// What is collected for output tells which layer it is from, in the z of a path's KindPathHead, of a layer's KindLayer, and of an empty
// record before lines that go out without a tool, as a mark would choose one. 0: none is told.
constexpr float ZOfLayer(int layer) { return float(layer + 1); }
constexpr float LayerOfZ(float z) { return z - 1; }
inline float LayerOfPath(std::span<const TVectorRecord> path) { return LayerOfZ(path[2].z); }

enum TPathFamily { FamilyStamps = 10, FamilyContours = 50, FamilyLines = 60, FamilyHoles = 70 };

// The operation says what made the path (TToolRecord::PathKind), mostly one of a family.
TPathHeader BuildPathHeader(int pathIndex, const TToolRecord& tool, float operation);

// Start, append the geometry, finish: the box and the count are then filled in and the end record is added.
size_t StartPathHeader(TVectorArray& records, int pathIndex, const TToolRecord& tool, float operation);
void FinishPathHeader(TVectorArray& records, size_t start);
void UpdatePathBoxes(TVectorArray& records);  // and the counts of all paths, after their points have changed
void UnlinkPaths(TVectorArray& records);      // from what they were made of, before they leave the drawing

TVectorArray LayerWithTexts(int layer);       // turned into vectors
// The same in a new file.
bool ExtractLayerWithTexts(std::string_view target, int layer);
bool SelectionHasRecords();
void ExtractCurrentLayerToSelection();        // unless a selection exists; ErrorCode 1 when there is nothing
