#include "formats/wmf.h"

#include <algorithm>

#include "formats/pen.h"
#include "formats/reading_progress.h"
#include "services/byte_reader.h"

namespace {

constexpr int UnitsPerInch = 600;
constexpr double MillimetresPerUnit = MillimetresPerInch / UnitsPerInch;

enum TWmfFunction : uint16_t { WmfEnd = 0, WmfWindowOrigin = 0x020B, WmfWindowSize = 0x020C, WmfPolygon = 0x0324, WmfPolyline = 0x0325, WmfPolygons = 0x0538 };

constexpr struct TPassedFunction { uint16_t function; TImportNotice notice; std::string_view name; } PassedFunctions[] = {
    {0x0213, NoticeElements, "LINETO"}, {0x041B, NoticeElements, "RECTANGLE"}, {0x061C, NoticeElements, "ROUNDRECT"},
    {0x0418, NoticeElements, "ELLIPSE"}, {0x0817, NoticeElements, "ARC"}, {0x081A, NoticeElements, "PIE"}, {0x0830, NoticeElements, "CHORD"},
    {0x0940, NoticeElements, "BITMAP"}, {0x0B41, NoticeElements, "BITMAP"}, {0x0F43, NoticeElements, "BITMAP"}, {0x0D33, NoticeElements, "BITMAP"},
    {0x0521, NoticeTexts, "TEXTOUT"}, {0x0A32, NoticeTexts, "EXTTEXTOUT"},
};

#pragma pack(push, 1)
struct TWmfPlaceableHeader {
    uint8_t keyAndBox[14];
    uint16_t unitsPerInch;
    uint8_t reserved[6];
};
struct TWmfRecordHead {
    uint32_t words;                           // with these three
    uint16_t function;
};
struct TWmfPoint { int16_t x, y; };
#pragma pack(pop)

struct TWmfReader {
    TPen pen;
    TImportNotices notices;
    int windowTop = 0, windowHeight = 0;

    // In a window of positive height y grows downwards, and letters would be cut as their mirror image.
    TPlanePoint place(TWmfPoint p) const
    {
        return TPlanePoint{double(p.x), double(windowHeight > 0 ? 2 * windowTop + windowHeight - p.y : p.y)} * MillimetresPerUnit;
    }
};

int ReadHeaders(TByteReader& in)              // returns the units of an inch, as the file has them
{
    constexpr size_t wordsRead = 2;
    auto ahead = in;
    const int units = Read<uint16_t>(ahead) > 2 ? Read<TWmfPlaceableHeader>(in).unitsPerInch : UnitsPerInch;
    Read<uint16_t>(in);                       // in memory or on disk
    const size_t words = Read<uint16_t>(in);
    ReadBytes(in, 2 * (words - wordsRead));
    return units > 0 ? units : UnitsPerInch;
}

void ReadFigure(TWmfReader& wmf, TByteReader& in, int points, bool closed)
{
    in.failed = in.failed || Remaining(in) < size_t(points) * sizeof(TWmfPoint);
    if (points == 0 || in.failed) return;
    const auto start = wmf.place(Read<TWmfPoint>(in));
    wmf.pen.moveTo(start);
    for (int i = 1; i < points; i++) wmf.pen.lineTo(wmf.place(Read<TWmfPoint>(in)));
    if (closed && !SamePlace(wmf.pen.at(), start)) wmf.pen.lineTo(start);
}

void ReadPolygons(TWmfReader& wmf, TByteReader& in)
{
    TByteReader counts{ReadBytes(in, Read<uint16_t>(in) * sizeof(uint16_t))};
    while (Remaining(counts) > 0) ReadFigure(wmf, in, Read<uint16_t>(counts), true);
}

void ReadRecord(TWmfReader& wmf, int function, TByteReader& in)
{
    switch (function) {
    case WmfWindowOrigin: wmf.windowTop = Read<int16_t>(in); break;        // y comes first in these two
    case WmfWindowSize: wmf.windowHeight = Read<int16_t>(in); break;
    case WmfPolygon: case WmfPolyline: ReadFigure(wmf, in, Read<uint16_t>(in), function == WmfPolygon); break;
    case WmfPolygons: ReadPolygons(wmf, in); break;
    default: break;
    }
    const auto* passed = std::ranges::find(PassedFunctions, function, &TPassedFunction::function);
    if (passed != std::end(PassedFunctions)) wmf.notices.add(passed->notice, passed->name);
}

}  // namespace

TImported ReadWmf(std::string_view bytes)
{
    TWmfReader wmf;
    TByteReader in{bytes};
    const int units = ReadHeaders(in);
    for (size_t step = 0; !in.failed && ReadingGoesOn(step, bytes.substr(in.position)); step++) {
        const auto head = Read<TWmfRecordHead>(in);
        if (head.function == WmfEnd) break;
        TByteReader parameters{ReadBytes(in, 2 * size_t(head.words) - sizeof head)};       // too few words wrap round and fail
        ReadRecord(wmf, head.function, parameters);
        in.failed = in.failed || parameters.failed;
    }
    return {.records = wmf.pen.finish(), .fault = in.failed ? FaultAt(MessageIncomplete, 0) : "", .warning = wmf.notices.text(),
            .unit = {"", double(UnitsPerInch) / units}};
}

void ImportWmf() { ImportFile(".WMF", 0, ReadWmf); }
