#include "services/vector_arrays.h"

#include "services/file_handles.h"

static constexpr int RecordsInBlock = 5000;

TVectorArray ReadVectorFile(std::string_view name)
{
    TRecordFile file{std::string(name)};
    if (!ResetLogged(file, sizeof(TVectorRecord), ModeRead)) return {};
    TVectorArray records(FileSizeLogged(file));
    const int count = BlockReadLogged(file, records.data(), int(records.size()));
    if (count < int(records.size())) records.clear();
    return records;
}

bool WriteVectorFile(std::string_view name, std::span<const TVectorRecord> records)
{
    auto out = WriteNewFile(name);
    if (out.status == StatusDone) out.status = WriteFile(out.created.file, BytesOf(records));
    return FinishFile(out, false);
}

bool AppendVectorFile(std::string_view name, std::span<const TVectorRecord> records)
{
    return AppendToFile(name, BytesOf(records), sizeof(TVectorRecord));
}

int VectorRecordCount(std::string_view name) { return int(FileByteSize(name) / int64_t(sizeof(TVectorRecord))); }

TVectorReader OpenVectorFile(std::string_view name)
{
    TVectorReader in{{std::string(name)}, {}};
    ResetLogged(in.file, sizeof(TVectorRecord), ModeRead);
    return in;
}

std::span<const TVectorRecord> NextBlock(TVectorReader& in)
{
    if (!IsOpen(in.file)) return {};
    in.block.resize(RecordsInBlock);
    in.block.resize(BlockReadLogged(in.file, in.block.data(), RecordsInBlock));
    return in.block;
}

void DeletePLayersFrom(int first)
{
    for (int number = first; number <= 11; number++) DeleteFileIfThere("PLayer" + std::to_string(number) + ".TMP");
}
