#include "text/text_layout.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "paths/path_check.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/work_file_names.h"
#include "store/curve_points.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "text/missing_fonts.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

bool TextFramesShown = false;

namespace {

enum TControlCode : int {
    ControlShear = 4, ControlSlant = 15, ControlSpacing = 19, ControlLarger = 24, ControlSmaller = 25,
    ControlForward = 26, ControlBack = 27, ControlWider = 29, ControlRaise = 30, ControlLower = 31,
};
constexpr uint32_t ControlCodes = 1u << ControlShear | 1u << ControlSlant | 1u << ControlSpacing | 1u << ControlLarger |
                                  1u << ControlSmaller | 1u << ControlForward | 1u << ControlBack | 1u << ControlWider |
                                  1u << ControlRaise | 1u << ControlLower;

bool IsControl(char character) { return uint8_t(character) < 32 && (ControlCodes >> uint8_t(character) & 1) != 0; }

float Tangent(float degrees) { return std::tan(Radians(degrees)); }

// A character as it stands in the line: where it begins, how wide it is, how it is drawn.
struct TPlacedCharacter {
    int character;
    float along, raise, width;
    float size, factor, slant, shear;
};

struct TPlacedLine {
    std::vector<TPlacedCharacter> characters;
    float width = 0;
};

class TTypesetter {
public:
    TTypesetter(const TTextStoreHeader& settings_, const TTextLineRecord& line_, float widthFactor)
        : settings(settings_), line(line_), lineFactor(widthFactor), size(line_.height / 10), factor(widthFactor),
          spacing(line_.letterSpacing), slant(Tangent(line_.slant)), lastSize(size) {}

    TPlacedLine Run()
    {
        const std::string_view text = line.text;
        float gap = 0;
        for (size_t i = 0; i < text.size(); i++) {
            if (IsControl(text[i])) Control(uint8_t(text[i]));
            else if (uint8_t(text[i]) >= 32) gap = Place(text, i);
        }
        placed.width = along - gap;
        return std::move(placed);
    }

private:
    bool Toggle(int code) { return (switchedOn ^= 1u << code) >> code & 1; }

    void Control(int code)
    {
        const float half = 0.5f * lastSize * factor;
        switch (code) {
        case ControlShear: shear = Toggle(code) ? Tangent(settings.shear) : 0; break;
        case ControlSlant: slant = Tangent(line.slant + (Toggle(code) ? settings.extraSlant : 0)); break;
        case ControlSpacing: spacing = line.letterSpacing * (Toggle(code) ? settings.widened / 100 : 1); break;
        case ControlLarger: size *= Toggle(code) ? settings.enlarged / 100 : 100 / settings.enlarged; break;
        case ControlSmaller: size *= Toggle(code) ? settings.reduced / 100 : 100 / settings.reduced; break;
        case ControlForward: along += half; break;
        case ControlBack: along -= half; break;
        case ControlWider: factor = lineFactor * (Toggle(code) ? settings.widened / 100 : 1); break;
        case ControlRaise: raise += (Toggle(code) ? 1 : -1) * line.height * settings.raised / 100; break;
        case ControlLower: raise -= (Toggle(code) ? 1 : -1) * line.height * settings.lowered / 100; break;
        }
    }

    TCapital CharacterAt(std::string_view text, size_t i) const
    {
        constexpr int hardBlank = 160;
        const int character = uint8_t(text[i]);
        if (character == hardBlank && !GlyphDefined(character)) return {' ', false};
        return line.caseMode == 'G' ? UpperCaseCharCode(character) : TCapital{character, false};
    }

    // Returns the gap behind the character, which the line's last one does without.
    float Place(std::string_view text, size_t i)
    {
        const auto [character, smallCapital] = CharacterAt(text, i);
        lastSize = size * (smallCapital ? settings.reduced / 100 : 1);
        const float width = GlyphWidth(character) * lastSize * factor * (character == ' ' ? settings.wordSpace : 1);
        placed.characters.push_back({character, along, raise, width, lastSize, factor, slant, shear});

        size_t next = i + 1;
        while (next < text.size() && IsControl(text[next])) next++;
        const float kerning = next < text.size() ? float(KerningInText(character, CharacterAt(text, next).character)) / 10 : 0;
        const float gap = next < text.size() ? (kerning + spacing) * lastSize * factor : 0;
        along += width + gap;
        return gap;
    }

    const TTextStoreHeader& settings;
    const TTextLineRecord& line;
    const float lineFactor;
    float size, factor, spacing, slant, lastSize;
    float shear = 0, along = 0, raise = 0;
    uint32_t switchedOn = 0;
    TPlacedLine placed;
};

struct TTurn {
    float cosine, sine;
    explicit TTurn(float angle) : cosine(std::cos(angle)), sine(std::sin(angle)) {}
    TTextFrame::TCorner operator()(float x, float y) const { return {x * cosine - y * sine, x * sine + y * cosine}; }
};
using TPlace = TTextFrame::TCorner;

float LineAngle(const TTextLineRecord& line) { return Radians(line.angle); }
bool OverTheArc(const TTextLineRecord& line) { return line.side == 'N'; }

// How far the reference point lies above the base line.
float ReferenceHeight(const TTextLineRecord& line)
{
    const int vertical = line.alignment & AlignRow;
    return vertical == AlignMiddle ? line.height / 2 : vertical == AlignTop ? line.height : 0;
}

// The share of the width that lies before the reference point.
float ReferenceShare(const TTextLineRecord& line)
{
    const int horizontal = line.alignment & AlignColumn;
    return horizontal == AlignRight ? 1 : horizontal == AlignCentre ? 0.5f : 0;
}

TTextFrame StraightFrame(const TTextLineRecord& line, float width)
{
    const TTurn turn(LineAngle(line) + (OverTheArc(line) ? float(Pi) : 0));
    const float left = -width * ReferenceShare(line), bottom = -ReferenceHeight(line), lean = Tangent(line.slant) * line.height;
    const TPlace corners[] = {{left, bottom}, {left + width, bottom}, {left + width + lean, bottom + line.height}, {left + lean, bottom + line.height}};
    TTextFrame frame;
    for (int i = 0; i < 4; i++) {
        const auto turned = turn(corners[i].x, corners[i].y);
        frame.corners[i] = {line.x + turned.x, line.y + turned.y};
    }
    return frame;
}

// Over the arc the text reads clockwise on the circle, below it counter-clockwise inside a circle one height larger.
TTextFrame ArcFrame(const TTextLineRecord& line, float width)
{
    constexpr float smallestRadius = 1;
    const bool over = OverTheArc(line), aboutCentre = line.radius < 0;
    const float rise = ReferenceHeight(line);
    const float radius = std::max(std::abs(line.radius) - (aboutCentre ? rise : 0), smallestRadius);
    const float toText = LineAngle(line) + float(over ? Pi / 2 : -Pi / 2);        // from the centre to the reference point
    const TPlace out{std::cos(toText), std::sin(toText)};
    const float toCentre = aboutCentre ? 0 : radius + rise;
    const TPlace centre{line.x - out.x * toCentre, line.y - out.y * toCentre};

    const float sweep = width / radius * (over ? -1.0f : 1.0f);
    const float start = toText - sweep * ReferenceShare(line);
    const float base = over ? radius : radius + line.height, top = over ? radius + line.height : radius;
    const auto at = [&](float angle, float distance) { return TPlace{centre.x + std::cos(angle) * distance, centre.y + std::sin(angle) * distance}; };

    TTextFrame frame;
    frame.onArc = 1;
    frame.arcs[0] = {base, start, sweep};
    frame.arcs[1] = {top, start + sweep, -sweep};
    frame.corners[0] = at(start, base);
    frame.corners[1] = at(start + sweep, base);
    frame.corners[2] = at(start + sweep, top);
    frame.corners[3] = at(start, top);
    return frame;
}

TGlyphContext ContextOf(const TPlacedCharacter& c, const TTextLineRecord& line, const TTextFrame& frame)
{
    TGlyphContext context{.character = c.character, .size = c.size, .widthFactor = c.factor, .slant = c.slant, .verticalShear = c.shear};
    const TTextFrame::TFrameArc arc = frame.arcs[0];
    const TPlace start = frame.corners[0];
    TPlace place = start;
    float before = c.along;                   // the glyph's origin, seen from place in reading direction
    context.rotation = LineAngle(line) + (OverTheArc(line) ? float(Pi) : 0);
    if (frame.onArc) {
        const float middle = arc.start + (c.along + c.width / 2) / line.lineWidth * arc.sweep;
        place.x += (std::cos(middle) - std::cos(arc.start)) * arc.radius;
        place.y += (std::sin(middle) - std::sin(arc.start)) * arc.radius;
        before = -c.width / 2;
        context.rotation = middle + float(OverTheArc(line) ? -Pi / 2 : Pi / 2);
        context.centred = true;
    }
    const auto offset = TTurn(context.rotation)(before, c.raise);
    context.x = place.x + offset.x;
    context.y = place.y + offset.y;
    return context;
}

// A text field's letters are as wide as they are, not as their frame.
struct TDrawnLine {
    TTextLineRecord line;
    TTextFrame frame;
};
TDrawnLine AsDrawn(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame)
{
    TDrawnLine drawn{LineAsDrawn(settings, line), frame};
    if (line.widthKind != 'T') return drawn;
    drawn.line.widthKind = 'V';
    drawn.frame = LayoutTextLine(settings, drawn.line);
    return drawn;
}

// Mirroring turns contours round; cutters need their direction back.
void ReverseContours(std::span<TVectorRecord> records)
{
    const auto begins = [](const TVectorRecord& record) { return record.kind != KindPoint; };
    for (auto first = records.begin(); first != records.end();) {
        const auto end = std::find_if(first + 1, records.end(), begins);
        if (first->kind == KindContour) {
            std::reverse(first, end);
            std::swap(first->kind, (end - 1)->kind);
        }
        first = end;
    }
}

bool LegibleOnScreen(const TTextLineRecord& line, const TTextFrame& frame)
{
    constexpr float smallestHeight = 6;       // pixels
    return line.height * ScaleX >= smallestHeight && !TextFrameOutsideView(frame);
}

}  // namespace

float ReferenceX(const TTextLineRecord& line, float left, float right)
{
    const int column = line.alignment & AlignColumn;
    const bool isMirrored = (line.widthKind == 'B' ? line.lineWidth : line.widthFactor) < 0;       // and begins at the right
    return column != AlignLeft && column != AlignRight ? (left + right) / 2 : (column == AlignLeft) == isMirrored ? right : left;
}

float MeasureTextLine(const TTextStoreHeader& settings, TTextLineRecord& line)
{
    constexpr float narrowest = 0.01f;
    if (!line.text.empty() && !LoadTextFont(std::string_view(line.font))) return line.lineWidth;
    float width = TTypesetter(settings, line, line.widthKind == 'B' ? 1 : line.widthFactor).Run().width;
    const bool measurable = std::abs(width) >= narrowest;
    if (!measurable) width = narrowest;
    if (line.widthKind == 'V') line.lineWidth = width;
    if (line.widthKind == 'B' && measurable) line.widthFactor = line.lineWidth / width;
    return line.lineWidth;
}

TTextLineRecord LineAsDrawn(const TTextStoreHeader& settings, TTextLineRecord line)
{
    if (line.widthKind != 'T') return line;
    auto letters = line;
    letters.widthKind = 'V';
    const float width = std::abs(MeasureTextLine(settings, letters)), room = std::abs(line.lineWidth);
    if (width > room) line.widthFactor *= room / width;
    return line;
}

TTextFrame LayoutTextLine(const TTextStoreHeader& settings, TTextLineRecord& line)
{
    const float width = MeasureTextLine(settings, line);
    return line.radius == 0 ? StraightFrame(line, width) : ArcFrame(line, width);
}

bool TextHasStrokes(const TTextLineRecord& line)
{
    constexpr uint8_t hardBlank = 160;
    return std::ranges::any_of(std::string_view(line.text), [](char c) { return uint8_t(c) > ' ' && uint8_t(c) != hardBlank; });
}

bool HasOutlinedLetters(const TTextLineRecord& line)
{
    if (!LoadTextFont(std::string_view(line.font))) return false;
    TVectorArray letter;                      // stays empty when it is damaged
    InterpretGlyph({.character = 'T'}, letter);
    return AreasOf(letter).open.empty();
}

bool WriteTextLineVectors(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame, TVectorArray& records)
{
    if (!TextHasStrokes(line) || line.lineWidth == 0) return true;
    if (!LoadTextFont(std::string_view(line.font))) return Fail(ErrorBlockRead);
    const auto [shown, outline] = AsDrawn(settings, line, frame);
    const size_t first = records.size();
    for (const auto& character : TTypesetter(settings, shown, shown.widthFactor).Run().characters) {
        if (InterpretGlyph(ContextOf(character, shown, outline), records)) continue;
        records.resize(first);
        return Fail(ErrorBlockRead);
    }
    if (shown.widthFactor < 0) ReverseContours(std::span(records).subspan(first));
    return true;
}

void DrawTextLineVectors(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame)
{
    DrawGlyphRecords(LettersOrFrame(settings, line, frame));
}

TVectorArray LettersOrFrame(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame)
{
    const int errorBefore = ErrorCode;        // a text that can't be shown stops no command; one that can't be written does
    TVectorArray records;
    if (!WriteTextLineVectors(settings, line, frame, records)) records = TextFrameOutline(frame);
    ErrorCode = errorBefore;
    return records;
}

TVectorArray TextFrameOutline(const TTextFrame& frame)
{
    const auto& c = frame.corners;
    TVectorArray outline{{KindContour, c[0].x, c[0].y, 0}};
    const auto lead = [&](const TTextFrame::TFrameArc& arc, const TPlace& end) {
        if (frame.onArc) ArcToPoints(outline, TVectorRecord(outline.back()), arc.radius, arc.radius, arc.start, arc.sweep);
        else outline.push_back({KindPoint, end.x, end.y, 0});
    };
    lead(frame.arcs[0], c[1]);
    outline.push_back({KindPoint, c[2].x, c[2].y, 0});
    lead(frame.arcs[1], c[3]);
    outline.push_back({KindPoint, c[0].x, c[0].y, 0});
    return outline;
}

void DrawTextFrame(const TTextFrame& frame, int rasterOperation, int color)
{
    const auto& c = frame.corners;
    if (!TextFramesShown || (!frame.onArc && c[0].x == c[1].x && c[0].y == c[1].y)) return;
    SetDrawMode(rasterOperation, color);
    for (const TVectorRecord record : TextFrameOutline(frame)) record.kind == KindContour ? WorldMoveTo(record.x, record.y) : WorldLineTo(record.x, record.y);
}

bool TextFrameOutsideView(const TTextFrame& frame)
{
    if (frame.onArc) return false;            // it reaches beyond its corners
    const auto all = [&](auto test) { return std::all_of(std::begin(frame.corners), std::end(frame.corners), test); };
    return all([](TPlace c) { return c.x < ViewMinX; }) || all([](TPlace c) { return c.x > ViewMaxX; }) ||
           all([](TPlace c) { return c.y < ViewMinY; }) || all([](TPlace c) { return c.y > ViewMaxY; });
}

TTextCaret CaretInLine(const TTextStoreHeader& settings, const TTextLineRecord& line, const TTextFrame& frame, int character)
{
    if (!line.text.empty()) LoadHzeFont(std::string_view(line.font));
    const auto [shown, outline] = AsDrawn(settings, line, frame);
    const auto letters = TTypesetter(settings, shown, shown.widthFactor).Run().characters;
    const auto before = std::string_view(shown.text).substr(0, character);
    const auto count = size_t(std::ranges::count_if(before, [](char c) { return uint8_t(c) >= 32; }));
    const float end = count > 0 ? letters[count - 1].along + letters[count - 1].width : 0;
    const float next = count < letters.size() ? letters[count].along : end;
    const auto place = ContextOf({.along = (end + next) / 2}, shown, outline);
    const auto up = TTurn(place.rotation)(Tangent(shown.slant) * shown.height, shown.height);
    return {{place.x, place.y}, {place.x + up.x, place.y + up.y}};
}

static void DrawTexts(bool miniature)
{
    constexpr int frameColor = 3, linesBetweenEscapes = 7;
    auto store = ReadTextStore();
    int count = 0;
    for (auto& [line, oldFrame] : store.lines) {
        if (count++ % linesBetweenEscapes == linesBetweenEscapes - 1 && EscPressed()) return;
        const bool inWork = count >= TextLinesInWork.first && count <= TextLinesInWork.last;
        if (inWork || !TextLineHasText(line) || !LayerActive[line.layer]) continue;
        const auto frame = LayoutTextLine(store.header, line);
        if (!miniature) DrawTextFrame(frame, CopyMode, frameColor);
        if ((miniature || TextFramesShown) && !LegibleOnScreen(line, frame)) continue;
        SetDrawMode(CopyMode, LayerColor(line.layer));
        DrawTextLineVectors(store.header, line, frame);
    }
}

void DrawTextStore() { DrawTexts(false); }
void DrawLegibleTexts() { DrawTexts(true); }

bool StoreLetters(const TLettersOfLayers& letters, const TTextStore& texts)
{
    std::vector<TFileContent> files{{std::string(TextStoreFile), TextStoreBytes(texts)}};
    for (const auto& [layer, added] : letters) {
        const auto name = LayerFileName(layer);
        auto records = FileThere(name) ? ReadVectors(name) : TVectorArray{};
        if (!records) return false;
        records->insert(records->end(), added.begin(), added.end());
        files.push_back(VectorsAs(name, *records));
    }
    const bool stored = ReplaceFiles(files);
    CountAllLayers();
    return stored;
}

bool ConvertTextStoreToVectors(int layer)
{
    constexpr int linesBetweenEscapes = 7;
    auto store = ReadTextStore();
    TLettersOfLayers layers;
    std::vector<TTextSlot> converted, left;
    std::ranges::copy_if(store.lines, std::back_inserter(converted), [=](const TTextSlot& slot) { return layer < 0 || slot.line.layer == layer; });
    if (!RequireFonts(converted)) return false;
    int count = 0;
    bool all = true;
    for (const auto& slot : store.lines) {
        if (layer >= 0 && slot.line.layer != layer) {
            left.push_back(slot);
            continue;
        }
        if (count++ % linesBetweenEscapes == linesBetweenEscapes - 1 && EscPressed()) return Fail(ErrorAborted);
        auto line = slot.line;
        const auto frame = LayoutTextLine(store.header, line);
        if (WriteTextLineVectors(store.header, line, frame, layers[line.layer])) continue;
        left.push_back(slot);
        all = false;
    }
    if (!StoreLetters(layers, {store.header, left})) return false;
    if (left.empty()) ResetTextStore();
    return all;
}
