// Files and folders under the names that the program uses: characters of the program's set, backslash or
// slash, any case. A file that is there is found whatever its spelling; results have backslashes, and a
// folder ends with one. Nothing throws: what can fail returns a status, 0 for success.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum TFileStatus : int {
    StatusDone = 0,
    StatusFileNotFound = 2,
    StatusFolderNotFound = 3,
    StatusTooManyFiles = 4,
    StatusDenied = 5,
    StatusReadFailed = 100,
    StatusWriteFailed = 101,              // a full disk, too
    StatusNotOpen = 103,
};

// --- names ---
std::string SystemPath(std::string_view name);            // UTF-8 and slashes, for whoever hands a name to the outside
std::string NameOfPath(std::string_view path);            // the way back; no two paths share a name
// The full name of something inside the folder. Empty when a name from outside (an archive, a project, a server)
// leads out of it or names a drive.
std::string NameInFolder(std::string_view folder, std::string_view outsideName);
std::string ExpandPath(std::string_view name);            // full name, seen from the current folder; empty gives that folder

// --- what is there ---
enum TFileAttribute : int { AttributeReadOnly = 1, AttributeHidden = 2, AttributeFolder = 16, AttributeArchive = 32, AnyAttribute = 63 };

struct TFolderEntry {
    std::string name;                     // without its folder
    int64_t size = 0;
    int attributes = 0;
    int64_t changed = 0;                  // seconds since 1970
};
// What matches a pattern like "C*.TMP" or "*.*" (everything), sorted by name. Hidden entries and folders
// only come when they are asked for.
std::vector<TFolderEntry> FindEntries(std::string_view pattern, int attributes = AnyAttribute);
bool FileExistsPlain(std::string_view name);              // folders don't count
bool DirectoryThere(std::string_view name);
int64_t FreeDiskBytes(std::string_view folder);           // -1 when the disk can't be asked

// --- changes ---
TFileStatus ForceFolders(std::string_view name);          // makes every missing folder on the way
TFileStatus ChangeFolder(std::string_view name);
TFileStatus RemoveFile(std::string_view name);
TFileStatus MoveFile(std::string_view from, std::string_view to);   // takes the place of a file that is there
TFileStatus CopyContents(std::string_view from, std::string_view to);
TFileStatus SetFileAttributes(std::string_view name, int attributes);   // only AttributeReadOnly has a meaning here

// --- contents ---
enum class TFileAccess { Read, Write, ReadWrite, Create };

// An open file. It closes itself when forgotten, but only CloseFile tells whether everything got through.
struct TDiskFile {
    int number = -1;
    TDiskFile() = default;
    TDiskFile(TDiskFile&& other) noexcept;
    TDiskFile& operator=(TDiskFile&& other) noexcept;
    ~TDiskFile();
};
TFileStatus OpenFile(TDiskFile& file, std::string_view name, TFileAccess access);
TFileStatus CloseFile(TDiskFile& file);
TFileStatus ReadFile(TDiskFile& file, std::span<char> bytes, size_t& count);   // fewer than asked for only at the end
TFileStatus WriteFile(TDiskFile& file, std::string_view bytes);                // all of them, or it failed
TFileStatus ReadAll(std::string_view name, std::string& bytes);                // empty when it failed
bool HoldFile(TDiskFile& file);           // until it is closed; false while another program holds it
int64_t FilePosition(const TDiskFile& file);              // -1 when it isn't open
int64_t FileLength(const TDiskFile& file);
TFileStatus SeekFile(TDiskFile& file, int64_t position);
TFileStatus TruncateFile(TDiskFile& file);                // at the position

// A file's next version, written beside it. The old one stays until FinishNewFile has put the new one in its
// place, and stays for good when that fails or never happens.
struct TNewFile {
    TDiskFile file;
    std::string path, beside;             // beside is empty for a device or pipe, which is written directly
    TNewFile() = default;
    TNewFile(TNewFile&& other) noexcept;
    TNewFile& operator=(TNewFile&& other) noexcept;
    ~TNewFile();
};
TFileStatus StartNewFile(TNewFile& created, std::string_view name);
TFileStatus FinishNewFile(TNewFile& created, bool flushed);   // flushed: on the disk before the old one goes, for files that matter
