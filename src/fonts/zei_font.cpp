#include "fonts/zei_font.h"

#include <algorithm>
#include <cmath>

#include "fonts/glyph_shapes.h"
#include "services/byte_reader.h"
#include "services/whole_files.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

namespace {

constexpr int SlotCount = 100;
constexpr char Draws = 'E', Moves = 'A', Clockwise = 'i';

enum TZeiType : uint8_t {
    ZeiRelative = 1, ZeiAbsolute = 2, ZeiArc = 3, ZeiNothing = 4, ZeiCircle = 21, ZeiRectangle = 22,
    ZeiValue = 24, ZeiCurveBegins = 26, ZeiCurveEnds = 27, ZeiStep = 101,
};

#pragma pack(push, 1)
struct TZeiEntry {
    uint8_t reserved = 0, widthHundredths = 0;
    uint16_t widthUnits = 0, offset = 0;      // the next entry's offset ends the character
};
struct TZeiHeader {
    TText<20> mark = "ubu 86            20";
    TZeiEntry entries[SlotCount + 1];
};
#pragma pack(pop)
static_assert(sizeof(TZeiHeader) == 627);

// A number is a whole part and a byte of hundredths, which has 100 added when it is negative. Either may come first.
enum TPartOrder { WholeFirst, HundredthsFirst };

// --- reading -------------------------------------------------------------------------------------

float ReadNumber(TByteReader& in, TPartOrder order = WholeFirst)
{
    int hundredths = order == HundredthsFirst ? Read<uint8_t>(in) : 0;
    const int whole = Read<uint16_t>(in);
    if (order == WholeFirst) hundredths = Read<uint8_t>(in);
    return float(hundredths < 100 ? whole + hundredths / 100.0 : -(whole + (hundredths - 100) / 100.0));
}

class TCharacterReader {
public:
    bool ReadAll(std::string_view bytes);     // false: it ends with a record that means nothing
    TVectorArray records{{KindContour, 0, 0, 0}};

private:
    bool TakeRecord(TByteReader& in);
    void Add(uint8_t kind, float x, float y);
    void TakePoint(TByteReader& in, bool relative);
    void TakeArc(TByteReader& in);
    void TakeStep(TByteReader& in);
    void TakeCircle(TByteReader& in);
    void TakeRectangle(TByteReader& in);

    double penX = 0, penY = 0, penZ = 0;
    int curvePoints = -1;                     // so far; outside of a curve below 0
};

void TCharacterReader::Add(uint8_t kind, float x, float y)
{
    const auto last = records.back();
    if (kind == KindContour && last.kind == KindContour) records.pop_back();
    else if (kind == last.kind && x == last.x && y == last.y) return;
    records.push_back({kind, x, y, 0});
}

void TCharacterReader::TakePoint(TByteReader& in, bool relative)
{
    penX = ReadNumber(in) + (relative ? penX : 0);
    const bool draws = Read<char>(in) == Draws;
    penY = ReadNumber(in) + (relative ? penY : 0);
    if (!relative) penZ = 0;                  // where a flat line lies the file doesn't say
    if (curvePoints < 0 || relative) return Add(draws ? KindPoint : KindContour, float(penX), float(penY));
    Add(curvePoints++ == 0 ? KindCurveEnd : KindCurvePoint, float(penX), float(penY));
}

void TCharacterReader::TakeArc(TByteReader& in)
{
    const double radius = ReadNumber(in), start = ReadNumber(in, HundredthsFirst) * Degree, sweep = ReadNumber(in) * Degree;
    if (std::abs(sweep) > 4 * Pi) in.failed = true;
    records.push_back({KindArc, float(radius), float(std::fmod(start, 2 * Pi)), float(sweep)});
    penX += radius * (std::cos(start + sweep) - std::cos(start));
    penY += radius * (std::sin(start + sweep) - std::sin(start));
}

void TCharacterReader::TakeStep(TByteReader& in)
{
    penX += ReadNumber(in);
    penY += ReadNumber(in, HundredthsFirst);
    penZ += ReadNumber(in);
    records.push_back({KindLine, float(penX), float(penY), float(penZ)});
}

void TCharacterReader::TakeCircle(TByteReader& in)
{
    const float radius = ReadNumber(in);
    Add(KindContour, float(penX) + radius, float(penY));
    records.push_back({KindArc, radius, 0, float(2 * Pi)});
    Add(KindContour, float(penX), float(penY));
}

void TCharacterReader::TakeRectangle(TByteReader& in)
{
    const float width = ReadNumber(in);
    Read<uint8_t>(in);
    const float height = ReadNumber(in), left = float(penX) - width / 2, bottom = float(penY) - height / 2, right = left + width, top = bottom + height;
    const bool clockwise = Read<char>(in) == Clockwise;
    Add(KindContour, left, bottom);
    Add(KindPoint, clockwise ? left : right, clockwise ? top : bottom);
    Add(KindPoint, right, top);
    Add(KindPoint, clockwise ? right : left, clockwise ? bottom : top);
    Add(KindPoint, left, bottom);
    Add(KindContour, float(penX), float(penY));
}

bool TCharacterReader::TakeRecord(TByteReader& in)
{
    switch (const auto type = Read<uint8_t>(in)) {
    case ZeiRelative: case ZeiAbsolute: TakePoint(in, type == ZeiRelative); break;
    case ZeiArc: TakeArc(in); break;
    case ZeiStep: TakeStep(in); break;
    case ZeiCircle: TakeCircle(in); break;
    case ZeiRectangle: TakeRectangle(in); break;
    case ZeiCurveBegins: curvePoints = 0; break;
    case ZeiCurveEnds:
        if (curvePoints > 0 && records.back().kind == KindCurvePoint) records.back().kind = KindCurveEnd;
        curvePoints = -1;
        break;
    case ZeiNothing: case ZeiValue: break;
    default: return false;
    }
    return !in.failed;
}

bool TCharacterReader::ReadAll(std::string_view bytes)
{
    bool understood = true;
    for (TByteReader in{bytes}; understood && Remaining(in) > 0;) {
        const size_t length = Read<uint8_t>(in), before = records.size();
        if (length == 0) continue;
        TByteReader record{ReadBytes(in, length - 1)};
        understood = TakeRecord(record);
        if (!understood) records.resize(std::min(before, records.size()));
    }
    if (records.back().kind == KindContour) records.pop_back();
    return understood;
}

// --- writing -------------------------------------------------------------------------------------

class TDrawingWriter {
public:
    void Take(const TVectorRecord& record);
    std::optional<std::vector<std::string>> Finish();

private:
    // In bytes: from the first on a contour begins the next file, from the second on a line does. No file is read beyond the third.
    static constexpr size_t NearlyFull = 40000, Full = 45000, LongestFile = 50000, MostFiles = 99;
    std::string Number(double value, TPartOrder order = WholeFirst);
    void Put(TZeiType type, const std::string& body);
    void PutPoint(const TVectorRecord& point, char letter);
    void PutStep(const TVectorRecord& point);
    void PutArc(const TVectorRecord& arc);
    void EndFile();

    std::vector<std::string> files;
    std::string data;
    double penX = 0, penY = 0, penZ = 0;      // as a reader will have them, so that steps don't add up their roundings
    TVectorRecord place;                      // in the drawing
    float flyingHeight = 0, flatDepth = 0;    // of the tool path
    bool inCurve = false, tooLarge = false;
};

// Cut, not rounded; but 0.29 is meant, even where a float is a hair less.
double InHundredths(double value) { return std::trunc(value * 100 * (1 + 1e-7)) / 100; }

std::string TDrawingWriter::Number(double value, TPartOrder order)
{
    constexpr double largest = 65535.99;
    if (!(std::abs(value) <= largest)) tooLarge = true;
    const long size = tooLarge ? 0 : std::lround(std::abs(value) * 100), whole = size / 100;
    const std::string wholePart{char(whole & 255), char(whole >> 8)};
    const char hundredths = char(size % 100 + (value < 0 ? 100 : 0));
    return order == WholeFirst ? wholePart + hundredths : hundredths + wholePart;
}

void TDrawingWriter::Put(TZeiType type, const std::string& body)
{
    const char length = char(body.size() + 3);
    data += std::string{length, char(type)} + body + length;
}

void TDrawingWriter::PutPoint(const TVectorRecord& point, char letter)
{
    place = point;
    penX = InHundredths(point.x);
    penY = InHundredths(point.y);
    penZ = letter == Draws ? flatDepth : 0;
    Put(ZeiAbsolute, Number(penX) + letter + Number(penY));
}

void TDrawingWriter::PutStep(const TVectorRecord& point)
{
    const auto stepTo = [](double& pen, double target) {
        const double step = std::round((target - pen) * 100) / 100;
        pen += step;
        return step;
    };
    place = point;
    Put(ZeiStep, Number(stepTo(penX, point.x)) + Number(stepTo(penY, point.y), HundredthsFirst) + Number(stepTo(penZ, point.z + flyingHeight)));
}

// Each arc begins where the last one ended, so their cut numbers add up until a point follows.
void TDrawingWriter::PutArc(const TVectorRecord& arc)
{
    constexpr char arcMark = 101;
    constexpr double largestDrift = 0.02;
    const auto degrees = [](float radians) { return InHundredths(radians / Degree); };
    const TArc written{InHundredths(arc.x), degrees(arc.y) * Degree, degrees(arc.z) * Degree};
    Put(ZeiArc, Number(written.radius) + Number(degrees(arc.y), HundredthsFirst) + Number(degrees(arc.z)) + arcMark);
    penX += written.radius * (std::cos(written.start + written.sweep) - std::cos(written.start));
    penY += written.radius * (std::sin(written.start + written.sweep) - std::sin(written.start));
    place = ArcEndPoint(place, {arc.x, arc.y, arc.z});
    if (std::hypot(place.x - penX, place.y - penY) > largestDrift) PutPoint(place, Draws);
}

void TDrawingWriter::EndFile()
{
    TZeiHeader header;
    for (int slot = ZeiDrawingCharacter - FirstGlyph + 1; slot <= SlotCount; slot++) header.entries[slot].offset = uint16_t(data.size());
    files.push_back(std::string(BytesOf(header)) + data + '\0');
    tooLarge = tooLarge || files.back().size() > LongestFile || files.size() > MostFiles;
    data.clear();
}

void TDrawingWriter::Take(const TVectorRecord& r)
{
    switch (r.kind) {
    case KindContour:
        if (data.size() >= NearlyFull) EndFile();
        return PutPoint(r, Moves);
    case KindPoint: case KindLine: case KindArc:
        r.kind == KindArc ? PutArc(r) : r.kind == KindLine ? PutStep(r) : PutPoint(r, Draws);
        if (data.size() <= Full) return;
        EndFile();
        PutPoint(place, Moves);
        if (r.kind == KindLine) PutStep(r);
        return;
    case KindCurveEnd:
        if (!inCurve) Put(ZeiCurveBegins, Number(10.02));
        PutPoint(r, Draws);
        if (inCurve) Put(ZeiCurveEnds, "");
        inCurve = !inCurve;
        return;
    case KindCurvePoint: return PutPoint(r, Draws);
    case KindToolDepths:
        flyingHeight = r.z;
        flatDepth = r.y + r.z;
        [[fallthrough]];
    case KindOldToolDepths: return Put(ZeiValue, std::string(1, char(std::clamp(std::lround(r.x), 0L, 255L))));
    }
}

std::optional<std::vector<std::string>> TDrawingWriter::Finish()
{
    if (!data.empty()) EndFile();
    if (tooLarge) return {};
    return files;
}

}  // namespace

TImportedFont LoadZeiTable(std::string_view bytes)
{
    TImportedFont font;
    TByteReader in{bytes};
    const auto header = Read<TZeiHeader>(in);
    font.damaged = in.failed;
    const auto data = ReadBytes(in, Remaining(in));
    for (int slot = 0; slot < SlotCount && !in.failed; slot++) {
        const auto entry = header.entries[slot];
        const size_t end = header.entries[slot + 1].offset;
        auto& glyph = font.glyphs[FirstGlyph + slot];
        glyph.width = float(entry.widthUnits) + float(entry.widthHundredths) / 100;
        if (entry.offset >= end) continue;
        TCharacterReader reader;
        if (!reader.ReadAll(data.substr(std::min<size_t>(entry.offset, data.size()), end - entry.offset)) || end > data.size()) font.damaged = true;
        glyph.records = std::move(reader.records);
    }
    return font;
}

TImportedFont FontOfZei(std::string_view bytes)
{
    constexpr size_t firstLeftOut = 128;
    auto font = LoadZeiTable(bytes);
    std::fill(font.glyphs.begin() + firstLeftOut, font.glyphs.end(), TImportedGlyph{});
    for (auto& glyph : font.glyphs) {
        for (auto& r : glyph.records)
            if (r.kind == KindLine) r = {KindPoint, r.x, r.y, 0};
        NormaliseGlyph(glyph.records);
    }
    return font;
}

std::string ImportFontFromZei() { return ImportFontFile(".ZEI", FontOfZei); }

std::optional<std::vector<std::string>> BuildZeiFromVectors(const TVectorArray& records)
{
    TDrawingWriter writer;
    for (const auto& r : records) writer.Take(r);
    return writer.Finish();
}
