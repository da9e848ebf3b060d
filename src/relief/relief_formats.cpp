#include "relief/relief_formats.h"

#include <cstring>

#include "relief/open_and_save.h"
#include "relief/work_files.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "ui/packed_relief.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int ByExtension = 0;       // the latter a kind of the file dialog

// Rows follow from the top. Where the file keeps its spacings and its scale of heights isn't known.
#pragma pack(push, 1)
struct TLangHeader {
    uint8_t reserved0[9] = {};
    uint16_t Rows = 0, Columns = 0;
    uint8_t reserved13[16] = {};
    int16_t Lowest = 0, Highest = 0;
    uint8_t reserved33[95] = {};
};
#pragma pack(pop)
static_assert(sizeof(TLangHeader) == 128 && offsetof(TLangHeader, Lowest) == 29);

bool FitsLang(int rows, int columns) { return std::min(rows, columns) >= 2 && std::max(rows, columns) <= 32000; }
size_t LangRowBytes(int columns) { return (size_t(columns) * sizeof(int16_t) + 15) / 16 * 16; }

TReliefGrid ReadLangRelief(std::string_view file)
{
    const auto bytes = ReadWholeFile(file);
    TByteReader in{bytes};
    const auto lang = Read<TLangHeader>(in);
    if (in.failed || !FitsLang(lang.Rows, lang.Columns) || Remaining(in) < lang.Rows * LangRowBytes(lang.Columns)) return {};
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = lang.Rows, .columns = lang.Columns, .spacingX = 0.1f, .spacingY = 0.1f, .zFactor = 0.001f}));
    for (int row = grid.rows() - 1; row >= 0; row--)
        std::memcpy(grid.row(row).data(), ReadBytes(in, LangRowBytes(lang.Columns)).data(), grid.row(row).size_bytes());
    return grid;
}

TReliefGrid ReadPackedRelief(std::string_view file)
{
    constexpr std::string_view unpacked = "RELAR3.TMR";
    auto grid = ReadHrpRelief(file, unpacked) ? LoadReliefGridAsWork(unpacked) : TReliefGrid();
    DeleteFileIfThere(unpacked);
    return grid;
}

constexpr struct { std::string_view extension; TReliefGrid (*read)(std::string_view file); } Readers[] = {
    {".HRL", LoadReliefGridAsWork}, {".HRP", ReadPackedRelief}, {".HRS", LoadReliefGridAsWork}, {".RLF", ReadLangRelief},
};

void ExportRelief(std::string_view extension, bool (*write)(const TReliefGrid&, std::string_view file))
{
    if (!RequireReliefCells()) return;
    const auto file = AskReliefFile(ByExtension, extension, SaveAs);
    const auto grid = file.empty() ? TReliefGrid() : LoadReliefGridAsWork(ReliefFileName);
    if (!grid.empty()) write(grid, file);
}

}  // namespace

TReliefGrid ReadAnyRelief(std::string_view file)
{
    const auto* reader = std::ranges::find(Readers, UpperCaseGerman(ExtractFilePart(file, 'E')), [](const auto& r) { return r.extension; });
    if (reader == std::end(Readers)) {
        Fail(ErrorReliefExtension);
        return {};
    }
    auto grid = reader->read(file);
    UpdateGridRange(grid);
    return grid;
}

TReliefGrid ReadReliefOrComplain(std::string_view file)
{
    ErrorCode = 0;
    auto grid = ReadAnyRelief(file);
    if (!grid.empty() && IsSaneReliefHeader(grid.header)) {
        ErrorCode = 0;
        return grid;
    }
    if (ErrorCode != ErrorAborted) ErrorBox(MessageUnreadable);
    Fail(ErrorAborted);
    return {};
}

bool WriteLangRelief(const TReliefGrid& grid, std::string_view file)
{
    if (!FitsLang(grid.rows(), grid.columns())) {
        ErrorBox(MessageBeyondLimits);
        return Fail(ErrorAborted);
    }
    auto out = WriteNewFile(file);
    Put(out, TLangHeader{.Rows = grid.header.Rows, .Columns = grid.header.Columns, .Lowest = grid.header.RawMin, .Highest = grid.header.RawMax});
    std::string line(LangRowBytes(grid.columns()), '\0');
    for (int row = grid.rows() - 1; row >= 0; row--) {
        std::memcpy(line.data(), grid.row(row).data(), grid.row(row).size_bytes());
        Put(out, line);
    }
    return FinishFile(out);
}

bool WriteIsoPoints(const TReliefGrid& grid, std::string_view file)
{
    const auto& h = grid.header;
    const auto number = [](double value) { return RealToText(3, 3, value); };
    auto out = WriteNewFile(file);
    ProgressStartIfOn(grid.rows());
    for (int row = grid.rows() - 1; row >= 0; row--) {
        const auto y = 'Y' + number(YOfRow(h, row)) + 'Z';
        for (int column = 0; column < grid.columns(); column++)
            if (!IsEmptyCell(grid.at(row, column))) PutLine(out, 'X' + number(XOfColumn(h, column)) + y + number(HeightOfRaw(h, grid.at(row, column))));
        ProgressUpdate(grid.rows() - row);
        if (EscPressed()) return false;
    }
    return FinishFile(out);
}

void ImportLangReliefCommand() { OpenReliefFileNamed(AskReliefFile(ByExtension, ".RLF", OpenExisting)); }
void ExportLangReliefCommand() { ExportRelief(".RLF", WriteLangRelief); }
void ExportReliefIsoPoints() { ExportRelief(".ISO", WriteIsoPoints); }

// The layout of these files isn't known.
void ImportBaublysReliefCommand()
{
    if (!AskReliefFile(ByExtension, ".BFF", OpenExisting).empty()) ErrorBox(MessageUnreadable);
}
