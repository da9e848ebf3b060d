// Files of records of one size: the plain operations below logged_files.h and quiet_files.h, which differ in
// how they report. Positions and counts are in records.
#pragma once
#include "platform/files.h"

struct TRecordFile {
    std::string name;
    int recordSize = 1;
    TDiskFile disk;
};
enum { ModeRead = 0, ModeWrite = 1, ModeReadWrite = 2 };

TFileStatus OpenRecordFile(TRecordFile& file, int recordSize, int mode);      // what is there
TFileStatus CreateRecordFile(TRecordFile& file, int recordSize);              // or empties it
TFileStatus ReadRecordBlock(TRecordFile& file, void* records, int& count);    // count becomes what was read
TFileStatus WriteRecordBlock(TRecordFile& file, const void* records, int count);
