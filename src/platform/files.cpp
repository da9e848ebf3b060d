#include "platform/files.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <set>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <utility>

#include "platform/character_set.h"
#include "platform/exact_paths.h"
#include "platform/text.h"

namespace fs = std::filesystem;

namespace {

// --- names ---------------------------------------------------------------------------------------

// A byte that the program's set can't say stands in a name as this code, which has no character, and two hex digits.
constexpr char Escape = '\x90';

bool IsSeparator(char character) { return character == '\\' || character == '/'; }

void AppendEscaped(std::string& name, std::string_view bytes)
{
    constexpr char digits[] = "0123456789ABCDEF";
    for (const char byte : bytes) ((name += Escape) += digits[uint8_t(byte) >> 4]) += digits[byte & 15];
}

// The bytes of the first character; a single one when they don't belong together.
std::string_view FirstCharacter(std::string_view path)
{
    const auto lead = uint8_t(path[0]);
    const size_t length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    const auto bytes = path.substr(0, length);
    const bool whole = bytes.size() == length && std::ranges::all_of(bytes.substr(1), [](char c) { return (uint8_t(c) & 0xC0) == 0x80; });
    return whole ? bytes : path.substr(0, 1);
}

// The byte behind an escape. Only bytes that need one: a separator or a dot in disguise could lead out of a folder.
int EscapedByte(std::string_view digits)
{
    int value = 0;
    for (const char digit : digits) {
        const int place = digit >= '0' && digit <= '9' ? digit - '0' : digit >= 'A' && digit <= 'F' ? digit - 'A' + 10 : -1;
        if (place < 0) return -1;
        value = value * 16 + place;
    }
    return digits.size() == 2 && (value >= 0x80 || value == '\\') ? value : -1;
}

std::string PathAsSpelled(std::string_view name)
{
    std::string path;
    for (size_t i = 0; i < name.size(); i++) {
        const char character = name[i];
        const int escaped = character == Escape ? EscapedByte(name.substr(i + 1, 2)) : -1;
        if (escaped >= 0) {
            path += char(escaped);
            i += 2;
        }
        else if (IsSeparator(character)) path += '/';
        else if (character == 0) path += '?';              // the system would end the name here
        else path += TextToUtf8({&character, 1});
    }
    return path;
}

std::string Folded(std::string_view name)
{
    std::string folded;
    for (const char character : name) {
        const char32_t code = UnicodeOfChar(character);
        const bool small = (code >= 'a' && code <= 'z') || (code >= 0xE0 && code <= 0xFE && code != 0xF7);
        folded += small ? CharFromUnicode(code - 32) : character;
    }
    return folded;
}

bool Exists(const std::string& path)
{
    struct stat status;
    return ::stat(path.c_str(), &status) == 0;
}

struct TCloseFolder { void operator()(DIR* folder) const { ::closedir(folder); } };

std::vector<std::string> EntriesOf(const std::string& folder)
{
    std::vector<std::string> entries;
    const std::unique_ptr<DIR, TCloseFolder> open(::opendir(folder.empty() ? "." : folder.c_str()));
    while (const dirent* entry = open ? ::readdir(open.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") entries.emplace_back(name);
    }
    return entries;
}

// Quickly rules out most: two plain characters that differ in more than their case.
bool MayBeSame(std::string_view a, std::string_view b)
{
    for (size_t i = 0; i < std::min(a.size(), b.size()) && uint8_t(a[i] | b[i]) < 0x80; i++)
        if ((a[i] | 0x20) != (b[i] | 0x20)) return false;
    return true;
}

// The spelling under which it is there, or the one given.
std::string FindSpelling(const std::string& path)
{
    if (path.empty() || Exists(path)) return path;
    const size_t end = path.find_last_not_of('/');
    if (end == std::string::npos) return path;
    const size_t slash = path.rfind('/', end);
    const size_t start = slash == std::string::npos ? 0 : slash + 1;
    const std::string folder = FindSpelling(path.substr(0, start));
    const std::string given = path.substr(start, end + 1 - start), rest = path.substr(end + 1);
    if (folder + given != path && Exists(folder + given)) return folder + given + rest;

    std::string found;                                     // the first in order: always the same one of several
    const std::string wanted = Folded(NameOfPath(given));
    for (const auto& entry : EntriesOf(folder))
        if (MayBeSame(entry, given) && Folded(NameOfPath(entry)) == wanted && (found.empty() || entry < found)) found = entry;
    return folder + (found.empty() ? given : found) + rest;
}

bool NamesDrive(std::string_view name) { return name.size() > 1 && name[1] == ':'; }

// --- what is there -------------------------------------------------------------------------------

bool Matches(std::string_view name, std::string_view mask)
{
    while (!mask.empty() && mask[0] != '*') {
        if (name.empty() || (mask[0] != '?' && mask[0] != name[0])) return false;
        name.remove_prefix(1);
        mask.remove_prefix(1);
    }
    if (mask.empty()) return name.empty();
    for (size_t i = 0; i <= name.size(); i++)
        if (Matches(name.substr(i), mask.substr(1))) return true;
    return false;
}

bool MatchesPattern(std::string_view name, std::string_view mask)
{
    if (Matches(name, mask)) return true;                  // "*.*" and "PLATE.*" also mean names without a dot
    return mask.ends_with(".*") && name.find('.') == std::string_view::npos && Matches(name, mask.substr(0, mask.size() - 2));
}

bool ReadEntry(const std::string& path, std::string_view name, TFolderEntry& entry)
{
    struct stat status;
    if (::stat(path.c_str(), &status) != 0) return false;
    entry = {std::string(name), status.st_size, AttributeArchive, status.st_mtime};
    if (S_ISDIR(status.st_mode)) entry = {entry.name, 0, AttributeFolder, entry.changed};
    if (!(status.st_mode & S_IWUSR)) entry.attributes |= AttributeReadOnly;
    if (name.starts_with('.')) entry.attributes |= AttributeHidden;
    return true;
}

bool IsWanted(const TFolderEntry& entry, int attributes)
{
    return (entry.attributes & (AttributeHidden | AttributeFolder) & ~attributes) == 0;
}

// --- contents ------------------------------------------------------------------------------------

TFileStatus StatusOfError(int error, TFileStatus otherwise)
{
    switch (error) {
    case 0: return StatusDone;
    case ENOENT: return StatusFileNotFound;
    case ENOTDIR: return StatusFolderNotFound;
    case EMFILE: case ENFILE: return StatusTooManyFiles;
    case EACCES: case EPERM: case EROFS: case EISDIR: case ETXTBSY: return StatusDenied;
    default: return otherwise;
    }
}

bool IsRegular(int number)
{
    struct stat status;
    return ::fstat(number, &status) == 0 && S_ISREG(status.st_mode);
}

TFileStatus Open(TDiskFile& file, const std::string& path, int flags)
{
    file = {};
    file.number = ::open(path.c_str(), flags | O_CLOEXEC, 0666);
    if (file.number < 0) {
        const auto status = StatusOfError(errno, StatusDenied);
        const auto folder = fs::path(path).parent_path();
        std::error_code ignored;
        return status == StatusFileNotFound && !folder.empty() && !fs::exists(folder, ignored) ? StatusFolderNotFound : status;
    }
    struct stat status;
    if (::fstat(file.number, &status) == 0 && S_ISDIR(status.st_mode)) {   // a folder can be opened, but not read
        file = {};
        return StatusDenied;
    }
    return StatusDone;
}

std::string FolderOfPath(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

constexpr std::string_view ScratchMark = ".~new";          // keeps such a file out of the way of the program's own patterns

// A program that is killed while it writes leaves its file there. A young one may be another computer's.
void DeleteLeftovers(const std::string& folder)
{
    static std::set<std::string> cleared;
    if (!cleared.insert(folder).second) return;
    const auto isNumbered = [](std::string_view name) { return name.starts_with(ScratchMark) && name.find_first_of("0123456789") == ScratchMark.size(); };
    for (const auto& name : EntriesOf(folder)) {
        std::error_code failed;
        const auto age = isNumbered(name) ? fs::file_time_type::clock::now() - fs::last_write_time(folder + name, failed) : fs::file_time_type::duration();
        if (!failed && age > std::chrono::hours(24)) ::unlink((folder + name).c_str());
    }
}

std::string NameBeside(const std::string& path)            // where a new version can wait
{
    static int count = 0;
    const auto folder = FolderOfPath(path);
    DeleteLeftovers(folder);
    return folder + std::string(ScratchMark) + std::to_string(::getpid()) + '-' + std::to_string(++count);
}

}  // namespace

std::string SystemPath(std::string_view name) { return FindSpelling(PathAsSpelled(name)); }

std::string ShownPath(std::string_view name) { return name.empty() ? std::string() : TextFromUtf8(PathAsSpelled(name)); }

std::string NameOfPath(std::string_view path)
{
    std::string name;
    for (size_t i = 0; i < path.size();) {
        const auto bytes = FirstCharacter(path.substr(i));
        i += bytes.size();
        const auto text = TextFromUtf8(bytes);
        if (bytes == "/") name += '\\';
        else if (bytes != "\\" && text.size() == 1 && text[0] != Escape && TextToUtf8(text) == bytes) name += text;
        else AppendEscaped(name, bytes);
    }
    return name;
}

std::string NameInFolder(std::string_view folder, std::string_view outsideName)
{
    if (outsideName.empty() || IsSeparator(outsideName[0])) return {};
    std::string name(folder);
    if (!name.empty() && !IsSeparator(name.back())) name += '\\';
    const size_t start = name.size();
    for (size_t i = 0; i < outsideName.size();) {
        const size_t end = std::min(outsideName.find_first_of("\\/", i), outsideName.size());
        const auto part = outsideName.substr(i, end - i);
        i = end + 1;
        if (part == ".." || std::ranges::any_of(part, [](char c) { return c == ':' || uint8_t(c) < 32; })) return {};
        if (part.empty() || part == ".") continue;
        if (name.size() > start) name += '\\';
        name += part;
    }
    return name.size() > start ? name : std::string();
}

std::string ExpandPath(std::string_view name)
{
    if (NamesDrive(name)) return std::string(name);        // from another system; there is no such thing here
    std::error_code failed;
    const auto current = fs::current_path(failed);
    if (name.empty()) return NameOfPath(current.string()) + '\\';
    return NameOfPath((current / PathAsSpelled(name)).lexically_normal().string());
}

std::vector<TFolderEntry> FindEntries(std::string_view pattern, int attributes)
{
    const size_t start = pattern.find_last_of("\\/") + 1;  // 0 when there is none
    const auto mask = Folded(pattern.substr(start));
    std::vector<TFolderEntry> entries;
    TFolderEntry entry;
    if (mask.find_first_of("*?") == std::string::npos) {
        const auto path = SystemPath(pattern);
        if (ReadEntry(path, NameOfPath(path.substr(path.rfind('/') + 1)), entry) && IsWanted(entry, attributes)) entries.push_back(entry);
        return entries;
    }
    const auto folder = SystemPath(pattern.substr(0, start));
    for (const auto& file : EntriesOf(folder)) {
        const auto name = NameOfPath(file);
        if (MatchesPattern(Folded(name), mask) && ReadEntry(folder + file, name, entry) && IsWanted(entry, attributes)) entries.push_back(entry);
    }
    std::ranges::sort(entries, {}, [](const TFolderEntry& e) { return std::pair(Folded(e.name), e.name); });
    return entries;
}

bool FileExistsPlain(std::string_view name)
{
    std::error_code ignored;
    const auto status = fs::status(SystemPath(name), ignored);
    return fs::exists(status) && !fs::is_directory(status);
}

bool DirectoryThere(std::string_view name)
{
    std::error_code ignored;
    return fs::is_directory(SystemPath(name), ignored);
}

int64_t FreeDiskBytes(std::string_view folder)
{
    struct statvfs disk;
    if (::statvfs(folder.empty() ? "." : SystemPath(folder).c_str(), &disk) != 0) return -1;
    return int64_t(disk.f_bavail) * int64_t(disk.f_frsize);
}

TFileStatus ForceFolders(std::string_view name)
{
    std::error_code failed;
    fs::create_directories(SystemPath(name), failed);
    return StatusOfError(failed.value(), StatusDenied);
}

TFileStatus ChangeFolder(std::string_view name)
{
    return ::chdir(SystemPath(name).c_str()) == 0 ? StatusDone : StatusOfError(errno, StatusFolderNotFound);
}

TFileStatus RemovePath(const std::string& path) { return ::unlink(path.c_str()) == 0 ? StatusDone : StatusOfError(errno, StatusDenied); }
TFileStatus RemoveFile(std::string_view name) { return RemovePath(SystemPath(name)); }

TFileStatus RenamePath(const std::string& from, const std::string& to)
{
    return ::rename(from.c_str(), to.c_str()) == 0 ? StatusDone : StatusOfError(errno, StatusDenied);
}

TFileStatus KeepPath(const std::string& path, const std::string& second)
{
    if (::link(path.c_str(), second.c_str()) == 0 || errno == EEXIST) return StatusDone;
    if (errno == ENOENT) return StatusFileNotFound;
    std::error_code failed;                                // this disk knows no second names
    fs::copy_file(path, second, failed);
    return StatusOfError(failed.value(), StatusWriteFailed);
}

TFileStatus WriteAtPath(const std::string& path, std::string_view bytes)
{
    TDiskFile file;
    auto status = Open(file, path, O_WRONLY | O_CREAT | O_TRUNC);
    if (status == StatusDone) status = WriteFile(file, bytes);
    return status == StatusDone ? CloseFile(file) : status;
}

TFileStatus MoveFile(std::string_view from, std::string_view to)
{
    const auto source = SystemPath(from), target = SystemPath(to);
    if (::rename(source.c_str(), target.c_str()) == 0) return StatusDone;
    if (errno != EXDEV) return StatusOfError(errno, StatusDenied);

    const auto copied = CopyContents(from, to);            // to another disk
    return copied == StatusDone ? RemoveFile(from) : copied;
}

TFileStatus CopyContents(std::string_view from, std::string_view to)
{
    TDiskFile in;
    TNewFile out;
    TFileStatus status = OpenFile(in, from, TFileAccess::Read);
    if (status == StatusDone) status = StartNewFile(out, to);
    std::vector<char> block(1 << 20);
    for (size_t count = block.size(); status == StatusDone && count == block.size();) {
        status = ReadFile(in, block, count);
        if (status == StatusDone) status = WriteFile(out.file, {block.data(), count});
    }
    return status == StatusDone ? FinishNewFile(out, true) : status;
}

TFileStatus SetFileAttributes(std::string_view name, int attributes)
{
    const auto path = SystemPath(name);
    struct stat status;
    if (::stat(path.c_str(), &status) != 0) return StatusOfError(errno, StatusDenied);
    const mode_t mode = attributes & AttributeReadOnly ? status.st_mode & ~mode_t(0222) : status.st_mode | S_IWUSR;
    return mode == status.st_mode || ::chmod(path.c_str(), mode & 07777) == 0 ? StatusDone : StatusOfError(errno, StatusDenied);
}

TDiskFile::TDiskFile(TDiskFile&& other) noexcept : number(std::exchange(other.number, -1)) {}

TDiskFile& TDiskFile::operator=(TDiskFile&& other) noexcept
{
    if (number >= 0 && this != &other) ::close(number);
    number = std::exchange(other.number, -1);
    return *this;
}

TDiskFile::~TDiskFile()
{
    if (number >= 0) ::close(number);
}

TFileStatus OpenFile(TDiskFile& file, std::string_view name, TFileAccess access)
{
    constexpr int flags[] = {O_RDONLY, O_WRONLY, O_RDWR, O_RDWR | O_CREAT | O_TRUNC};
    const auto path = PathAsSpelled(name);
    if (access == TFileAccess::Create) return Open(file, FindSpelling(path), flags[int(access)]);
    const auto status = Open(file, path, flags[int(access)]);              // mostly it is spelled right
    const auto found = status == StatusDone ? path : FindSpelling(path);
    return found == path ? status : Open(file, found, flags[int(access)]);
}

TFileStatus CloseFile(TDiskFile& file)
{
    if (file.number < 0) return StatusNotOpen;
    const int failed = ::close(std::exchange(file.number, -1));
    return failed && errno != EINTR ? StatusWriteFailed : StatusDone;      // a network disk may only now say that it is full
}

TFileStatus ReadFile(TDiskFile& file, std::span<char> bytes, size_t& count)
{
    count = 0;
    if (file.number < 0) return StatusNotOpen;
    while (count < bytes.size()) {
        const ssize_t part = ::read(file.number, bytes.data() + count, bytes.size() - count);
        if (part == 0) break;
        if (part > 0) count += part;
        else if (errno != EINTR) return StatusOfError(errno, StatusReadFailed);
    }
    return StatusDone;
}

TFileStatus WriteFile(TDiskFile& file, std::string_view bytes)
{
    if (file.number < 0) return StatusNotOpen;
    while (!bytes.empty()) {
        const ssize_t part = ::write(file.number, bytes.data(), bytes.size());
        if (part > 0) bytes.remove_prefix(part);
        else if (part == 0 || errno != EINTR) return StatusWriteFailed;
    }
    return StatusDone;
}

TFileStatus ReadAll(std::string_view name, std::string& bytes)
{
    bytes.clear();
    TDiskFile file;
    auto status = OpenFile(file, name, TFileAccess::Read);
    size_t filled = 0, count = 0;
    do {                                                   // once more than its length says: it may grow, or not know it
        bytes.resize(std::max(filled + 4096, size_t(std::max<int64_t>(FileLength(file), 0)) + 1));
        if (status == StatusDone) status = ReadFile(file, std::span(bytes).subspan(filled), count);
        filled += count;
    } while (status == StatusDone && filled == bytes.size());
    bytes.resize(status == StatusDone ? filled : 0);
    return status;
}

bool HoldFile(TDiskFile& file) { return ::flock(file.number, LOCK_EX | LOCK_NB) == 0; }

int64_t FilePosition(const TDiskFile& file) { return file.number < 0 ? -1 : ::lseek(file.number, 0, SEEK_CUR); }

int64_t FileLength(const TDiskFile& file)
{
    struct stat status;
    return file.number >= 0 && ::fstat(file.number, &status) == 0 ? status.st_size : -1;
}

TFileStatus SeekFile(TDiskFile& file, int64_t position)
{
    if (file.number < 0) return StatusNotOpen;
    return ::lseek(file.number, position, SEEK_SET) >= 0 ? StatusDone : StatusReadFailed;
}

TFileStatus TruncateFile(TDiskFile& file)
{
    if (file.number < 0) return StatusNotOpen;
    return ::ftruncate(file.number, FilePosition(file)) == 0 ? StatusDone : StatusWriteFailed;
}

TNewFile::TNewFile(TNewFile&& other) noexcept
    : file(std::move(other.file)), path(std::move(other.path)), beside(std::exchange(other.beside, {})) {}

TNewFile& TNewFile::operator=(TNewFile&& other) noexcept
{
    std::swap(file, other.file);
    std::swap(path, other.path);
    std::swap(beside, other.beside);
    return *this;
}

TNewFile::~TNewFile()
{
    if (!beside.empty()) ::unlink(beside.c_str());
}

TFileStatus StartNewFile(TNewFile& created, std::string_view name)
{
    created = {};
    std::error_code failed;
    created.path = SystemPath(name);
    const auto target = fs::canonical(created.path, failed);   // a link stays one
    if (!failed) created.path = target.string();

    TDiskFile old;
    const auto status = Open(old, created.path, O_WRONLY | O_NONBLOCK);    // not over a file that may not be changed
    if (status != StatusDone && status != StatusFileNotFound) return status;
    if (old.number >= 0 && !IsRegular(old.number)) {
        ::fcntl(old.number, F_SETFL, 0);                       // from now on writing may wait
        created.file = std::move(old);
        return StatusDone;
    }
    const auto beside = NameBeside(created.path);
    const auto made = Open(created.file, beside, O_WRONLY | O_CREAT | O_EXCL);
    if (made != StatusDone) return made;
    created.beside = beside;
    struct stat before;
    if (old.number >= 0 && ::fstat(old.number, &before) == 0) ::fchmod(created.file.number, before.st_mode & 07777);
    return StatusDone;
}

TFileStatus FinishNewFile(TNewFile& created, bool flushed)
{
    if (created.file.number < 0) return StatusNotOpen;
    if (flushed && !created.beside.empty() && ::fsync(created.file.number) != 0) return StatusWriteFailed;
    const auto closed = CloseFile(created.file);
    if (closed != StatusDone || created.beside.empty()) return closed;
    if (::rename(created.beside.c_str(), created.path.c_str()) != 0) return StatusOfError(errno, StatusWriteFailed);
    created.beside.clear();
    return StatusDone;
}
