#include "fonts/editor/kerning.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fonts/editor/glyph_view.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_shapes.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/live_form.h"

namespace {

// Glyphs are compared in rows, from below the longest descender to above the capitals.
constexpr int RowCount = 158;
constexpr float LowestRow = -3.75f, RowHeight = 0.1f, NoInk = 1e9f;
using TRows = std::array<float, RowCount>;

struct TSides {
    TRows left, right;                        // how far the ink reaches; to the right it is drawn with a broad pen
};

void AddInk(TSides& sides, float x, float y, float penRadius)
{
    const auto rowAt = [](float height) { return int(std::lround(std::clamp((height - LowestRow) / RowHeight, -1.0f, float(RowCount)))); };
    for (int row = std::max(rowAt(y - penRadius), 0); row <= std::min(rowAt(y + penRadius), RowCount - 1); row++) {
        const float above = LowestRow + float(row) * RowHeight - y;
        auto& right = sides.right[row];
        right = std::max(right, x + std::sqrt(std::max(penRadius * penRadius - above * above, 0.0f)));
        if (row == rowAt(y)) sides.left[row] = std::min(sides.left[row], x);
    }
}

TSides SidesOf(int character, float penRadius)
{
    constexpr float mostSteps = 1000;
    TSides sides;
    sides.left.fill(NoInk);
    sides.right.fill(-NoInk);
    const auto lines = LinesOfGlyph(GlyphRecords(character));
    for (size_t i = 1; i < lines.size(); i++) {
        const auto from = lines[i - 1], to = lines[i];
        if (to.kind != KindPoint) continue;
        const float steps = std::clamp(std::ceil(2 * PointDistance(from, to) / RowHeight), 1.0f, mostSteps);
        for (float step = 0; step <= steps; step++) AddInk(sides, std::lerp(+from.x, +to.x, step / steps), std::lerp(+from.y, +to.y, step / steps), penRadius);
    }
    return sides;
}

// In tenths. The gaps are measured from the line at which the two meet, no deeper than to the middle of each.
int KerningOfPair(const TRows& rightOfFirst, float meeting, float firstDepth, const TRows& leftOfSecond, float secondDepth, float clearance)
{
    float sum = 0, narrowest = NoInk;
    for (size_t row = 0; row < RowCount; row++) {
        const float gap = std::clamp(meeting - rightOfFirst[row], 0.0f, firstDepth) + std::clamp(leftOfSecond[row], 0.0f, secondDepth);
        sum += gap;
        narrowest = std::min(narrowest, gap);
    }
    const float emptyShare = sum / (RowCount * (firstDepth + secondDepth));
    return int(std::lround(10 * (1 - emptyShare) * clearance - std::round(10 * narrowest * emptyShare)));
}

// --- by eye --------------------------------------------------------------------------------------

struct TSpacing {
    int before, character, behind;
    float letterSpacing;
    float start = 0, end = 0;                 // where its room begins, and what is added to it
};

void DrawSpacing(const TSpacing& spacing, const TPopupWindowRecord& window)
{
    constexpr float unitsWide = 45, unitsBelow = 4.5f, left = 2;
    constexpr int markColor = 13, frame = 4;
    const float scale = float(window.X2 - window.X1) / unitsWide;
    const auto pixel = [&](float x) { return float(window.X1) + (left + x) * scale; };
    const auto draw = [&](int character, float x) {
        DrawGlyphAtPixel(LinesOfGlyph(GlyphRecords(character)), pixel(x), float(window.Y2) - unitsBelow * scale, scale);
    };
    const float begins = GlyphWidth(spacing.before) + spacing.letterSpacing, ends = begins + GlyphWidth(spacing.character) - spacing.start + spacing.end;

    HideSoftCursor();
    DrawInputField(window.X1, window.Y1, window.X2, window.Y2);
    const auto viewport = CurrentViewport();
    IntersectClip(window.X1 + frame, window.Y1 + frame, window.X2 - frame, window.Y2 - frame);
    SetDrawMode(CopyMode, markColor);
    for (const float x : {begins, ends}) DrawLine(int(pixel(x)), window.Y1, int(pixel(x)), window.Y2);
    SetDrawMode(CopyMode, ColorBlack);
    draw(spacing.before, 0);
    draw(spacing.character, begins - spacing.start);
    draw(spacing.behind, ends + spacing.letterSpacing);
    SetViewport(viewport);
}

}  // namespace

void AutoKernFont(float clearance)
{
    constexpr float deepest = 5;
    const float penRadius = 1.055f * clearance;
    FontHeader.kerningClearance = uint8_t(std::clamp(std::lround(clearance * 100), 0L, 255L));
    CreateKerningClassTable();
    std::vector<std::pair<int, TSides>> letters;
    for (int c = FirstGlyph + 1; c <= LastGlyph; c++)
        if (GlyphDefined(c) && KerningPairIndex(true, 'A', c) >= 0) letters.emplace_back(c, SidesOf(c, penRadius));
    for (const auto& [first, firstSides] : letters) {
        const float width = RoundToDecimals(GlyphWidth(first), 1), depth = std::min(width / 2 + clearance, deepest);
        if (width <= 0) continue;
        for (const auto& [second, secondSides] : letters) {
            if (KerningPairIndex(true, first, second) < 0) continue;
            const float secondDepth = std::min(GlyphWidth(second) / 2 + clearance, depth);
            SetKerning(first, second, KerningOfPair(firstSides.right, width + 2 * penRadius, depth, secondSides.left, secondDepth, clearance));
        }
    }
}

bool AutoKernImportedFont()
{
    AutoKernFont(0.2f);
    return SaveFont(std::string(GetLoadedFontName()));
}

void AskAutoKern()
{
    if (!LoadEditedFont()) return;
    struct T { float clearance; } settings{float(FontHeader.kerningClearance) / 100};
    if (!EditSettings(settings, 420, {{431, &T::clearance, Row::Number(0, 2.55f, 2)}})) return;
    AutoKernFont(settings.clearance);
    if (SaveEditedFont()) DrawFontEditorView();
}

void EditGlyphSpacing(const TTextLineRecord& line, size_t position)
{
    constexpr float farthest = 20;
    constexpr int width = 350, height = 180;
    const auto text = line.text.str(), font = FontFileName(line.font.str());
    const auto at = [&](size_t i) { return i < text.size() && uint8_t(text[i]) >= FirstGlyph ? int(uint8_t(text[i])) : 0; };
    const auto neighbour = [&](size_t i) { return at(i) ? at(i) : 'X'; };
    if (!at(position) || !LoadHzeFont(font)) return;
    TSpacing spacing{neighbour(position - 1), at(position), neighbour(position + 1), line.letterSpacing};

    TPopupWindowRecord window{WorkLeft + 1, WorkLeft + width, WorkTop + 1, WorkTop + height};
    const auto preview = [&] {
        if (LoadHzeFont(font)) DrawSpacing(spacing, window);
    };
    OpenPopupWindowSlot(preview, window);
    preview();
    const auto fields = [&] {
        return std::vector{Live::Number(2126, spacing.start, -farthest, farthest, [&](float value) { spacing.start = value; }),
                           Live::Number(2127, spacing.end, -farthest, farthest, [&](float value) { spacing.end = value; })};
    };
    if (!RunLiveForm({.Title = GetProgramText(4510), .Fields = fields, .Redraw = preview}) || !LoadHzeFont(font)) return;
    auto glyph = GlyphRecords(spacing.character);
    ShiftGlyph(glyph, spacing.start);
    SetGlyph(spacing.character, glyph, GlyphWidth(spacing.character) - spacing.start + spacing.end);
    if (!SaveFont(font)) FreeFontCache();
}
