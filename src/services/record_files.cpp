#include "services/record_files.h"

TFileStatus OpenRecordFile(TRecordFile& file, int recordSize, int mode)
{
    constexpr TFileAccess accesses[] = {TFileAccess::Read, TFileAccess::Write, TFileAccess::ReadWrite};
    file.recordSize = recordSize;
    return OpenFile(file.disk, file.name, accesses[mode]);
}

TFileStatus CreateRecordFile(TRecordFile& file, int recordSize)
{
    file.recordSize = recordSize;
    return OpenFile(file.disk, file.name, TFileAccess::Create);
}

TFileStatus ReadRecordBlock(TRecordFile& file, void* records, int& count)
{
    size_t bytes = 0;
    const auto status = ReadFile(file.disk, {static_cast<char*>(records), size_t(count) * size_t(file.recordSize)}, bytes);
    count = status == StatusDone ? int(bytes / size_t(file.recordSize)) : 0;
    return status;
}

TFileStatus WriteRecordBlock(TRecordFile& file, const void* records, int count)
{
    return WriteFile(file.disk, {static_cast<const char*>(records), size_t(count) * size_t(file.recordSize)});
}
