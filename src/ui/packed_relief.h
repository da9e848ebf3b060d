// Packed relief files (.HRP): the cells of a relief as runs and small differences, a row at a time.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "services/byte_reader.h"
#include "services/relief_header.h"

// Both write beside the target, which is replaced when all of it is there. False: the old one stays, and ErrorCode says why.
bool WritePackedRelief(std::string_view reliefFile, std::string_view packedFile);
bool ReadHrpRelief(std::string_view packedFile, std::string_view reliefFile);      // fills up what a damaged file lacks, and tells the user

// A packed file's bytes, row by row.
struct TPackedRows {
    TByteReader in;
    TReliefHeader header;                      // its range may be unknown
    std::vector<int16_t> cells;                // of the row that was read last
};
TPackedRows BeginPackedRows(std::string_view bytes);
bool NextPackedRow(TPackedRows& rows);         // false at the end, and where the file is damaged
