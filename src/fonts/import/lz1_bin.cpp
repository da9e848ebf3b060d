#include "fonts/import/lz1_bin.h"

#include <cmath>

#include "fonts/glyph_shapes.h"
#include "services/byte_reader.h"

namespace {

// --- LZ1 -----------------------------------------------------------------------------------------

#pragma pack(push, 1)
struct TLz1Entry {
    uint16_t code, reserved2;
    int32_t firstRecord, reserved8, records, reserved16;  // counted from 1
};
#pragma pack(pop)
static_assert(sizeof(TLz1Entry) == 20);

// False: some of it is left out.
bool ReadLz1Glyph(std::string_view records, const TLz1Entry& entry, TVectorArray& glyph)
{
    constexpr int curvePoint = 14, curveEnd = 15, mostRecords = 20000;
    constexpr float farthest = 10000;
    if (entry.firstRecord < 1 || entry.records < 0 || entry.records > mostRecords) return false;
    TByteReader in{records};
    ReadBytes(in, size_t(entry.firstRecord - 1) * sizeof(TVectorRecord));
    for (int i = 0; i < entry.records && !in.failed; i++) {
        const auto r = Read<TVectorRecord>(in);
        const bool known = r.kind == KindPoint || r.kind == KindContour || r.kind == curvePoint || r.kind == curveEnd;
        const uint8_t kind = r.kind == curvePoint ? uint8_t(KindCurvePoint) : r.kind == curveEnd ? KindCurveEnd : r.kind;
        if (known && std::abs(r.x) < farthest && std::abs(r.y) < farthest) glyph.push_back({kind, r.x, r.y, 0});
    }
    return std::ssize(glyph) == entry.records;
}

// --- BIN -----------------------------------------------------------------------------------------

constexpr size_t BinOffsetsAt = 1024, BinHeaderSize = 2560, LongestBinProgram = 4000;
constexpr float UnitsOfCoordinate = 0.0016658065f, UnitsOfRadius = 0.00083287578f, RadiansOfAngle = 6.0178952608764485e-06f;

int32_t ReadUnsigned(TByteReader& in, int bytes)
{
    int32_t value = 0;
    for (int i = 0; i < bytes; i++) value = value * 128 + (Read<uint8_t>(in) & 127);
    return value;
}

float ReadSigned(TByteReader& in, int bytes)  // the highest bit is the sign
{
    const int32_t value = ReadUnsigned(in, bytes), sign = 1 << (7 * bytes - 1);
    return float(value & sign ? sign - value : value);
}

TVectorRecord ReadBinPoint(TByteReader& in, uint8_t kind) { return {kind, ReadSigned(in, 2) * UnitsOfCoordinate, ReadSigned(in, 2) * UnitsOfCoordinate, 0}; }

TVectorRecord ReadBinArc(TByteReader& in)
{
    const float start = ReadSigned(in, 3) * RadiansOfAngle, sweep = ReadSigned(in, 3) * RadiansOfAngle;
    return {KindArc, float(ReadUnsigned(in, 3)) * UnitsOfRadius, start, sweep};
}

// False: it has no end, or commands that mean nothing.
bool ReadBinGlyph(std::string_view program, TImportedGlyph& glyph)
{
    bool understood = true;
    for (TByteReader in{program};;) {
        const auto command = Read<uint8_t>(in);
        TVectorRecord record;
        switch (command) {
        case 'M': record = ReadBinPoint(in, KindContour); break;
        case 'D': record = ReadBinPoint(in, KindPoint); break;
        case 'W': record = ReadBinArc(in); break;
        case 'N': Read<uint8_t>(in); break;
        case 'E':
            glyph.width = ReadBinPoint(in, KindEmpty).x;
            return understood && !in.failed;
        default: understood = understood && command >= 128;
        }
        if (in.failed) return false;
        if (record.kind != KindEmpty) glyph.records.push_back(record);
    }
}

}  // namespace

TImportedFont ReadLz1Font(std::string_view bytes)
{
    constexpr int mostCharacters = 256;
    constexpr float widthOfBlank = 3;
    TImportedFont font;
    TByteReader in{bytes};
    const auto count = Read<int32_t>(in);
    if (count < 0 || count > mostCharacters) return font;
    TByteReader directory{ReadBytes(in, size_t(count) * sizeof(TLz1Entry))};
    const auto records = ReadBytes(in, Remaining(in));
    while (Remaining(directory) > 0) {
        const auto entry = Read<TLz1Entry>(directory);
        if (entry.code < FirstGlyph || entry.code > LastGlyph || entry.records == 0) continue;
        auto& glyph = font.glyphs[entry.code];
        if (!glyph.records.empty()) continue;
        if (!ReadLz1Glyph(records, entry, glyph.records)) font.damaged = true;
        glyph.width = GlyphExtents(glyph.records).max.x;
    }
    font.glyphs[' '].width = widthOfBlank;
    return font;
}

TImportedFont ReadBinFont(std::string_view bytes, TBinVariant variant)
{
    constexpr std::string_view neverImported = "\"#<>^";
    TImportedFont font;
    if (bytes.size() < BinHeaderSize) return font;
    const int shift = variant == BinControlCodes ? FirstGlyph : 0, last = variant == BinControlCodes ? 2 * FirstGlyph - 1 : LastGlyph;
    for (int code = FirstGlyph; code <= last; code++) {
        TByteReader table{bytes, BinOffsetsAt + size_t(code - shift) * sizeof(int32_t)};
        const auto offset = Read<int32_t>(table);
        if (offset <= 0 || neverImported.find(char(code - shift)) != std::string_view::npos) continue;
        auto& glyph = font.glyphs[code];
        const size_t start = std::min(BinHeaderSize + size_t(offset), bytes.size());
        if (!ReadBinGlyph(bytes.substr(start, LongestBinProgram), glyph)) font.damaged = true;
        const float drawn = NormaliseGlyph(glyph.records);
        if (code != ' ') glyph.width = drawn;
    }
    return font;
}

std::string ImportLz1Font() { return ImportFontFile(".LZ1", ReadLz1Font); }

std::string ImportBinFont(TBinVariant variant)
{
    return ImportFontFile(".BIN", [&](std::string_view bytes) { return ReadBinFont(bytes, variant); });
}
