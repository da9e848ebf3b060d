// Tool paths. Each begins with a header of twelve records, which carry its box, its length and its tool,
// and ends with a record of its own. A path is built in memory and appended to its layer whole.
#pragma once
#include <string_view>

#include "services/tool_record.h"
#include "services/vector_records.h"

#pragma pack(push, 1)
struct TPathHeader { TVectorRecord records[12]; };
#pragma pack(pop)
constexpr int RecordsBeforeTool = 4;          // of kind 150; the tool's eight records end the header

enum TPathFamily { FamilyStamps = 10, FamilyContours = 50, FamilyLines = 60, FamilyHoles = 70 };

// The operation says what made the path (TToolRecord::PathKind), mostly one of a family.
TPathHeader BuildPathHeader(int pathIndex, const TToolRecord& tool, float operation);

// Start, append the geometry, finish: the box and the count are then filled in and the end record is added.
size_t StartPathHeader(TVectorArray& records, int pathIndex, const TToolRecord& tool, float operation);
void FinishPathHeader(TVectorArray& records, size_t start);
void UpdatePathBoxes(TVectorArray& records);  // and the counts of all paths, after their points have changed

TVectorArray LayerWithTexts(int layer);       // turned into vectors
// The same in a new file.
bool ExtractLayerWithTexts(std::string_view target, int layer);
bool SelectionHasRecords();
void ExtractCurrentLayerToSelection();        // unless a selection exists; ErrorCode 1 when there is nothing
