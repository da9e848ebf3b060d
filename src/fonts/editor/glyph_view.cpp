#include "fonts/editor/glyph_view.h"

#include <algorithm>
#include <cmath>

#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

TFontEditorState FontEditor;

namespace {

constexpr TExtentsRecord EditBox{{KindBoxMin, -3, -5}, {KindBoxMax, 24, 15.4f}};
constexpr int ColorGuides = 11, ColorMarks = 13, ColorArrows = 9;

std::string CharacterLabel(int character, float width)
{
    const auto name = character == ' ' ? std::string("SPACE") : std::string(1, char(character));
    return '#' + ZeroPaddedLongText(character, 3) + " \"" + name + "\" >" + RealToText(2, 2, width);
}

// --- one glyph -----------------------------------------------------------------------------------

void DrawWorldLine(float x1, float y1, float x2, float y2)
{
    WorldMoveTo(x1, y1);
    WorldLineTo(x2, y2);
}

void DrawGlyphGuides()
{
    const auto [min, max] = EditBox;
    SetDrawMode(CopyMode, ColorGuides);
    for (const float height : {11.25f, 10.15f, 10.0f, 0.0f, -0.15f, -3.25f, -3.4f}) DrawWorldLine(min.x, height, max.x, height);
    DrawWorldLine(0, min.y, 0, max.y);
    for (float x = min.x; x <= max.x; x++)
        for (float y = min.y; y <= max.y; y++)
            if (const TPixel at = WorldToScreen(x, y); WorkAreaRegion.Contains(at.x, at.y)) SetPixelIndex(at.x, at.y, ColorBlack);
    SetDrawMode(CopyMode, ColorMarks);
    for (const int halfSize : {2, 4}) DrawSquareMarker(halfSize, 0, 0);
}

void DrawEditedGlyph()
{
    constexpr float arrowsApart = 1.5f;
    if (const float width = GlyphWidth(FontEditor.character); width > 0 && !FontEditor.font.empty()) {
        SetDrawMode(CopyMode, ColorGuides);
        DrawWorldLine(width, EditBox.min.y, width, EditBox.max.y);
    }
    const auto lines = LinesOfGlyph(FontEditor.glyph);
    SetDrawMode(CopyMode, ColorBlack);
    DrawGlyphRecords(lines);
    SetDrawMode(CopyMode, ColorArrows);
    float sinceArrow = 0;
    for (size_t i = 1; i < lines.size(); i++) {
        if (lines[i].kind != KindPoint || (sinceArrow += PointDistance(lines[i - 1], lines[i])) < arrowsApart) continue;
        DrawArrowHead(lines[i - 1], lines[i]);
        sinceArrow = 0;
    }
}

// --- all of them ---------------------------------------------------------------------------------

constexpr float OverviewRowWidth = 24, OverviewRowHeight = 16;    // for each row that there is

struct TOverview {
    std::vector<TGlyphContext> glyphs;
    TExtentsRecord box;
};

TOverview LayOutOverview()
{
    float total = 1;
    for (int c = FirstGlyph; c <= LastGlyph; c++) total += GlyphDefined(c) ? GlyphWidth(c) + 1 : 0;
    const float width = OverviewRowWidth * std::ceil(std::sqrt(total / OverviewRowWidth));
    TOverview overview;
    float x = 1, y = 0;
    for (int c = FirstGlyph; c <= LastGlyph; c++) {
        if (!GlyphDefined(c)) continue;
        if (x > 1 && x + GlyphWidth(c) > width) {
            x = 1;
            y -= OverviewRowHeight;
        }
        overview.glyphs.push_back({.character = c, .x = x, .y = y});
        x += GlyphWidth(c) + 1;
    }
    overview.box = {{KindBoxMin, 0, y - OverviewRowHeight / 3}, {KindBoxMax, width, OverviewRowHeight * 1.25f}};
    return overview;
}

void DrawOverview()
{
    for (const auto& glyph : LayOutOverview().glyphs) {
        TVectorArray lines;
        InterpretGlyph(glyph, lines);
        SetDrawMode(CopyMode, ColorBlack);
        DrawGlyphRecords(lines);
        const TPixel origin = WorldToScreen(glyph.x, glyph.y);
        SetPenColor(ColorMarks);
        if (WorkAreaRegion.Contains(origin.x, origin.y + 16)) DrawTextDialogNarrow(origin.x, origin.y + 3, std::string(1, char(glyph.character)));
    }
}

void ShowView(const TExtentsRecord& box, bool overview)
{
    FontEditor.showsOverview = overview;
    HideSoftCursor();
    ZoomToExtents(box);
    DrawFontEditorView();
}

// --- the table of characters ---------------------------------------------------------------------

class TCharacterGrid {
public:
    TCharacterGrid(std::string_view caption, int first, const std::function<TShownGlyph(int)>& glyphOf, bool definedOnly);
    std::optional<int> Choose();

private:
    static constexpr int Columns = 32, Rows = 7, CellWidth = 22, CellHeight = 32, Margin = 8, TitleHeight = 32;
    TScreenRegion Cell(int code) const;
    void DrawCell(int code) const;
    void DrawPreview() const;
    void Draw();
    void MoveTo(int code);
    int CodeAfterKey(const TFieldInput& input) const;
    bool CanBeChosen(int code) const { return !onlyDefined || GlyphDefined(code); }

    std::string title;
    int current;
    bool onlyDefined;
    std::vector<TShownGlyph> glyphs{LastGlyph + 1};
    const int gridRight = WorkLeft + 2 * Margin + Columns * CellWidth;
    const int previewWidth = std::clamp(ScreenMaxX - gridRight - Margin, 0, 190);         // a small window has no room for it
    TPopupWindowRecord window{WorkLeft + 1, gridRight + Margin + previewWidth, WorkTop + 1, WorkTop + TitleHeight + Rows * CellHeight + Margin};
    TScreenRegion cancel;
};

TCharacterGrid::TCharacterGrid(std::string_view caption, int first, const std::function<TShownGlyph(int)>& glyphOf, bool definedOnly)
    : title(caption), current(std::clamp(first, FirstGlyph, LastGlyph)), onlyDefined(definedOnly)
{
    for (int code = FirstGlyph; code <= LastGlyph; code++) glyphs[code] = glyphOf(code);
}

TScreenRegion TCharacterGrid::Cell(int code) const
{
    const int x = window.X1 + Margin + (code - FirstGlyph) % Columns * CellWidth, y = window.Y1 + TitleHeight + (code - FirstGlyph) / Columns * CellHeight;
    return {true, x, y, x + CellWidth - 2, y + CellHeight - 2};
}

// As large as fits, but no larger than the capitals' height allows. A drawing that was stored as a character has no width, and any size.
void DrawGlyphInBox(const TShownGlyph& glyph, const TScreenRegion& box)
{
    constexpr float capitalsHigh = 19, below = 5;
    const auto ink = VectorArrayExtents(glyph.lines);
    const bool isCharacter = glyph.width > 0 || ink.max.x <= ink.min.x;       // nor has an upright stroke, such as the I of a single-line font
    const float left = isCharacter ? 0 : +ink.min.x, wide = std::max(isCharacter ? glyph.width : ink.max.x - left, 1.0f);
    const float bottom = isCharacter ? -below : +ink.min.y, high = isCharacter ? capitalsHigh : std::max(ink.max.y - bottom, 1.0f);
    const float width = float(box.x2 - box.x1), height = float(box.y2 - box.y1), scale = std::min(height / high, (width - 2) / wide);
    const float baseLine = float(box.y2) + bottom * (isCharacter ? height / high : scale);
    const auto viewport = CurrentViewport();
    IntersectClip(box.x1, box.y1, box.x2, box.y2);
    DrawGlyphAtPixel(glyph.lines, float(box.x1) + (width - wide * scale) / 2 - left * scale, baseLine, scale);
    SetViewport(viewport);
}

void TCharacterGrid::DrawCell(int code) const
{
    const auto cell = Cell(code);
    const auto& glyph = glyphs[code];
    const bool empty = glyph.lines.empty();
    FillRectRGB(cell.x1, cell.y1, cell.x2, cell.y2,
        code == current ? AccentColor : empty ? RgbColor(228, 228, 228) : RgbColor(255, 255, 255));
    SetPenColor(code == current ? ColorWhite : empty ? ColorGrey : ColorBlack);
    if (empty) DrawTextDialogFont(cell.x1 + 6, cell.y1 + 11, std::string(1, char(code)));
    else DrawGlyphInBox(glyph, cell);
}

void TCharacterGrid::DrawPreview() const
{
    if (previewWidth < CellWidth) return;
    const TScreenRegion box{true, window.X2 - Margin - previewWidth, Cell(FirstGlyph).y1, window.X2 - Margin, Cell(LastGlyph).y2};
    const auto& glyph = glyphs[current];
    FillRectRGB(box.x1, box.y1, box.x2, box.y2, RgbColor(255, 255, 255));
    SetPenColor(ColorBlack);
    DrawTextDialogFont(box.x1 + 6, box.y1 + 6, CharacterLabel(current, glyph.width));
    DrawGlyphInBox(glyph, box);
}

void TCharacterGrid::Draw()
{
    HideSoftCursor();
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, title);
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, cancel);
    for (int code = FirstGlyph; code <= LastGlyph; code++) DrawCell(code);
    DrawPreview();
}

void TCharacterGrid::MoveTo(int code)
{
    const int before = current;
    current = std::clamp(code, FirstGlyph, LastGlyph);
    if (current == before) return;
    HideSoftCursor();
    DrawCell(before);
    DrawCell(current);
    DrawPreview();
}

int TCharacterGrid::CodeAfterKey(const TFieldInput& input) const
{
    if (!input.Extended) return input.Key >= FirstGlyph ? input.Key : current;
    switch (input.Key) {
    case KeyLeft: return current - 1;
    case KeyRight: return current + 1;
    case KeyUp: case KeyPageUp: return current - Columns;
    case KeyDown: case KeyPageDown: return current + Columns;
    case KeyHome: return FirstGlyph;
    case KeyEnd: return LastGlyph;
    default: return current;
    }
}

std::optional<int> TCharacterGrid::Choose()
{
    const TFreshInput fresh;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    for (TPixel pointer{MouseX, MouseY};; pointer = {MouseX, MouseY}) {
        const auto input = ReadFieldInput();
        const bool clicked = input.Mouse == MouseLeft, moved = pointer.x != MouseX || pointer.y != MouseY;
        if (LeavingCodeOf(input) == LeaveCancel || UiInterrupt == InterruptLeaves || (clicked && cancel.Contains(MouseX, MouseY))) return {};
        if (input.Key == '\r' && !input.Extended && CanBeChosen(current)) return current;
        MoveTo(CodeAfterKey(input));
        for (int code = FirstGlyph; code <= LastGlyph && (clicked || moved); code++) {
            if (!Cell(code).Contains(MouseX, MouseY)) continue;
            if (clicked && CanBeChosen(code)) return code;
            MoveTo(code);
        }
    }
}

}  // namespace

bool LoadEditedFont()
{
    constexpr int messageNoFont = 390;
    ResetFontHeader();                        // its file may be another one by now, such as the .BAK that was put back
    if (!FontEditor.font.empty() && FileThere(FontEditor.font)) return LoadHzeFont(FontEditor.font);
    ErrorBox(messageNoFont);
    return false;
}

bool SaveEditedFont()
{
    if (SaveFont(FontEditor.font)) return true;
    FreeFontCache();
    return false;
}

void EditFont(std::string_view file)
{
    FontEditor.font = file;
    if (LoadEditedFont()) ShowFontOverview();
}

void EditCharacter(int character)
{
    constexpr int faultyData = 1234;
    const auto [records, damaged] = RecordsOfProgram(GlyphProgram(character));
    FontEditor.character = character;
    FontEditor.glyph = records;
    SetGlyphEditBox();
    if (damaged > 0) InfoBox(std::to_string(damaged) + "\r\n" + GetProgramText(faultyData));
}

void SetGlyphEditBox() { ShowView(EditBox, false); }

void ShowFontOverview() { ShowView(LayOutOverview().box, true); }

void DrawFontEditorView()
{
    constexpr int messageNoFont = 401, captionHeight = 22;
    const bool hasFont = !FontEditor.font.empty() && FileThere(FontEditor.font) && LoadHzeFont(FontEditor.font);
    FillRectRGB(WorkLeft, WorkTop, WorkRight, WorkBottom, RgbColor(255, 255, 255));
    std::string caption = hasFont ? FontEditor.font + "   " + FontHeader.title.str() : GetProgramText(messageNoFont);
    if (hasFont && FontEditor.showsOverview) {
        DrawOverview();
    } else {
        DrawGlyphGuides();
        DrawEditedGlyph();
        if (hasFont) caption += "   " + CharacterLabel(FontEditor.character, GlyphWidth(FontEditor.character));
    }
    FillRectRGB(WorkLeft, WorkTop, WorkRight, WorkTop + captionHeight, ColorScheme.Window2);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(WorkLeft + 8, WorkTop + 6, caption);
}

void DrawGlyphAtPixel(const TVectorArray& lines, float x, float baseLine, float pixelsInUnit)
{
    const auto pixel = [](float value) { return int(std::lround(std::clamp(value, -32000.0f, 32000.0f))); };
    for (const auto& r : lines)
        if (r.kind != KindLayer) (r.kind == KindContour ? ScreenMoveTo : ScreenLineTo)(pixel(x + r.x * pixelsInUnit), pixel(baseLine - r.y * pixelsInUnit));
}

std::optional<int> ChooseCharacter(std::string_view title, int first, const std::function<TShownGlyph(int)>& glyphOf, bool onlyDefined)
{
    const TModalScreen modal(false);
    const auto chosen = TCharacterGrid(title, first, glyphOf, onlyDefined).Choose();
    WaitMouseRelease();
    return chosen;
}

std::optional<int> ChooseCharacter(int titleText, int first, bool onlyDefined)
{
    const auto title = GetProgramText(titleText) + "  -  " + GetLoadedFontName();
    return ChooseCharacter(title, first, [](int character) { return TShownGlyph{LinesOfGlyph(GlyphRecords(character)), GlyphWidth(character)}; }, onlyDefined);
}
