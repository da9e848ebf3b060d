#include "platform/files.h"

#include "shell/services/not_built.h"

std::string SystemPath(std::string_view) { NotBuilt("SystemPath"); return {}; }
std::string NameOfPath(std::string_view) { NotBuilt("NameOfPath"); return {}; }
std::string NameInFolder(std::string_view, std::string_view) { NotBuilt("NameInFolder"); return {}; }
std::string ExpandPath(std::string_view) { NotBuilt("ExpandPath"); return {}; }
std::vector<TFolderEntry> FindEntries(std::string_view, int) { NotBuilt("FindEntries"); return {}; }
bool FileExistsPlain(std::string_view) { NotBuilt("FileExistsPlain"); return {}; }
bool DirectoryThere(std::string_view) { NotBuilt("DirectoryThere"); return {}; }
int64_t FreeDiskBytes(std::string_view) { NotBuilt("FreeDiskBytes"); return {}; }
TFileStatus ForceFolders(std::string_view) { NotBuilt("ForceFolders"); return {}; }
TFileStatus ChangeFolder(std::string_view) { NotBuilt("ChangeFolder"); return {}; }
TFileStatus RemoveFile(std::string_view) { NotBuilt("RemoveFile"); return {}; }
TFileStatus RemoveEmptyFolder(std::string_view) { NotBuilt("RemoveEmptyFolder"); return {}; }
TFileStatus MoveFile(std::string_view, std::string_view) { NotBuilt("MoveFile"); return {}; }
TFileStatus SetFileAttributes(std::string_view, int) { NotBuilt("SetFileAttributes"); return {}; }
TFileStatus OpenFile(TDiskFile&, std::string_view, TFileAccess) { NotBuilt("OpenFile"); return {}; }
TFileStatus CloseFile(TDiskFile&) { NotBuilt("CloseFile"); return {}; }
TFileStatus ReadFile(TDiskFile&, std::span<char>, size_t&) { NotBuilt("ReadFile"); return {}; }
TFileStatus WriteFile(TDiskFile&, std::string_view) { NotBuilt("WriteFile"); return {}; }
int64_t FilePosition(const TDiskFile&) { NotBuilt("FilePosition"); return {}; }
int64_t FileLength(const TDiskFile&) { NotBuilt("FileLength"); return {}; }
TFileStatus SeekFile(TDiskFile&, int64_t) { NotBuilt("SeekFile"); return {}; }
TFileStatus TruncateFile(TDiskFile&) { NotBuilt("TruncateFile"); return {}; }
TFileStatus StartNewFile(TNewFile&, std::string_view) { NotBuilt("StartNewFile"); return {}; }
TFileStatus FinishNewFile(TNewFile&, bool) { NotBuilt("FinishNewFile"); return {}; }
TDiskFile::TDiskFile(TDiskFile&& other) noexcept : number(other.number) { other.number = -1; }
TDiskFile& TDiskFile::operator=(TDiskFile&& other) noexcept { std::swap(number, other.number); return *this; }
TDiskFile::~TDiskFile() = default;
TNewFile::TNewFile(TNewFile&&) noexcept = default;
TNewFile& TNewFile::operator=(TNewFile&&) noexcept = default;
TNewFile::~TNewFile() = default;
