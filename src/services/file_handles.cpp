#include "services/file_handles.h"

#include "services/program_texts.h"
#include "services/session_log.h"

namespace {

constexpr struct { std::string_view extension; TFileKind kind; } Extensions[] = {     // the first that the name holds
    {".LG1", KindVectors}, {".H2R", KindVectors2D}, {".TMP", KindVectors}, {".RLF", KindReliefCells}, {".HRL", KindReliefFile},
    {".TMR", KindReliefCells}, {".SLD", KindDrawing}, {".PLI", KindVectors2D},
};

bool OpenedOrTold(bool opened)
{
    if (opened) return true;
    const int code = ErrorCode;
    ErrorBox(10000 + code);
    LogError(0, "IOFehler(1) " + std::to_string(code));
    return Fail(ErrorAborted);
}

}  // namespace

TFileKind FileTypeOfName(std::string_view name)
{
    const auto file = UpperCaseGerman(name.substr(ExtractFileFolder(name).size()));
    for (const auto& known : Extensions)
        if (file.find(known.extension) != std::string::npos) return known.kind;
    ErrorBox(1);
    return KindUnknown;
}

int RecordSizeOfKind(TFileKind kind)
{
    switch (kind) {
    case KindVectors: return 13;
    case KindVectors2D: return 9;
    case KindReliefCells: case KindReliefFile: return 2;
    default: return 1;
    }
}

TRecordFile OpenFileHandle(std::string_view name, int mode)
{
    TRecordFile file{std::string(name)};
    const auto kind = FileTypeOfName(name);
    if (kind != KindUnknown) OpenedOrTold(ResetLogged(file, RecordSizeOfKind(kind), mode));
    return file;
}

bool IsOpen(const TRecordFile& file) { return file.disk.number >= 0; }

bool FileThere(std::string_view name)
{
    const auto parts = SplitFileName(name);
    if (parts.base == "*" || parts.extension == ".*") return !FindEntries(name).empty();
    return FileExistsPlain(name);
}

bool FolderThere(std::string_view name) { return !name.empty() && DirectoryThere(ExtractFileFolder(name)); }

int64_t FileByteSize(std::string_view name)
{
    const auto entries = FindEntries(name);
    return entries.empty() ? 0 : entries.front().size;
}

int RecordCount(std::string_view name)
{
    const auto file = OpenFileHandle(name);
    return IsOpen(file) ? FileSizeLogged(file) : 0;
}

bool CreateEmptyFile(std::string_view name)
{
    TRecordFile file{std::string(name)};
    return RewriteLogged(file, 1) && CloseLogged(file);
}

void EnsureFile(std::string_view name)
{
    if (!FileThere(name)) CreateEmptyFile(name);
}

bool DeleteFileIfThere(std::string_view name) { return !FileThere(name) || EraseLogged(name); }

void RenameIfThere(std::string_view from, std::string_view to)
{
    if (FileExistsPlain(from)) RenameFileLogged(from, to);
}

int CheckDiskSpace(int64_t megabytes)
{
    const int64_t free = FreeDiskBytes({});                 // -1: the disk can't be asked
    if (free < 0 || free >= megabytes * 1024 * 1024) return 0;
    ErrorBoxText("Disk space too small!");
    return ErrorDiskSpace;
}
