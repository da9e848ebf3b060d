// Vector files: read and written whole, or a block at a time. What fails is in ErrorCode and in the session log.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"
#include "services/whole_files.h"

TVectorArray ReadVectorFile(std::string_view name);       // empty when it can't be read whole
bool WriteVectorFile(std::string_view name, std::span<const TVectorRecord> records);    // the old file stays when it fails
bool AppendVectorFile(std::string_view name, std::span<const TVectorRecord> records);   // all of them or none
int VectorRecordCount(std::string_view name);             // 0 for a missing file

// Long files go through memory in blocks:
//     auto in = OpenVectorFile(name);
//     for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) ...
struct TVectorReader {
    TRecordFile file;
    TVectorArray block;
};
TVectorReader OpenVectorFile(std::string_view name);
std::span<const TVectorRecord> NextBlock(TVectorReader& in);      // empty at the end, and when it failed
// To write long files record by record: TFileWriter of whole_files.h.

void DeletePLayersFrom(int first);        // PLayer<n>.TMP up to 11
