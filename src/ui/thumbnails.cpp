#include "ui/thumbnails.h"

#include <cmath>
#include <functional>

#include "platform/font.h"
#include "platform/picture.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/relief_header.h"
#include "ui/drawing.h"
#include "ui/forms/file_note.h"
#include "ui/packed_relief.h"

TThumbnailSources ThumbnailSources;

namespace {

constexpr uint32_t White = 0xFFFFFF, Ink = 0x202020, PlateEdge = 0x9DA5AD, AroundPlate = 0xEEF0F2, AxisColor = 0xB9C6D2, NoteColor = 0x707070;
constexpr int Fine = 2;                            // lines are drawn so many times larger, then averaged: that smooths them
// Bytes of files that are read whole: a wait of more than a second or so isn't worth a look.
constexpr int64_t LargestVectors = 40'000'000, LargestPicture = 100'000'000, LargestProgram = 5'000'000, LargestSolid = 49'999'999;
const std::string_view Damaged = "ERROR !!!", TooBig = "*too big*";

const TFont& SmallFont() { return FontOf(TFontFace::Sans, 14, 6); }

void DrawNote(TCanvas& canvas, std::string_view text)
{
    canvas.Text(SmallFont(), (canvas.Width() - SmallFont().TextWidth(text)) / 2, (canvas.Height() - SmallFont().height) / 2, text, NoteColor);
}

bool NoteTooBig(TCanvas& canvas)
{
    DrawNote(canvas, TooBig);
    return true;
}

void ShowPicture(TCanvas& canvas, const TCanvas& picture)            // in the middle, never enlarged
{
    const double scale = std::min({1.0, double(canvas.Width()) / picture.Width(), double(canvas.Height()) / picture.Height()});
    const int width = std::max(int(picture.Width() * scale), 1), height = std::max(int(picture.Height() * scale), 1);
    const int left = (canvas.Width() - width) / 2, top = (canvas.Height() - height) / 2;
    canvas.Stretch(picture, {0, 0, picture.Width(), picture.Height()}, {left, top, left + width, top + height});
}

std::string BytesOfFile(std::string_view file)     // without a word when it can't be read
{
    std::string bytes;
    ReadAll(file, bytes);
    return bytes;
}

// --- lines ---------------------------------------------------------------------------------------

struct TBox {
    double left = 1e20, bottom = 1e20, right = -1e20, top = -1e20;
    bool Empty() const { return right < left; }
    void Add(double x, double y)
    {
        left = std::min(left, x), right = std::max(right, x);
        bottom = std::min(bottom, y), top = std::max(top, y);
    }
    void Add(const TBox& other) { if (!other.Empty()) Add(other.left, other.bottom), Add(other.right, other.top); }
};

bool IsMove(const TVectorRecord& point)
{
    return point.kind == KindContour || point.kind == KindPenUp || point.kind == KindContour28 || point.z <= PenUpDepth;
}
bool IsPlace(const TVectorRecord& record)
{
    constexpr uint8_t places[] = {KindPoint, KindContour, KindLine, KindFirstControl, KindCurvePoint, KindPenUp, KindContour28};
    constexpr float largest = 1e9f;                // beyond that it is no coordinate; nor is what isn't a number
    return std::ranges::find(places, record.kind) != std::end(places) && std::abs(record.x) <= largest && std::abs(record.y) <= largest;
}

TBox BoxOf(std::span<const TVectorRecord> records)
{
    TBox box;
    for (const auto& record : records)
        if (IsPlace(record)) box.Add(record.x, record.y);
    return box;
}

constexpr int SizeHeight = 16;                     // of the line that tells the size

// Millimetres on a canvas. The box is in the middle, with room for its edge and, if wanted, the size below it.
class TSheet {
public:
    TSheet(TCanvas& to, const TBox& box, bool withSize) : canvas(to), large(to.Width() * Fine, (to.Height() - (withSize ? SizeHeight : 0)) * Fine)
    {
        constexpr int margin = 4 * Fine;
        const double width = std::max(box.right - box.left, 1e-5), height = std::max(box.top - box.bottom, 1e-5);
        scale = std::min((large.Width() - 2 * margin) / width, (large.Height() - 2 * margin) / height);
        left = (box.left + box.right - large.Width() / scale) / 2;
        top = (box.bottom + box.top + large.Height() / scale) / 2;
    }
    ~TSheet() { canvas.Stretch(large, {0, 0, large.Width(), large.Height()}, {0, 0, large.Width() / Fine, large.Height() / Fine}); }

    int X(double x) const { return int(std::lround((x - left) * scale)); }
    int Y(double y) const { return int(std::lround((top - y) * scale)); }

    void DrawAxes()                                // through the origin, where it shows
    {
        large.SetPen(AxisColor, TRop::Copy, 0x3333);
        if (const double x = -left * scale; x >= 0 && x < large.Width()) large.Line(int(x), 0, int(x), large.Height());
        if (const double y = top * scale; y >= 0 && y < large.Height()) large.Line(0, int(y), large.Width(), int(y));
    }

    void DrawPlate(const TBox& plate)
    {
        canvas.Fill({0, 0, canvas.Width(), canvas.Height()}, AroundPlate);
        large.Fill({0, 0, large.Width(), large.Height()}, AroundPlate);
        large.SetPen(PlateEdge, TRop::Copy, 0xFFFF, Fine);
        large.SetBrush(White);
        large.Rectangle({X(plate.left), Y(plate.top), X(plate.right) + 1, Y(plate.bottom) + 1});
    }

    void Draw(std::span<const TVectorRecord> records)
    {
        large.SetPen(Ink);
        large.SetBrush(Ink);
        TVectorRecord last;
        for (const auto& record : records) {
            if (record.kind == KindToolCorner) large.SetPen(SwapRedBlue(uint32_t(WholeOfFloat(record.z)) & 0xFFFFFF));
            if (!IsPlace(record)) continue;
            const bool hole = IsMove(last) && record.x == last.x && record.y == last.y;
            const TPixel to{X(record.x), Y(record.y)};
            last = record;
            if (IsMove(record)) large.MoveTo(to.x, to.y);
            else if (hole) large.Rectangle({to.x - Fine, to.y - Fine, to.x + Fine, to.y + Fine});     // a hole has no length, but a place
            else large.LineTo(to.x, to.y);
        }
    }

private:
    TCanvas& canvas;
    TCanvas large;
    double scale, left, top;
};

void DrawSize(TCanvas& canvas, const TBox& box)
{
    const std::string text = RealToText(0, 3, box.right - box.left) + "mm x " + RealToText(0, 3, box.top - box.bottom) + "mm";
    const int width = SmallFont().TextWidth(text);
    canvas.Text(SmallFont(), canvas.Width() - width - 4, canvas.Height() - SizeHeight, text, NoteColor);
}

template <class TRecord>
TVectorArray RecordsOf(std::string_view bytes)
{
    TVectorArray records(bytes.size() / sizeof(TRecord));
    for (size_t i = 0; i < records.size(); i++) std::memcpy(static_cast<void*>(&records[i]), bytes.data() + i * sizeof(TRecord), sizeof(TRecord));
    return records;
}

bool DrawVectors(TCanvas& canvas, const TVectorArray& records, bool withSize)
{
    const TBox box = BoxOf(records);
    if (box.Empty()) return false;
    {
        TSheet sheet(canvas, box, withSize);
        sheet.DrawAxes();
        sheet.Draw(records);
    }
    if (withSize) DrawSize(canvas, box);
    return true;
}

template <class TRecord>
bool DrawVectorFile(TCanvas& canvas, std::string_view file, bool withSize) { return DrawVectors(canvas, RecordsOf<TRecord>(BytesOfFile(file)), withSize); }

bool DrawDrawingFile(TCanvas& canvas, std::string_view file, bool withSize)
{
    const std::string bytes = BytesOfFile(file);
    TByteReader in{bytes};
    auto header = Read<TTextStoreHeader>(in);
    if (in.failed) return false;
    const bool known = header.version >= 4 && header.version <= 10;
    if (!known) header.wordSpace = 1;
    constexpr int mostLines = 5000;
    if (header.lineCount > mostLines && Remaining(in) > mostLines * sizeof(TTextLineRecord)) return NoteTooBig(canvas);

    std::vector<TTextLineRecord> lines;
    for (int i = 0; i < header.lineCount && Remaining(in) >= sizeof(TTextLineRecord); i++) lines.push_back(Read<TTextLineRecord>(in));
    const size_t start = std::min(size_t(std::max(int(header.layerSection), 0)), bytes.size());
    const size_t end = known ? std::clamp(size_t(std::max(int(header.guideSection), 0)), start, bytes.size()) : bytes.size();
    TVectorArray records = RecordsOf<TVectorRecord>(std::string_view(bytes).substr(start, end - start));
    const TVectorArray texts = ThumbnailSources.texts(header, lines);
    Append(records, texts);

    const TVectorRecord corners[] = {{KindPoint, header.plate.min.x, header.plate.min.y, 0}, {KindPoint, header.plate.max.x, header.plate.max.y, 0}};
    const TBox plate = BoxOf(corners);
    TBox all = plate;
    all.Add(BoxOf(records));
    if (all.Empty()) return false;
    {
        TSheet sheet(canvas, all, withSize);
        if (!plate.Empty()) sheet.DrawPlate(plate);
        sheet.DrawAxes();
        sheet.Draw(records);
    }
    if (withSize) DrawSize(canvas, plate.Empty() ? all : plate);
    return true;
}

struct TScratchFile {                              // what another module makes of a file; gone afterwards
    std::string name;
    ~TScratchFile() { RemoveFile(name); }
};

bool DrawSorProgram(TCanvas& canvas, std::string_view file, bool withSize)
{
    const TScratchFile vectors{"Preview.TMP"};
    if (!ThumbnailSources.sorProgram(file, vectors.name)) return false;
    return FileByteSize(vectors.name) > LargestVectors ? NoteTooBig(canvas) : DrawVectorFile<TVectorRecord>(canvas, vectors.name, withSize);
}

// --- reliefs -------------------------------------------------------------------------------------

struct TReliefRows {
    int rows = 0, columns = 0;
    float low = 0, high = 0;                       // low isn't below high: unknown
    std::function<bool(int row, std::span<float> cells)> read;     // rows come in rising order
};

// Grey by height, with light from the upper left. What lies below the lowest height is empty and stays white.
bool DrawRelief(TCanvas& canvas, TReliefRows relief)
{
    if (relief.rows < 1 || relief.columns < 1) return false;
    const double scale = std::min({1.0, double(Fine * canvas.Width()) / relief.columns, double(Fine * canvas.Height()) / relief.rows});
    const int width = std::max(int(relief.columns * scale), 1), height = std::max(int(relief.rows * scale), 1);
    std::vector<float> cells(relief.columns), seen;
    for (int y = 0; y < height; y++) {
        if (!relief.read(int(int64_t(y) * relief.rows / height), cells)) break;
        for (int x = 0; x < width; x++) seen.push_back(cells[int64_t(x) * relief.columns / width]);
    }
    if (seen.empty()) return false;
    if (!(relief.low < relief.high)) {
        constexpr float empty = -32767;
        relief.low = 1e30f, relief.high = -1e30f;
        for (const float cell : seen)
            if (cell > empty) relief.low = std::min(relief.low, cell), relief.high = std::max(relief.high, cell);
    }
    TCanvas picture(width, height);
    const float range = std::max(relief.high - relief.low, 1e-6f);
    for (size_t i = 0; i < seen.size(); i++) {
        constexpr float darkest = 40, lightest = 240, strongestLight = 70;
        if (!(seen[i] >= relief.low)) continue;
        const bool hasUpperLeft = i > size_t(width) && i % size_t(width) > 0 && seen[i - size_t(width) - 1] >= relief.low;
        const float rise = hasUpperLeft ? (seen[i] - seen[i - size_t(width) - 1]) / range * float(std::max(width, height)) : 0;
        const float grey = std::lerp(darkest, lightest, std::min((seen[i] - relief.low) / range, 1.0f)) + std::clamp(3 * rise, -strongestLight, strongestLight);
        picture.Row(0)[i] = uint32_t(grey > 0 ? std::min(grey, 250.0f) : 0) * 0x010101;
    }
    ShowPicture(canvas, picture);
    return true;
}

// Rows of a file without a look at the rest of it.
template <class TCell>
auto RowsFrom(TDiskFile& file, int64_t start, int64_t rowBytes)
{
    return [&file, start, rowBytes, cells = std::vector<TCell>()](int row, std::span<float> heights) mutable {
        cells.resize(heights.size());
        size_t count = 0;
        SeekFile(file, start + row * rowBytes);
        const size_t size = cells.size() * sizeof(TCell);
        if (ReadFile(file, {reinterpret_cast<char*>(cells.data()), size}, count) != StatusDone || count < size) return false;
        std::ranges::transform(cells, heights.begin(), [](TCell cell) { return std::isfinite(float(cell)) ? float(cell) : -1e30f; });
        return true;
    };
}

constexpr int64_t ReliefHead = 128;

struct THeadedFile {
    TDiskFile file;
    char head[ReliefHead] = {};
    bool whole = false;
};
THeadedFile OpenHeadedFile(std::string_view name)
{
    THeadedFile opened;
    size_t count = 0;
    if (OpenFile(opened.file, name, TFileAccess::Read) != StatusDone) return opened;
    opened.whole = ReadFile(opened.file, opened.head, count) == StatusDone && count == ReliefHead;
    return opened;
}

bool DrawReliefFile(TCanvas& canvas, std::string_view name, bool)
{
    auto opened = OpenHeadedFile(name);
    const auto header = std::bit_cast<TReliefHeader>(opened.head);
    const bool ranged = header.CellKind != CellsInt16RangeUnknown;
    return opened.whole && DrawRelief(canvas, {header.Rows, header.Columns, ranged ? float(header.RawMin) : 0,
        ranged ? float(header.RawMax) : 0,
                                               RowsFrom<int16_t>(opened.file, ReliefHead, header.Columns * int64_t(sizeof(int16_t)))});
}

bool DrawFloatRelief(TCanvas& canvas, std::string_view name, bool)
{
    auto opened = OpenHeadedFile(name);
    const auto header = std::bit_cast<TReliefHeader>(opened.head);
    return opened.whole && DrawRelief(canvas, {header.Rows, header.Columns, header.HeightMin, header.HeightMax,
                                               RowsFrom<float>(opened.file, ReliefHead, header.Columns * int64_t(sizeof(float)))});
}

bool DrawRlfRelief(TCanvas& canvas, std::string_view name, bool)
{
    auto opened = OpenHeadedFile(name);
    TByteReader in{{opened.head, sizeof opened.head}, 9};
    const int rows = Read<uint16_t>(in), columns = Read<uint16_t>(in);
    in.position = 29;
    const float low = Read<int16_t>(in), high = Read<int16_t>(in);
    constexpr int fewest = 2, most = 32000;
    if (!opened.whole || std::min(rows, columns) < fewest || std::max(rows, columns) > most) return false;
    return DrawRelief(canvas, {rows, columns, low, high, RowsFrom<int16_t>(opened.file, ReliefHead, (columns * 2 + 15) / 16 * 16)});
}

bool DrawPackedRelief(TCanvas& canvas, std::string_view name, bool)
{
    const std::string bytes = BytesOfFile(name);
    TPackedRows packed = BeginPackedRows(bytes);
    const auto& header = packed.header;
    const bool ranged = header.CellKind != CellsInt16RangeUnknown;
    constexpr int64_t mostCells = 200'000'000;     // no row can be skipped
    if (int64_t(header.Rows) * header.Columns > mostCells) return NoteTooBig(canvas);
    const auto read = [&packed, next = 0](int row, std::span<float> heights) mutable {
        for (; next <= row; next++)
            if (!NextPackedRow(packed)) return false;
        std::ranges::copy(packed.cells, heights.begin());
        return true;
    };
    return DrawRelief(canvas, {header.Rows, header.Columns, ranged ? float(header.RawMin) : 0, ranged ? float(header.RawMax) : 0, read});
}

bool DrawStlFile(TCanvas& canvas, std::string_view file, bool withSize)
{
    const TScratchFile relief{"Preview.HRL"};
    const auto solid = ThumbnailSources.stlRelief(file, relief.name);
    if (!solid || !withSize) return solid && DrawReliefFile(canvas, relief.name, false);
    TCanvas above(canvas.Width(), canvas.Height() - SizeHeight);
    if (!DrawReliefFile(above, relief.name, false)) return false;
    canvas.Copy(above, {0, 0, above.Width(), above.Height()}, 0, 0);
    TBox box;
    box.Add(solid->min.x, solid->min.y);
    box.Add(solid->max.x, solid->max.y);
    DrawSize(canvas, box);
    return true;
}

// --- pictures and projects -----------------------------------------------------------------------

bool DrawPictureFile(TCanvas& canvas, std::string_view file, bool)
{
    const auto [picture, tooBig] = LoadPreviewPicture(file);
    if (tooBig) return NoteTooBig(canvas);
    if (!picture.Empty()) ShowPicture(canvas, picture);
    return !picture.Empty();
}

bool DrawProjectFile(TCanvas& canvas, std::string_view file, bool)  // what the user wrote about it
{
    const std::string note = ReadFileNote(file);
    const int margin = 8;
    int y = margin;
    for (size_t at = 0; at < note.size(); y += SmallFont().height + 2) {
        const size_t end = std::min(note.find('\n', at), note.size());
        std::string line = TrimTrailingBlanks(note.substr(at, end - at));
        while (SmallFont().TextWidth(line) > canvas.Width() - 2 * margin) line.pop_back();
        canvas.Text(SmallFont(), margin, y, line, Ink);
        at = end + 1;
    }
    return true;
}

// -------------------------------------------------------------------------------------------------

struct TPainter {
    std::string_view extension;
    bool (*draw)(TCanvas&, std::string_view file, bool withSize);
    int64_t largest = INT64_MAX;                   // of any size, where only samples are read
};
constexpr TPainter Painters[] = {
    {".BMP", DrawPictureFile, LargestPicture}, {".GIF", DrawPictureFile, LargestPicture}, {".PCX", DrawPictureFile, LargestPicture},
    {".JPG", DrawPictureFile, LargestPicture}, {".JPEG", DrawPictureFile, LargestPicture},
    {".TIF", DrawPictureFile, LargestPicture}, {".TIFF", DrawPictureFile, LargestPicture},
    {".H2R", DrawVectorFile<TVectorRecord2D>, LargestVectors}, {".PLI", DrawVectorFile<TVectorRecord2D>, LargestVectors},
    {".LG1", DrawVectorFile<TVectorRecord>, LargestVectors}, {".SLD", DrawDrawingFile, LargestVectors}, {".SOR", DrawSorProgram, LargestProgram},
    {".HRP", DrawPackedRelief, LargestPicture}, {".STL", DrawStlFile, LargestSolid},
    {".HRL", DrawReliefFile}, {".HRS", DrawFloatRelief}, {".RLF", DrawRlfRelief}, {".PRO", DrawProjectFile},
};

const auto* PainterOf(std::string_view file)
{
    const auto* painter = std::ranges::find(Painters, UpperCaseGerman(SplitFileName(file).extension), [](const auto& p) { return p.extension; });
    return painter == std::end(Painters) ? nullptr : painter;
}

}  // namespace

bool HasThumbnail(std::string_view file) { return PainterOf(file); }

void DrawThumbnail(TCanvas& canvas, std::string_view file, bool withSize)
{
    const auto* painter = PainterOf(file);
    if (!painter || canvas.Empty() || !FileExistsPlain(file)) return;
    if (FileByteSize(file) > painter->largest) DrawNote(canvas, TooBig);
    else if (!painter->draw(canvas, file, withSize)) DrawNote(canvas, Damaged);
}
