// Whole files at once, for most readers and writers. What fails is in ErrorCode and in the session log.
// A file is written beside the old one and takes its place when all of it is there.
#pragma once
#include <type_traits>

#include "shell/services/logged_files.h"

std::string ReadWholeFile(std::string_view name);         // empty when it failed
bool WriteWholeFile(std::string_view name, std::string_view bytes);       // flushed: survives a power cut
bool CopyFileBytes(std::string_view source, std::string_view target, bool append = false);

// For what is written bit by bit, such as an NC program. Without FinishFile the old file stays.
struct TFileWriter {
    std::string name;
    std::string waiting;
    TNewFile created;
    bool failed = false;
};
TFileWriter WriteNewFile(std::string_view name);
void Put(TFileWriter& out, std::string_view bytes);
template <class T> requires (std::is_trivially_copyable_v<T> && !std::is_convertible_v<const T&, std::string_view>)
void Put(TFileWriter& out, const T& record) { Put(out, {reinterpret_cast<const char*>(&record), sizeof(T)}); }
bool FinishFile(TFileWriter& out);                        // false, with ErrorCode set, when anything on the way failed
