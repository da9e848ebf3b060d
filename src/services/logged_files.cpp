#include "services/logged_files.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "services/file_failure.h"
#include "services/session_log.h"

std::string ProgramFolder, DataFolder;
constinit int ErrorCode = 0;
void (*ShowIoStatusProc)(std::string_view) = nullptr;

static TFileFailure LastFailure;

TFileFailure TakeFileFailure() { return std::exchange(LastFailure, {}); }

bool Fail(int code)
{
    ErrorCode = code;
    return false;
}

bool CheckIOResult(TFileStatus status, int code, std::string_view operation, std::string_view name)
{
    if (status == StatusDone) return true;
    std::string line = '"' + std::string(operation);
    if (!name.empty()) ((line += " \"") += name) += '"';
    if (ShowIoStatusProc) ShowIoStatusProc("IOResult:" + std::to_string(status));
    LogError(0, "IOResult " + std::to_string(status));
    LogError(0, line);
    LastFailure = {code, status, std::string(name)};
    return Fail(code);
}

void AssignLogged(TRecordFile& file, std::string_view name)
{
    file.name = name;
    if (!name.empty()) return;
    LogError(0, "Assign(\"leer\")");
    Fail(ErrorReadLine);
}

bool ResetLogged(TRecordFile& file, int recordSize, int mode)
{
    return CheckIOResult(OpenRecordFile(file, recordSize, mode), ErrorReset, " -> Reset()", file.name);
}

bool RewriteLogged(TRecordFile& file, int recordSize)
{
    return CheckIOResult(CreateRecordFile(file, recordSize), ErrorRewrite, " -> Rewrite()");
}

bool CloseLogged(TRecordFile& file) { return CheckIOResult(CloseFile(file.disk), ErrorClose, " -> Close()"); }

int FileSizeLogged(const TRecordFile& file)
{
    const int64_t length = FileLength(file.disk);
    return CheckIOResult(length < 0 ? StatusNotOpen : StatusDone, ErrorFilePosition, " -> FileSize()") ? int(length / file.recordSize) : 0;
}

bool SeekLogged(TRecordFile& file, int record)
{
    return CheckIOResult(SeekFile(file.disk, int64_t(record) * file.recordSize), ErrorFilePosition, " -> Seek()");
}

int BlockReadLogged(TRecordFile& file, void* records, int count)
{
    const auto status = ReadRecordBlock(file, records, count);
    return CheckIOResult(status, ErrorBlockRead, " -> BlockRead()", file.name) ? count : 0;
}

int BlockWriteLogged(TRecordFile& file, const void* records, int count)
{
    return CheckIOResult(WriteRecordBlock(file, records, count), ErrorBlockRead, " -> BlockWrite()") ? count : 0;
}

bool EraseLogged(std::string_view name) { return CheckIOResult(RemoveFile(name), ErrorErase, " -> Erase()"); }

bool RenameFileLogged(std::string_view from, std::string_view to)
{
    return CheckIOResult(MoveFile(from, to), ErrorRename, " -> ReNameFile(" + std::string(from) + ',' + std::string(to) + ')');
}

bool SetFileAttrLogged(std::string_view name, int attributes)
{
    return CheckIOResult(SetFileAttributes(name, attributes), ErrorSetAttributes, " -> SetFAttr()");
}

bool ResetTextLogged(TTextFile& file)
{
    file.position = 0;
    return CheckIOResult(ReadAll(file.name, file.text), ErrorResetText, " -> ResetTX()", file.name);
}

bool EndOfText(const TTextFile& file) { return file.position >= file.text.size(); }

std::string ReadLnLogged(TTextFile& file, size_t longest)
{
    const size_t start = std::min(file.position, file.text.size()), end = std::min(file.text.find('\n', start), file.text.size());
    file.position = end + 1;
    std::string_view line = std::string_view(file.text).substr(start, end - start);
    if (line.ends_with('\r')) line.remove_suffix(1);
    return std::string(line.substr(0, longest));
}

void LogWithDateTime(std::string_view text) { LogError(0, std::string(text) + ' ' + DateText() + TimeText()); }
