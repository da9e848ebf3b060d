#include "text/text_options.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <vector>

#include "fonts/font_list.h"
#include "fonts/hze_font.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "text/text_lists.h"
#include "ui/forms/text_editor.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

// --- option letters ------------------------------------------------------------------------------

namespace {

struct TOptionChoice { int value, text; const char* icon; };

// The chosen value, or none of the choices' when there was no choice.
const TOptionChoice* Choose(std::string_view title, std::span<const TOptionChoice> choices)
{
    auto menu = MenuAtCursor(std::string(title));
    for (const auto& choice : choices) menu.Entries.push_back({GetProgramText(choice.text), choice.icon});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? &choices[chosen - 1] : nullptr;
}

}  // namespace

std::string TextOptionCaption(int code)
{
    constexpr struct { int code, text; } captions[] = {
        {'G', 354}, {'K', 355}, {'L', 351}, {'N', 357}, {'P', 356}, {'R', 353}, {'T', 735}, {'Z', 352},
        {140, 647}, {146, 649}, {154, 648}, {204, 650}, {210, 652}, {218, 651},
    };
    const auto found = std::ranges::find(captions, code, [](const auto& c) { return c.code; });
    return found == std::end(captions) ? "" : GetProgramText(found->text);
}

std::optional<int> ChooseTextOption(TTextOption option, std::string_view title, int value)
{
    constexpr int placeBits = 63;
    static constexpr TOptionChoice choices[][3] = {
        {{'P', 356, "TestGK"}, {'N', 357, "TestGKNeg"}},
        {{'P', 356, "TextKAPos"}, {'N', 357, "TextKANeg"}},
        {{'G', 354, "TeStGr"}, {'K', 355, "TeStGK"}},
        {{12, 653, "TextModML"}, {26, 654, "TextModMM"}, {18, 655, "TextModMR"}},
    };
    const auto* chosen = Choose(title, std::span(choices[option]).first(option == TextColumn ? 3 : 2));
    if (!chosen) return {};
    return option == TextColumn ? (value & ~placeBits) | chosen->value : chosen->value;
}

char ChooseWidthKind(char widthKind)
{
    constexpr struct { char kind; int text; const char* icon; } kinds[] = {{'V', 5761, "TextVerzerr"}, {'B', 5762, "TextBreite"}, {'T', 5763, "GRAFTEXT"}};
    constexpr int plain = 1, highlighted = 33;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(5763)};
    for (const auto& entry : kinds) menu.Entries.push_back({GetProgramText(entry.text), entry.icon, entry.kind == widthKind ? highlighted : plain});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? kinds[chosen - 1].kind : widthKind;
}

std::string FontNameForText(std::string_view file)
{
    constexpr size_t longestName = 12;
    constexpr int nameTooLong = 4082, roomForIt = 4083;
    if (file.size() > longestName) file = file.substr(0, file.rfind('.'));        // it is found without, too
    if (file.size() <= longestName) return std::string(file);
    InfoBox(TextLines({nameTooLong, roomForIt}));
    return {};
}

void WarnOfMissingGlyphs(std::span<const TTextSlot> lines)
{
    constexpr int fontLacks = 5754, nothingEngraved = 5755, hardBlank = 160;
    std::map<std::string, std::string> missing;           // by fonts
    for (const auto& [line, frame] : lines) {
        const auto font = FontFileName(std::string_view(line.font));
        if (!FileThere(font) || !LoadHzeFont(font) || FontHeader.glyphs[LastGlyph + 1 - FirstGlyph].offset == 0) continue;      // an empty font shows itself
        for (const char typed : std::string_view(line.text)) {
            const int character = line.caseMode == 'G' ? UpperCaseCharCode(uint8_t(typed)).character : uint8_t(typed);
            if (character <= ' ' || character == hardBlank || GlyphDefined(character)) continue;
            if (auto& known = missing[font]; known.find(char(character)) == std::string::npos) (known += ' ') += char(character);
        }
    }
    for (const auto& [font, characters] : missing)
        InfoBox(font + "\r\n" + GetProgramText(fontLacks) + characters + "\r\n" + GetProgramText(nothingEngraved));
}

bool ChooseFontOfLine(TTextLineRecord& line)
{
    const auto name = FontNameForText(ChooseFont(std::string_view(line.font), std::string_view(line.text)));
    if (!name.empty() && FontFileName(name) != FontFileName(std::string_view(line.font))) line.font = name;
    return !name.empty();
}

// --- line spacing --------------------------------------------------------------------------------

namespace {

// The same distance in three forms. A spacing is kept in tenths of the height, or below zero as a gap.
struct TSpacingForms { float percent, pitch, gap; };

TSpacingForms FormsOf(float spacing, float height)
{
    const float tenths = spacing >= 0 ? spacing : (height - spacing) / height * 10;
    return {10 * tenths, tenths * height / 10, (tenths - 10) * height / 10};
}

}  // namespace

std::optional<float> LineSpacingDialog(float spacing, float height)
{
    const float before = spacing;
    constexpr float largest = 9999.999f, step = 0.5f;
    constexpr int title = 2076, percent = 2297, pitch = 2298, gap = 2299, width = 26 * 8;
    std::vector<TMultiSpinEntry> rows = {
        {GetProgramText(percent), 0, 0, largest, 10}, {GetProgramText(pitch), 0, 0, largest, step}, {GetProgramText(gap), 0, -height, largest, step},
    };
    const auto show = [&] {
        const auto forms = FormsOf(spacing, height);
        rows[0].Value = rows[0].Spin.Value = forms.percent;
        rows[1].Value = rows[1].Spin.Value = forms.pitch;
        rows[2].Value = rows[2].Spin.Value = forms.gap;
    };
    const TModalScreen modal;
    TPopupWindowRecord window;
    show();
    const int column = (ScreenMaxX - width) / 16;
    LayOutMultiSpinWindow(column, column + 4, ScreenMaxY / 32 - 5, rows, window, GetProgramText(title));
    DrawMultiSpinWindow(rows, window, GetProgramText(title));
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) {
        const auto shown = FormsOf(spacing, height);
        code = RunMultiSpinWindow(rows);
        if (rows[0].Value != shown.percent) spacing = rows[0].Value / 10;
        else if (rows[1].Value != shown.pitch) spacing = rows[1].Value * 10 / height;
        else if (rows[2].Value != shown.gap) spacing = rows[2].Value > 0 ? -rows[2].Value : (rows[2].Value + height) / height * 10;
        show();
        for (const auto& row : rows) DrawSpinValue(row.Spin);
    }
    return spacing == before && code == LeaveCancel ? std::nullopt : std::optional(spacing);       // changes stay, however the window was closed
}

// --- the plain list ------------------------------------------------------------------------------

namespace {

constexpr std::string_view ListFile = "HS05.TMP";

// "012:" or "1012:"
std::string_view WithoutNumber(std::string_view line)
{
    const auto digits = line.find_first_not_of("0123456789");
    if ((digits == 3 || digits == 4) && line[digits] == ':') line.remove_prefix(digits + 1);
    return line;
}

// An empty line empties its text. Where lines were added it only parts them, unless its text is empty anyhow.
std::vector<std::string> TextsOfList(bool numbered, std::span<const TTextSlot> present)
{
    auto lines = ReadListLines(ListFile, ListToEngrave);
    while (lines.size() > present.size() && lines.back().empty()) lines.pop_back();
    const bool added = lines.size() > present.size();
    std::vector<std::string> texts;
    for (const auto& line : lines) {
        const auto text = numbered ? WithoutNumber(line) : std::string_view(line);
        if (!line.empty()) texts.emplace_back(text.empty() ? " " : text);     // a number alone still holds its place
        else if (!numbered && texts.size() < present.size() && (!added || !TextLineHasText(present[texts.size()].line))) texts.emplace_back();
    }
    return texts;
}

constexpr std::string_view BlankLine = "\x01";

void MoveDown(TTextLineRecord& line)                      // by its own pitch
{
    const auto place = NextLinePosition(line, line);
    line.x = place.x;
    line.y = place.y;
}

}  // namespace

// A blank keeps an empty line's place in the list. What is typed beside it would stand off the middle of its sign.
std::string InPlaceOf(std::string_view old, const std::string& text)
{
    if (old != BlankLine && old != " ") return text;
    auto typed = text;
    std::erase(typed, BlankLine[0]);
    typed = TrimLeadingBlanks(TrimTrailingBlanks(typed));
    return typed.empty() ? text : typed;
}

int ExportTextsToList(std::string_view store, bool numbered)
{
    std::vector<std::string> list;
    for (const auto& slot : ReadTextStore(store).lines) {
        const auto number = numbered ? ZeroPaddedLongText(std::ssize(list) + 1, 3) + ':' : "";
        list.push_back(number + (slot.line.text == BlankLine ? " " : slot.line.text.str()));
    }
    return WriteListLines(ListFile, list) ? int(list.size()) : 0;
}

void ImportTextsFromList(std::string_view storeFile, bool replace, bool numbered, int first, int last)
{
    if (!FileThere(ListFile)) return;
    auto store = ReadTextStore(storeFile);
    const size_t begin = std::max(first, 1) - 1;
    if (begin > store.lines.size() || last <= 0) return;
    const auto texts = TextsOfList(numbered, std::span(store.lines).subspan(begin, std::min(store.lines.size(), size_t(last)) - begin));
    size_t end = std::min(begin + texts.size(), size_t(last));
    if (end > MaxTextLines) return ErrorBox(MessageTooManyLines);

    TTextSlot slot{DefaultTextLine(), {}};
    for (size_t i = begin; i < end; i++) {
        if (i < store.lines.size()) slot.line = store.lines[i].line;
        else store.lines.emplace_back();
        const auto old = store.lines[i].line.text.str();
        const auto& text = texts[i - begin];
        slot.line.text = text.empty() && !old.empty() ? " " : InPlaceOf(old, text);
        store.lines[i] = slot;
        MoveDown(slot.line);
    }
    if (replace) {
        store.lines.resize(end);
        end -= std::erase_if(store.lines, [](const TTextSlot& present) { return present.line.text.empty(); });         // they were empty before
    } else for (size_t i = end; i < std::min(store.lines.size(), size_t(last)); i++) store.lines[i].line.text = " ";
    if (WriteTextStore(store, storeFile)) WarnOfMissingGlyphs(std::span(store.lines).subspan(begin, std::max(end, begin) - begin));
}

bool EditTextStoreTexts(bool numbered, std::string_view store)
{
    constexpr int width = 75, fewestLines = 14, behindNumber = 4;
    const int count = ExportTextsToList(store, numbered);
    if (ErrorCode > 0 || !EditTextFile(ListFile, width, std::max(count + 6, fewestLines), numbered ? behindNumber : 0)) return false;
    ImportTextsFromList(store, true, numbered);
    return true;
}
