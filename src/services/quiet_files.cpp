#include "services/quiet_files.h"

constinit int IoErrorCode = 0;

namespace {

bool Succeeded(TFileStatus status, int code)
{
    if (status != StatusDone) IoErrorCode = code;
    return status == StatusDone;
}

size_t FolderLength(std::string_view name) { return name.find_last_of("\\/") + 1; }       // 0 when there is none

}  // namespace

bool ResetQuiet(TRecordFile& file, int recordSize, int mode) { return Succeeded(OpenRecordFile(file, recordSize, mode), ErrorReset); }
bool RewriteQuiet(TRecordFile& file, int recordSize) { return Succeeded(CreateRecordFile(file, recordSize), ErrorRewrite); }
bool CloseQuiet(TRecordFile& file) { return Succeeded(CloseFile(file.disk), ErrorClose); }

int BlockReadQuiet(TRecordFile& file, void* records, int count)
{
    return Succeeded(ReadRecordBlock(file, records, count), ErrorBlockRead) ? count : 0;
}

int BlockWriteQuiet(TRecordFile& file, const void* records, int count)
{
    return Succeeded(WriteRecordBlock(file, records, count), ErrorBlockRead) ? count : 0;
}

bool ResetTextQuiet(TTextFile& file)
{
    file.position = 0;
    return Succeeded(ReadAll(file.name, file.text), ErrorReset);
}

void DeleteFileQuiet(std::string_view name)
{
    if (FileExistsPlain(name)) Succeeded(RemoveFile(name), ErrorReset);
}

void RenameReplacingQuiet(std::string_view from, std::string_view to)
{
    if (IoErrorCode <= 0) Succeeded(MoveFile(from, to), ErrorRename);
}

TFileName SplitFileName(std::string_view name)
{
    const size_t start = FolderLength(name);
    const auto file = name.substr(start);
    const size_t dot = file.rfind('.');
    TFileName parts{std::string(name.substr(0, start)), std::string(file), {}};
    if (dot == std::string_view::npos) return parts;
    parts.extension = file.substr(dot);
    if (dot > 0) parts.base = file.substr(0, dot);         // ".LG1" alone is base and extension
    return parts;
}

std::string ExtractFilePart(std::string_view name, char part)
{
    const auto parts = SplitFileName(name);
    return part == 'D' ? parts.folder : part == 'E' ? parts.extension : parts.base;
}

std::string ExtractFileFolder(std::string_view name) { return SplitFileName(name).folder; }
std::string FileBaseName(std::string_view name) { return SplitFileName(name).base; }

std::string ReplaceExtension(std::string_view name, std::string_view extension)
{
    const auto parts = SplitFileName(name);
    return parts.folder + parts.base + std::string(extension);
}

std::string BackupFileName(std::string_view name) { return ReplaceExtension(name, ".BAK"); }
