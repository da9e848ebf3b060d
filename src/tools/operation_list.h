// Machining operations that can run again with other settings: each keeps a copy of its input and its parameters,
// and the header of the path it made leads back to it. They live until the drawing is reset.
#pragma once
#include <string>
#include <string_view>

#include "shell/services/vector_records.h"

enum TCamOperationKind { OperationNone = 0, OperationDepthPasses = 100, OperationContourMilling = 101 };
struct TCamOperation {
    int Kind = OperationNone;
    std::string QueueFile;                     // the copy of the vectors it worked on
    std::string Data;                          // the packed record of its parameters
};
constexpr int NoOperation = -1;

// The position of the new entry. Without room for it there is none, and the path can't be edited that way.
int RecordCamOperation(int kind, std::string_view inputFile, std::string_view data);
TCamOperation ReadCamOperation(int position);  // Kind is OperationNone when it is gone
bool StoreCamOperation(int position, const TCamOperation& operation);      // over an entry whose data is as long

void LinkPathToOperation(TVectorArray& records, size_t pathStart, int position);
bool LinkPathToOperation(std::string_view pathFile, int record, int position);
int FindPathOperation(std::string_view pathFile, int record);

void ShowCamOperation(int position);
void EnsureCamOperationFile();                 // at start-up
void ResetCamOperations();
