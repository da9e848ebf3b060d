#include "ui/packed_relief.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int16_t EmptyCell = -32767;

// What a row begins with.
enum TRowKind : uint8_t { CodedRow = 0, RawRow = 10, SameRow = 11 };
// In a coded row. A run holds its number of cells less one in the low six bits.
constexpr uint8_t AbsoluteCell = 63, DeltaRun = 0x40, EqualRun = 0x80, UnusedCodes = 0xC0;
constexpr int LongestRun = 64;

enum TPackedItem : uint8_t {
    ItemFormat = 1, ItemCellKind, ItemRows, ItemColumns, ItemRawMin, ItemRawMax, ItemSpacingX, ItemSpacingY, ItemZFactor,
    ItemOriginX, ItemOriginY, ItemZOffset, ItemShortName, ItemName, HeaderEnd = '<',
};

// --- packing -------------------------------------------------------------------------------------

template <class T>
void Append(std::string& bytes, T value) { bytes.append(BytesOf(value)); }

std::string PackedHeader(const TReliefHeader& header)
{
    std::string out;
    const auto item = [&](TPackedItem code, auto value, bool always) {
        if (!always && value == 0) return;
        Append(out, code);
        Append(out, value);
    };
    const auto text = [&](TPackedItem code, const auto& value) {
        if (!value.empty()) (out += char(code)) += char(value.size()), out += std::string_view(value);
    };
    item(ItemFormat, uint16_t(header.Format), false);
    item(ItemCellKind, uint16_t(header.CellKind), false);
    item(ItemRows, uint16_t(header.Rows), true);
    item(ItemColumns, uint16_t(header.Columns), true);
    item(ItemRawMin, int16_t(header.RawMin), false);
    item(ItemRawMax, int16_t(header.RawMax), true);
    item(ItemSpacingX, float(header.SpacingX), true);
    item(ItemSpacingY, float(header.SpacingY), true);
    item(ItemZFactor, float(header.ZFactor), true);
    item(ItemOriginX, float(header.OriginX), false);
    item(ItemOriginY, float(header.OriginY), false);
    item(ItemZOffset, float(header.ZOffset), false);
    text(ItemShortName, header.ShortName);
    text(ItemName, header.Name);
    return out += char(HeaderEnd);
}

struct TRun { uint8_t kind = AbsoluteCell; size_t length = 1; };

// Equal cells make an equal run. A run of small differences may hold single equal cells, and ends before two of them.
TRun RunAt(std::span<const int16_t> cells, size_t start)
{
    size_t length = 0, equal = 0;
    bool differs = false;
    for (size_t i = start; i < cells.size() && length < LongestRun; i++) {
        const int delta = cells[i] - cells[i - 1];
        if (std::abs(delta) > 127) break;
        if (delta == 0 && differs && equal > 0) {
            length -= equal;
            break;
        }
        if (delta != 0 && !differs && length > 0) break;
        if (delta != 0) differs = true;
        equal = delta == 0 ? equal + 1 : 0;
        length++;
    }
    if (length == 0) return {};
    return {differs ? DeltaRun : EqualRun, length};
}

std::string PackedRow(std::span<const int16_t> cells)
{
    std::string out;
    Append(out, CodedRow);
    Append(out, cells[0]);
    for (size_t i = 1; i < cells.size();) {
        const TRun run = RunAt(cells, i);
        if (run.kind == AbsoluteCell) {
            Append(out, AbsoluteCell);
            Append(out, cells[i]);
        }
        else Append(out, uint8_t(run.kind + run.length - 1));
        if (run.kind == DeltaRun)
            for (size_t k = i; k < i + run.length; k++) Append(out, int8_t(cells[k] - cells[k - 1]));
        i += run.length;
    }
    const auto raw = BytesOf(cells);
    return out.size() > raw.size() ? char(RawRow) + std::string(raw) : out;
}

// --- unpacking -----------------------------------------------------------------------------------

TReliefHeader ReadPackedHeader(TByteReader& in)
{
    TReliefHeader header{.Format = 0};
    while (!in.failed) {
        switch (Read<uint8_t>(in)) {
        case ItemFormat: header.Format = uint8_t(Read<uint16_t>(in)); break;
        case ItemCellKind: header.CellKind = uint8_t(Read<uint16_t>(in)); break;
        case ItemRows: header.Rows = Read<uint16_t>(in); break;
        case ItemColumns: header.Columns = Read<uint16_t>(in); break;
        case ItemRawMin: header.RawMin = Read<int16_t>(in); break;
        case ItemRawMax: header.RawMax = Read<int16_t>(in); break;
        case ItemSpacingX: header.SpacingX = Read<float>(in); break;
        case ItemSpacingY: header.SpacingY = Read<float>(in); break;
        case ItemZFactor: header.ZFactor = Read<float>(in); break;
        case ItemOriginX: header.OriginX = Read<float>(in); break;
        case ItemOriginY: header.OriginY = Read<float>(in); break;
        case ItemZOffset: header.ZOffset = Read<float>(in); break;
        case ItemShortName: header.ShortName = ReadBytes(in, Read<uint8_t>(in)); break;
        case ItemName: header.Name = ReadBytes(in, Read<uint8_t>(in)); break;
        case HeaderEnd: return header;
        default:                           // no item: the rows begin without the end mark
            if (!in.failed) in.position--;
            return header;
        }
    }
    return header;
}

bool ReadCodedRow(TByteReader& in, std::span<int16_t> cells)
{
    int16_t height = Read<int16_t>(in);
    size_t filled = 0;
    const auto put = [&] { if (filled < cells.size()) cells[filled++] = height; };
    put();
    while (filled < cells.size()) {
        const uint8_t code = Read<uint8_t>(in), count = (code & 63) + 1;
        if (in.failed || code == CodedRow || code == RawRow || code == SameRow) return false;
        if (code >= UnusedCodes) continue;
        if (code < DeltaRun) {
            height = Read<int16_t>(in);
            put();
            continue;
        }
        for (int i = 0; i < count; i++) {
            if (code < EqualRun) height = int16_t(height + Read<int8_t>(in));
            put();
        }
    }
    return !in.failed;
}

void FindRange(TPackedRows rows, TReliefHeader& header)
{
    header.CellKind = CellsInt16;
    header.RawMin = 32767;
    header.RawMax = -32767;
    for (int row = 0; row < header.Rows && NextPackedRow(rows); row++)
        for (const int16_t cell : rows.cells) {
            if (cell > EmptyCell) header.RawMin = std::min<int16_t>(+header.RawMin, cell);
            header.RawMax = std::max<int16_t>(+header.RawMax, cell);
        }
}

// No grid holds more than 2 GB; and a file that hasn't even a byte for each row isn't filled up to a large one.
bool IsBelievable(const TPackedRows& rows)
{
    const int64_t cells = int64_t(rows.header.Rows) * rows.header.Columns;
    return cells <= (Remaining(rows.in) < rows.header.Rows ? 1 << 24 : 1 << 30);
}

}  // namespace

TPackedRows BeginPackedRows(std::string_view bytes)
{
    TPackedRows rows{{bytes}, {}, {}};
    rows.header = ReadPackedHeader(rows.in);
    CheckReliefHeader(rows.header);
    rows.cells.assign(rows.header.Columns, EmptyCell);
    return rows;
}

bool NextPackedRow(TPackedRows& rows)
{
    if (rows.cells.empty()) return false;
    const uint8_t kind = Read<uint8_t>(rows.in);
    if (rows.in.failed) return false;
    if (kind == SameRow) return true;
    if (kind == CodedRow) return ReadCodedRow(rows.in, rows.cells);
    if (kind != RawRow) return false;
    const auto raw = ReadBytes(rows.in, rows.cells.size() * sizeof(int16_t));
    if (!raw.empty()) std::memcpy(rows.cells.data(), raw.data(), raw.size());
    return !rows.in.failed;
}

bool ReadHrpRelief(std::string_view packedFile, std::string_view reliefFile)
{
    std::string bytes;
    if (!CheckIOResult(ReadAll(packedFile, bytes), ErrorReset, " -> Reset()", packedFile)) return false;
    TPackedRows rows = BeginPackedRows(bytes);
    if (!IsBelievable(rows)) {
        InfoBox(GetProgramText(6305));
        return Fail(ErrorAborted);
    }
    if (rows.header.CellKind == CellsInt16RangeUnknown) FindRange(rows, rows.header);

    auto out = WriteNewFile(reliefFile);
    Put(out, rows.header);
    int read = 0;
    for (int row = 0; row < rows.header.Rows; row++) {
        if (EscPressed()) return false;
        if (read == row && NextPackedRow(rows)) read++;
        else if (read == 0) break;
        else std::ranges::fill(rows.cells, EmptyCell);
        Put(out, BytesOf(rows.cells));
    }
    if (read == 0 || read < rows.header.Rows) InfoBox(GetProgramText(MessageIncomplete));
    return read == 0 ? Fail(ErrorAborted) : FinishFile(out, false);
}

bool WritePackedRelief(std::string_view reliefFile, std::string_view packedFile)
{
    TRecordFile in;
    TReliefHeader header;
    AssignLogged(in, reliefFile);
    if (!ResetLogged(in, 1, ModeRead)) return false;
    if (BlockReadLogged(in, &header, sizeof header) < int(sizeof header)) return Fail(ErrorBlockRead);
    CheckReliefHeader(header);
    header.Format = 2;

    auto out = WriteNewFile(packedFile);
    Put(out, PackedHeader(header));
    std::vector<int16_t> cells(header.Columns), above;
    ProgressStartIfOn(header.Rows);
    for (int row = 0; row < header.Rows && !cells.empty(); row++) {
        const int size = int(cells.size() * sizeof(int16_t));
        if (BlockReadLogged(in, cells.data(), size) < size) return Fail(ErrorBlockRead);
        Put(out, cells == above ? std::string(1, char(SameRow)) : PackedRow(cells));
        above = cells;
        ProgressUpdate(row + 1);
        if (EscPressed()) return false;
    }
    return FinishFile(out);
}
