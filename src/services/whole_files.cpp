#include "services/whole_files.h"

#include "services/file_handles.h"

namespace {

constexpr size_t WriteBlock = 1 << 16;

void WriteWaiting(TFileWriter& out)
{
    if (out.status == StatusDone) out.status = WriteFile(out.created.file, out.waiting);
    out.waiting.clear();
}

}  // namespace

std::string ReadWholeFile(std::string_view name)
{
    std::string bytes;
    CheckIOResult(ReadAll(name, bytes), ErrorReset, " -> Reset()", name);
    return bytes;
}

bool WriteWholeFile(std::string_view name, std::string_view bytes)
{
    auto out = WriteNewFile(name);
    if (out.status == StatusDone) out.status = WriteFile(out.created.file, bytes);
    return FinishFile(out);
}

bool AppendToFile(std::string_view name, std::string_view bytes, int recordSize)
{
    TDiskFile file;
    TFileStatus status = OpenFile(file, name, TFileAccess::ReadWrite);
    if (status == StatusFileNotFound) status = OpenFile(file, name, TFileAccess::Create);
    if (!CheckIOResult(status, ErrorReset, " -> Reset()", name)) return false;

    const int64_t end = FileLength(file) / recordSize * recordSize;
    SeekFile(file, end);
    status = WriteFile(file, bytes);
    if (status != StatusDone) {
        SeekFile(file, end);
        TruncateFile(file);
    }
    const auto closed = CloseFile(file);
    return CheckIOResult(status == StatusDone ? closed : status, ErrorBlockRead, " -> BlockWrite()", name);
}

bool CopyFileBytes(std::string_view source, std::string_view target, bool append)
{
    if (!append) return CheckIOResult(CopyContents(source, target), ErrorBlockRead, " -> BlockWrite()", target);
    const auto bytes = ReadWholeFile(source);
    return ErrorCode == 0 && AppendToFile(target, bytes);
}

std::string ChecksumOf(std::string_view bytes) { return std::to_string(std::hash<std::string_view>()(bytes)); }
std::string ChecksumOfFile(std::string_view name) { return FileThere(name) ? ChecksumOf(ReadWholeFile(name)) : ""; }

TFileWriter WriteNewFile(std::string_view name)
{
    TFileWriter out{std::string(name)};
    out.status = StartNewFile(out.created, name);
    return out;
}

void Put(TFileWriter& out, std::string_view bytes)
{
    out.waiting += bytes;
    if (out.waiting.size() >= WriteBlock) WriteWaiting(out);
}

void PutLine(TFileWriter& out, std::string_view line)
{
    Put(out, line);
    Put(out, "\r\n");
}

bool FinishFile(TFileWriter& out, bool flushed)
{
    WriteWaiting(out);
    if (out.status == StatusDone) out.status = FinishNewFile(out.created, flushed);
    out.created = {};
    return CheckIOResult(out.status, ErrorBlockRead, " -> BlockWrite()", out.name);
}
