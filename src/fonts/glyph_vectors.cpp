#include "fonts/glyph_vectors.h"

#include <algorithm>
#include <cmath>

#include "fonts/hze_font.h"
#include "services/byte_reader.h"
#include "services/whole_files.h"

namespace {

enum TOperation : uint8_t {
    ArcLeft = 8,                              // counter-clockwise, in hundredths
    ArcRight = 9,
    FirstLong = 119,                          // 119 to 127: points in floats, other operations in hundredths
    LastLong = 127,
    RawRecord = 128,
};

constexpr uint8_t KindOfLong[] = {            // from FirstLong on
    KindSplineEnd, KindSplineControl, KindCurvePoint, KindCurveEnd, KindBezierEnd, KindSecondControl, KindFirstControl, KindContour, KindPoint,
};

constexpr float LargestNumber = 100000;
constexpr float LargestAngle = 16;            // radians; the short form holds up to 655 degrees

float Plausible(float value, float limit, int& damaged)
{
    if (std::abs(value) <= limit) return value;
    damaged++;                                // not a number, too
    return 0;
}

float Hundredths(int value) { return float(value) / 100; }
float RadiansOfHundredths(int hundredths) { return float(hundredths / 100.0 * (3.14159265358979323846 / 180)); }

bool IsPointKind(int kind) { return std::ranges::find(KindOfLong, kind) != std::end(KindOfLong); }

template <class T>
void Put(std::string& out, T value) { out.append(BytesOf(value)); }

// False at the end of the program.
bool ReadRecord(TByteReader& in, TVectorRecord& record, int& damaged)
{
    const auto operation = Read<uint8_t>(in);
    if (operation == ArcLeft || operation == ArcRight) {
        const auto radius = Read<uint16_t>(in), start = Read<uint16_t>(in), sweep = Read<uint16_t>(in);
        record = {KindArc, Hundredths(radius), RadiansOfHundredths(start), RadiansOfHundredths(operation == ArcLeft ? sweep : -int(sweep))};
    } else if (operation == KindArc) {
        const float radius = Read<float>(in), start = Read<float>(in), sweep = Read<float>(in);
        record = {KindArc, Plausible(radius, LargestNumber, damaged), Plausible(start, LargestAngle, damaged), Plausible(sweep, LargestAngle, damaged)};
    } else if (operation >= FirstLong && operation <= LastLong) {
        const float x = Read<float>(in), y = Read<float>(in);
        record = {KindOfLong[operation - FirstLong], Plausible(x, LargestNumber, damaged), Plausible(y, LargestNumber, damaged), 0};
    } else if (IsPointKind(operation) || operation == RawRecord) {
        const auto x = Read<int16_t>(in), y = Read<int16_t>(in);
        record = {operation, Hundredths(x), Hundredths(y), 0};
    } else {
        return false;
    }
    return !in.failed;
}

uint8_t LongOperation(int kind)
{
    for (int i = 0; i <= LastLong - FirstLong; i++)
        if (KindOfLong[i] == kind || FirstLong + i == kind) return uint8_t(FirstLong + i);
    return 0;
}

}  // namespace

TGlyphRecords RecordsOfProgram(std::string_view program)
{
    TGlyphRecords glyph;
    TByteReader in{program};
    TVectorRecord record;
    while (Remaining(in) > 0 && ReadRecord(in, record, glyph.damaged)) glyph.records.push_back(record);
    return glyph;
}

std::string ProgramOfRecords(const TVectorArray& records)
{
    std::string program;
    for (const TVectorRecord record : records) {
        if (record.kind == KindArc) {
            Put(program, record);             // the same bytes: the kind and three floats
        } else if (record.kind == RawRecord) {
            Put(program, record.kind);
            Put(program, int16_t(std::lround(record.x * 100)));
            Put(program, int16_t(std::lround(record.y * 100)));
        } else if (const uint8_t operation = LongOperation(record.kind)) {
            Put(program, operation);
            Put(program, record.x);
            Put(program, record.y);
        }
    }
    return program;
}

TVectorArray GlyphRecords(int character) { return RecordsOfProgram(GlyphProgram(character)).records; }

void SetGlyph(int character, const TVectorArray& records, float width)
{
    if (character < FirstGlyph || character > LastGlyph) return;
    SetGlyphProgram(character, ProgramOfRecords(records));
    FontHeader.glyphs[character - FirstGlyph].width = uint16_t(std::clamp(std::lround(width * 100), 0L, 65535L));
}
