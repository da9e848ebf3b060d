// What paths were made from: each machining operation keeps a copy of its input, its parameters and its tool as the list had it, and the header of
// the path it made leads back to it. Some can run again with other settings. They go with the drawing, also into its file and out of it.
#pragma once
#include <algorithm>
#include <climits>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/file_changes.h"

enum TCamOperationKind {
    OperationNone = 0, OperationDepthPasses = 100, OperationContourMilling = 101, OperationMadeOnce = 102, OperationCollected = 103,
    OperationLayerMilling = 104,
};
constexpr bool IsCamOperationKind(int kind) { return kind >= OperationDepthPasses && kind <= OperationLayerMilling; }
struct TCamOperation {
    int Kind = OperationNone;
    std::string QueueFile = {};                // the copy of the vectors it worked on: the drawn contours that truly got a path, then those too narrow for it
    std::string Data = {};                     // the packed record of its parameters
};
constexpr int NoOperation = -1, NoToolRow = -1;
bool CanRunAgain(const TCamOperation& operation);

template <class TRecord>
TRecord SettingsOf(const TCamOperation& operation)
{
    TRecord record;
    std::memcpy(static_cast<void*>(&record), operation.Data.data(), std::min(operation.Data.size(), sizeof record));
    return record;
}

#pragma pack(push, 1)
struct TDepthPassOperation {                   // the data of OperationDepthPasses
    float MirrorDepth = 0, LayerDepth = 0;
    int16_t Division = 1;                      // 1 equal passes, 2 the remainder last
    float PlungeAngle = 0;
    char Orientation = 'N';                    // N: each layer whole before the next, else each path
    float MillingDepth = 0;
    int32_t LayerCount = 0;
};
#pragma pack(pop)
static_assert(sizeof(TDepthPassOperation) == 23);

// The position of the new entry. Without room for it there is none: the path is milled and can't be edited this way.
int RecordCamOperation(int kind, const TVectorArray& input, std::string_view data, std::span<const TVectorRecord> made, int toolRow = NoToolRow);
TVectorArray PathMadeBy(const TCamOperation& operation);         // its way as it was then
struct TPathOrigin {
    int toolRow = NoToolRow, layer = 0;       // that held the contours
    TToolRecord tool;                         // as the list had it then
};
TPathOrigin OriginOf(const TCamOperation& operation);            // without a row where nobody has recorded it
TCamOperation ReadCamOperation(int position);  // Kind is OperationNone when it is gone
TCamOperation ReadFirstOperation(int position);            // depth passes lead on to what made their path
void ShowCamOperation(int position);
// An element of the current layer that is cut in passes can't be changed, as part of them would stay as they are. Tells how they go.
void RefuseForPasses(std::span<const TVectorRecord> element);
std::vector<std::string> OperationFiles();
void ResetCamOperations();

struct TStoredOperation {                      // on its way into a drawing's file, or out of one
    int32_t position = NoOperation, kind = OperationNone;
    bool isInLayer = false;                    // the rest of made: the ways of the paths that lead here
    std::string data = {}, input = {}, made = {};          // the last two are records
};
std::vector<TStoredOperation> OperationsBehind(std::span<const TVectorRecord> paths);    // each behind those that it leads to itself
// What adds them to the list, or leaves them alone in it. The links in these records follow, others end, and none of the paths can be made again.
std::vector<TFileContent> BringOperations(std::vector<TStoredOperation> operations, bool alone, std::span<std::string> layers);

void LinkPathToOperation(TVectorArray& records, size_t pathStart, int position);
int FindPathOperation(const TVectorArray& records, size_t pathStart);          // that can change it
constexpr int AnyOperation = INT_MAX;
// Also of a path that got a tool of its own since. Of operations, each leads to one before it: any other link is left of an earlier drawing.
int FindPathSource(const TVectorArray& records, size_t pathStart, int before = AnyOperation);
