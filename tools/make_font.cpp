// Makes the program's vector fonts at build time, in the current folder.
#include "make_data.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <map>
#include <sstream>

#include "fonts/editor/kerning.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "fonts/import/truetype.h"
#include "platform/outlines.h"
#include "services/text_records.h"

namespace {

constexpr float WordSpace = 2.5f;             // between two letter spaces

// --- fonts written as strokes --------------------------------------------------------------------

struct TPoint { float x = 0, y = 0; };

struct TStrokes {
    std::map<std::string, std::string> lines;         // steps by character or part
    std::string fault;

    TVectorArray records;
    TPoint at, lastControl, offset;

    void Add(uint8_t kind, TPoint p) { records.push_back({kind, p.x + offset.x, p.y + offset.y, 0}); }
    void Curve(TPoint a, TPoint b, TPoint to)
    {
        Add(14, a), Add(15, b), Add(16, to);
        lastControl = b;
        at = to;
    }
    void Quarter(TPoint to, bool level)
    {
        constexpr float pull = 0.56f;         // a little fuller than an ellipse
        const TPoint step{(to.x - at.x) * pull, (to.y - at.y) * pull};
        if (level) Curve({at.x + step.x, at.y}, {to.x, to.y - step.y}, to);
        else Curve({at.x, at.y + step.y}, {to.x - step.x, to.y}, to);
    }
    void Use(const std::string& part, TPoint by, int depth)
    {
        const TPoint before = offset;
        offset = {offset.x + by.x, offset.y + by.y};
        Run(part, depth + 1);
        offset = before;
    }

    void Run(const std::string& name, int depth = 0)
    {
        const auto line = lines.find(name);
        if (line == lines.end() || depth > 5) {
            fault = "no part called " + name;
            return;
        }
        std::istringstream in(line->second);
        const auto point = [&] { TPoint p; in >> p.x >> p.y; return p; };
        for (char step; in >> step;) {
            if (step == 'm') Add(KindContour, at = point());
            else if (step == 'l') Add(KindPoint, at = point());
            else if (step == 'h' || step == 'v') Quarter(point(), step == 'h');
            else if (step == 'c') { const TPoint a = point(), b = point(); Curve(a, b, point()); }
            else if (step == 's') { const TPoint a{2 * at.x - lastControl.x, 2 * at.y - lastControl.y}, b = point(); Curve(a, b, point()); }
            else if (step == 'o') {
                const TPoint centre = point();
                float radius = 0;
                in >> radius;
                Add(KindContour, {centre.x + radius, centre.y});
                records.push_back({KindArc, radius, 0, 6.2831855f});
            } else if (step == 'u') {
                std::string part;
                in >> part;
                Use(part, point(), depth);
            } else in.setstate(std::ios::failbit);
            if (in.fail()) {
                fault = "can't read the steps of " + name;
                return;
            }
        }
    }
};

bool ReadStrokes(const char* file, TStrokes& strokes)
{
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) {
        const size_t end = line.find(' ');
        if (line.starts_with("--") || end == std::string::npos) continue;
        strokes.lines[line.substr(0, end)] = line.substr(end);
    }
    return !strokes.lines.empty();
}

// --- spacing -------------------------------------------------------------------------------------

// How far a letter's ink stays behind its left and right edge, row by row.
constexpr int Rows = 60;
constexpr float LowestRow = -3, RowHeight = 0.25f, Empty = 100;
struct TSides {
    std::array<float, Rows> left, right;
    bool defined = false;
};

TSides SidesOfLetter(int character)
{
    TSides sides;
    sides.left.fill(Empty);
    sides.right.fill(Empty);
    TVectorArray lines;
    InterpretGlyph({.character = character}, lines);
    const float width = GlyphWidth(character);
    TVectorRecord from{};
    for (const TVectorRecord to : lines) {
        const float length = to.kind == KindPoint ? std::hypot(to.x - from.x, to.y - from.y) : 0;
        const int steps = int(length / RowHeight * 4) + 1;
        for (int i = 0; i <= steps && to.kind == KindPoint; i++) {
            const float part = float(i) / float(steps), x = from.x + (to.x - from.x) * part, y = from.y + (to.y - from.y) * part;
            const auto row = size_t(std::clamp((y - LowestRow) / RowHeight, 0.0f, float(Rows - 1)));
            sides.left[row] = std::min(sides.left[row], x);
            sides.right[row] = std::min(sides.right[row], width - x);
        }
        from = to;
    }
    sides.defined = !lines.empty();
    return sides;
}

// Two letters look evenly spaced when the white between them is that between two stems; none may come too close.
float KerningBetween(const TSides& a, const TSides& b)
{
    constexpr float deepest = 4.5f, ofAverage = 0.55f, ofNearest = 0.3f, closest = 2.2f;
    constexpr float strokeWidth = 0.8f;       // the tool takes it from the white between the lines
    const float usual = TTextLineRecord().letterSpacing;
    float sum = 0, nearest = deepest, least = -Empty;
    int count = 0;
    for (int row = 0; row < Rows; row++) {
        const float y = LowestRow + float(row) * RowHeight, right = a.right[size_t(row)];
        if (y >= 0 && y <= 10 && std::min(right, b.left[size_t(row)]) < Empty) {
            const float white = std::min(right + b.left[size_t(row)], deepest);
            sum += white;
            nearest = std::min(nearest, white);
            count++;
        }
        for (int other = 0; other < Rows; other++) {
            const float apart = float(row - other) * RowHeight;
            if (std::abs(apart) < closest) least = std::max(least, std::sqrt(closest * closest - apart * apart) - right - b.left[size_t(other)] - usual);
        }
    }
    const float closer = count > 0 ? sum / float(count) * ofAverage + nearest * ofNearest : 0;
    return std::max(strokeWidth - closer, least);
}

void SpaceLetters()
{
    std::vector<TSides> sides;
    for (int c = 0; c < 256; c++) sides.push_back(KerningPairIndex(true, 'A', c) >= 0 ? SidesOfLetter(c) : TSides());
    CreateKerningClassTable();
    for (int a = 33; a < 256; a++)
        for (int b = 33; b < 256; b++)
            if (sides[size_t(a)].defined && sides[size_t(b)].defined)
                SetKerning(a, b, int(std::lround(KerningBetween(sides[size_t(a)], sides[size_t(b)]) * 10)));
}

}  // namespace

int MakeStrokeFont(const char* source, const char* title, const char* target)
{
    TStrokes strokes;
    if (!ReadStrokes(source, strokes)) return Complain(std::string("can't read ") + source);
    ResetFontHeader();
    FontHeader.title = TextFromUtf8(title);
    for (int c = 33; c < 256; c++) {
        const std::string name = TextToUtf8(std::string(1, char(c)));
        if ((name == "?" && c != '?') || !strokes.lines.contains(name)) continue;
        strokes.records.clear();
        strokes.Run(name);
        if (!strokes.fault.empty()) return Complain(strokes.fault);
        SetGlyphOfRecords(c, strokes.records);
    }
    SpaceLetters();
    FontHeader.glyphs[0].width = uint16_t(WordSpace * 100);
    return SaveFont(target) ? 0 : Complain(std::string("can't write ") + target);
}

// --- installed fonts -----------------------------------------------------------------------------

static bool ConvertInstalledFont(std::string_view family, bool bold, const char* title, const char* target)
{
    for (const auto& installed : InstalledFonts())
        if (installed.family == family && installed.bold == bold && !installed.italic)
            return ConvertTrueTypeFont(TOutlineFont(installed.file, installed.face), TextFromUtf8(title), target);
    return false;
}

// The odd sign that a family lacks comes from a complete one.
int MakeInstalledFont(std::string_view family, bool bold, const char* title, const char* target)
{
    constexpr std::string_view complete = "Lato";
    const auto notInstalled = [](std::string_view name) { return Complain("the font " + std::string(name) + " isn't installed; tools/setup does that"); };
    if (!ConvertInstalledFont(complete, bold, title, target)) return notInstalled(complete);
    std::map<int, std::pair<TVectorArray, float>> spare;
    for (int c = FirstGlyph + 1; c <= LastGlyph; c++) spare[c] = {GlyphRecords(c), GlyphWidth(c)};

    if (!ConvertInstalledFont(family, bold, title, target)) return notInstalled(family);
    for (const auto& [c, glyph] : spare)
        if (!GlyphDefined(c)) SetGlyph(c, glyph.first, glyph.second);
    SetGlyph(' ', {}, WordSpace);
    return AutoKernImportedFont() ? 0 : Complain(std::string("can't write ") + target);
}
