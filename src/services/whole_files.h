// Whole files at once, for most readers and writers. What fails is in ErrorCode and in the session log.
// A file is written beside the old one and takes its place when all of it is there.
#pragma once
#include <span>
#include <type_traits>
#include <vector>

#include "services/logged_files.h"

// What a file holds of a record, or of a row of them.
template <class T>
    requires(std::is_trivially_copyable_v<T> && !std::is_same_v<T, std::string_view>)
std::string_view BytesOf(const T& record) { return {reinterpret_cast<const char*>(&record), sizeof record}; }
template <class T>
std::string_view BytesOf(std::span<T> records) { return {reinterpret_cast<const char*>(records.data()), records.size_bytes()}; }
template <class T>
std::string_view BytesOf(const std::vector<T>& records) { return BytesOf(std::span(records)); }

std::string ReadWholeFile(std::string_view name);         // empty when it failed
bool WriteWholeFile(std::string_view name, std::string_view bytes);
// Adds all of them or none, and makes a missing file. A record cut off at the end of the old file goes first.
bool AppendToFile(std::string_view name, std::string_view bytes, int recordSize = 1);
bool CopyFileBytes(std::string_view source, std::string_view target, bool append = false);

std::string ChecksumOf(std::string_view bytes);
// What the user saved or opened is safe as long as its file gives the same as then: another program, a project or a part saved
// under its name may have changed that. Empty: there is no such file any more.
std::string ChecksumOfFile(std::string_view name);

// For what is written bit by bit, such as an NC program. Without FinishFile the old file stays.
struct TFileWriter {
    std::string name;
    std::string waiting;
    TNewFile created;
    TFileStatus status = StatusNotOpen;                    // of the first step that failed
};
TFileWriter WriteNewFile(std::string_view name);
void Put(TFileWriter& out, std::string_view bytes);
template <class T>
    requires(std::is_trivially_copyable_v<T> && !std::is_convertible_v<const T&, std::string_view>)
void Put(TFileWriter& out, const T& record)
{
    Put(out, BytesOf(record));
}
void PutLine(TFileWriter& out, std::string_view line);     // and CR LF
// False when anything on the way failed. Work files, which live for minutes, needn't be flushed to the disk.
bool FinishFile(TFileWriter& out, bool flushed = true);
