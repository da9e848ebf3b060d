#include "fonts/font_list.h"

#include <algorithm>

#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "platform/files.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr std::string_view ListFile = "VoxaHZE.PAR";
constexpr size_t LongestBase = 12, MostFonts = 2000;
constexpr int MessageNoFonts = 289;

#pragma pack(push, 1)
struct TFileText { TText<24> text; };
struct TTitleText { TText<32> text; };
#pragma pack(pop)

std::vector<TFontEntry> ParseFontList(std::string_view bytes)
{
    TByteReader in{bytes};
    const int count = Read<int16_t>(in) - 1;
    if (count < 0 || Remaining(in) < size_t(count) * (sizeof(TFileText) + sizeof(TTitleText))) return {};
    std::vector<TFontEntry> fonts(static_cast<size_t>(count));
    for (auto& font : fonts) font.file = Read<TFileText>(in).text.str();
    for (auto& font : fonts) font.title = Read<TTitleText>(in).text.str();
    return fonts;
}

void WriteFontList(const std::vector<TFontEntry>& fonts)
{
    auto out = WriteNewFile(ListFile);
    Put(out, int16_t(fonts.size() + 1));
    for (const auto& font : fonts) Put(out, TFileText{font.file});
    for (const auto& font : fonts) Put(out, TTitleText{font.title});
    FinishFile(out);
}

// Fonts are found by the first 12 characters of their name. Empty when every such name is taken.
std::string ShortFontName(const std::string& file)
{
    const std::string base = FileBaseName(file);
    if (base.size() <= LongestBase) return file;
    std::string name = base.substr(0, LongestBase) + ".HZE";
    for (int number = 1; FileThere(name); number++) {
        if (number > 99) return {};
        name = base.substr(0, LongestBase - 2) + (number < 10 ? "0" : "") + std::to_string(number) + ".HZE";
    }
    return RenameFileLogged(file, name) ? name : "";
}

std::vector<std::string> FontFiles()
{
    std::vector<std::string> files;
    for (const auto& entry : FindEntries("*.*", AttributeArchive))
        if (entry.name.find(".HZE") != std::string::npos || entry.name.find(".hze") != std::string::npos) files.push_back(entry.name);
    return files;
}

std::vector<TFontEntry> FontsInFolder()
{
    std::vector<TFontEntry> fonts;
    for (const auto& found : FontFiles()) {
        const std::string file = ShortFontName(found);
        if (!file.empty() && fonts.size() < MostFonts) fonts.push_back({file, ReadFontTitle(file)});
    }
    return fonts;
}

// Fonts are also copied into the folder, deleted and renamed while nobody tells the list.
bool ListsTheFolder(const std::vector<TFontEntry>& fonts)
{
    auto files = FontFiles();
    std::vector<std::string> listed;
    for (const auto& font : fonts) listed.push_back(font.file);
    std::ranges::sort(files);
    std::ranges::sort(listed);
    return files == listed || fonts.size() == MostFonts;
}

std::vector<TFontEntry> PlaceholderFont()
{
    SetDefaultFontHeader();
    WriteFontHeaderFile("LEER.HZE");
    InfoBox(TextLines({5, MessageNoFonts}));
    return {{"LEER.HZE", FontHeader.title.str()}};
}

// --- the font chooser ----------------------------------------------------------------------------

constexpr int RowsShown = 15, RowHeight = 16;

struct TFontChooser {
    std::vector<TFontEntry> fonts;
    std::string sample;
    int selected = 0, top = 0;                // from 0
    TPopupWindowRecord window;
    TScreenRegion ok, cancel, list, preview;
    TScrollArrows arrows;
    uint32_t lastClick = 0;

    int Count() const { return int(fonts.size()); }
    void Place();
    void Draw();
    void DrawRows() const;
    void Select(int font);
    void ScrollTo(int row);
    int ScrollTarget() const;
    bool ClickedRow();
    int LeftButton();
    int TakeKey(const TFieldInput& input);
    int Step();
};

void TFontChooser::Place()
{
    constexpr int width = 484, windowTop = 65, windowBottom = 442;
    window.X2 = WorkRight;
    window.X1 = window.X2 - width;
    window.Y1 = windowTop;
    window.Y2 = windowBottom;
}

void TFontChooser::Draw()
{
    DrawOkCancelFrame(window, GetProgramText(350) + " " + GetProgramText(757), false, ok, cancel);
    list = {true, window.X1 + 8, window.Y1 + 31, window.X1 + 460, window.Y1 + 31 + RowsShown * RowHeight + 5};
    preview = {true, list.x1, list.y2 + 4, window.X2 - 8, window.Y2 - 8};
    DrawSunkenBox(list.x1, list.y1, list.x2, list.y2);
    arrows = DrawScrollArrows(window.X2 - 7, list.y1, list.y2, 18);
    DrawRows();
    DrawFontPreview(fonts[selected].file, sample, preview);
}

void TFontChooser::DrawRows() const
{
    constexpr int titleX = 160;
    for (int row = 0; row < RowsShown; row++) {
        const int font = top + row, y = list.y1 + 3 + row * RowHeight;
        const bool current = font == selected;
        FillRectRGB(list.x1 + 2, y, list.x2 - 2, y + RowHeight - 1, current ? AccentColor : 0xFFFFFF);
        if (font >= Count()) continue;
        SetPenTextRGB(current ? 0xFFFFFF : 0);
        DrawTextDialogFont(list.x1 + 6, y + TextAbove, FileBaseName(fonts[font].file));
        DrawTextDialogFont(list.x1 + titleX, y + TextAbove, "| " + fonts[font].title);
    }
}

void TFontChooser::Select(int font)
{
    font = std::clamp(font, 0, Count() - 1);
    if (font == selected) return;
    selected = font;
    top = std::clamp(top, selected - RowsShown + 1, selected);
    DrawRows();
    DrawFontPreview(fonts[selected].file, sample, preview);
}

void TFontChooser::ScrollTo(int row)
{
    row = std::clamp(row, 0, std::max(Count() - RowsShown, 0));
    if (row == top) return;
    top = row;
    DrawRows();
}

int TFontChooser::ScrollTarget() const
{
    if (arrows.Top.Contains(MouseX, MouseY)) return top - 1;
    if (arrows.PageUp.Contains(MouseX, MouseY)) return top - RowsShown;
    if (arrows.PageDown.Contains(MouseX, MouseY)) return top + RowsShown;
    if (arrows.Bottom.Contains(MouseX, MouseY)) return top + 1;
    return -1000;
}

// Selects the row under the mouse; true for the second press of a double click.
bool TFontChooser::ClickedRow()
{
    constexpr int doubleClick = 40;           // hundredths of a second
    const int font = top + (MouseY - list.y1 - 3) / RowHeight;
    if (font < 0 || font >= Count()) return false;
    const bool again = font == selected && !HundredthsElapsed(lastClick, doubleClick);
    HundredthsElapsed(lastClick, 0);
    Select(font);
    WaitMouseRelease();
    return again;
}

int TFontChooser::LeftButton()
{
    if (ok.Contains(MouseX, MouseY)) return LeaveAccept;
    if (cancel.Contains(MouseX, MouseY)) return LeaveCancel;
    if (list.Contains(MouseX, MouseY)) return ClickedRow() ? LeaveAccept : LeaveNone;
    if (DragPopupWindow(window)) {
        Draw();
        return LeaveNone;
    }
    constexpr int untilRepeat = 40, repeat = 5;
    uint32_t stamp = 0;
    HundredthsElapsed(stamp, 0);
    for (int wait = untilRepeat; ScrollTarget() > -1000 && MouseState() == MouseLeft; wait = repeat) {
        ScrollTo(ScrollTarget());
        while (MouseState() == MouseLeft && !HundredthsElapsed(stamp, wait)) UpdateMouseState();
    }
    return LeaveNone;
}

int TFontChooser::TakeKey(const TFieldInput& input)
{
    const int code = LeavingCodeOf(input);
    if (code == LeaveAccept) return code;
    if (!input.Extended) return code == LeaveNext ? LeaveAccept : code == LeaveCancel ? code : LeaveNone;
    const int step = code == LeaveUp ? -1 : code == LeaveDown ? 1 : code == LeavePageUp ? -RowsShown
        : code == LeavePageDown ? RowsShown : 0;
    if (step != 0) Select(selected + step);
    return LeaveNone;
}

int TFontChooser::Step()
{
    const auto input = ReadFieldInput();
    if (UiInterrupt) return LeaveCancel;
    if (WheelDelta != 0) {
        ScrollTo(top + (WheelDelta > 0 ? -1 : 1));
        WheelDelta = 0;
    }
    if (input.Mouse == MouseLeft) return LeftButton();
    if (input.Mouse != MouseNone) return input.Mouse == MouseRight ? LeaveCancel : LeaveNone;
    return input.Key != 0 ? TakeKey(input) : LeaveNone;
}

}  // namespace

std::vector<TFontEntry> ReadFontList()
{
    const auto fonts = ParseFontList(FileThere(ListFile) ? ReadWholeFile(ListFile) : "");
    if (!fonts.empty() && ListsTheFolder(fonts)) return fonts;
    RebuildFontList(!fonts.empty() && std::ranges::is_sorted(fonts, {}, &TFontEntry::file));        // in the user's order
    return ParseFontList(ReadWholeFile(ListFile));
}

void RebuildFontList(bool byFileName)
{
    PrintStatusLine(-1, GetProgramText(814));
    auto fonts = FontsInFolder();
    if (fonts.empty()) fonts = PlaceholderFont();
    const auto key = [=](const TFontEntry& font) { return std::pair(byFileName ? "" : FontTitleSortKey(font.title), font.file); };
    std::ranges::sort(fonts, {}, key);
    WriteFontList(fonts);
    RestoreButtonBar();
}

void AskRebuildFontList()
{
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY - 32,
                          .Entries = {{GetProgramText(2011), "SPEICHE"}, {GetProgramText(2012), "AKTNAVIG"}, {GetProgramText(2013)}}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1 || chosen == 2) RebuildFontList(chosen == 1);
}

void CheckFontFilesPresent()
{
    if (FindEntries("*.HZE").empty()) ErrorBox(MessageNoFonts);
}

std::string ReadFontTitle(std::string_view file)
{
    TRecordFile font;
    THzeFontHeader header;
    header.title = "";
    AssignLogged(font, file);
    if (!ResetLogged(font, 1, ModeRead)) return {};
    BlockReadLogged(font, &header, sizeof(header));
    CloseLogged(font);
    return header.title.str();
}

void WriteFontHeaderFile(std::string_view file)
{
    if (!file.empty()) WriteWholeFile(file, BytesOf(FontHeader));
}

std::string FontTitleSortKey(std::string_view title)
{
    constexpr struct { uint8_t character; const char* letters; } spelled[] = {
        {129, "UE"}, {154, "UE"}, {220, "UE"}, {252, "UE"}, {132, "AE"}, {142, "AE"}, {196, "AE"}, {228, "AE"},
        {148, "OE"}, {153, "OE"}, {214, "OE"}, {246, "OE"}, {223, "SS"}, {225, "SS"},
    };
    std::string key;
    for (const char c : title) {
        const auto found = std::find_if(std::begin(spelled), std::end(spelled), [=](const auto& s) { return s.character == uint8_t(c); });
        if (found != std::end(spelled)) key += found->letters;
        else key += c >= 'a' && c <= 'z' ? char(c - 32) : c;
    }
    return key.substr(0, 32);
}

std::string ChooseFont(std::string_view current, std::string_view sample, TFontUse use)
{
    const TModalScreen modal;
    TFontChooser chooser;
    chooser.fonts = ReadFontList();
    chooser.sample = sample;
    if (use == FontToWriteWith) std::erase_if(chooser.fonts, [](const TFontEntry& font) { return FileByteSize(font.file) <= int64_t(sizeof(THzeFontHeader)); });
    if (chooser.fonts.empty()) return {};
    for (const auto& file : {std::string(DefaultFontFile), FontFileName(current)})
        if (const auto found = std::ranges::find(chooser.fonts, file, &TFontEntry::file); found != chooser.fonts.end())
            chooser.selected = int(found - chooser.fonts.begin());
    chooser.top = std::clamp(chooser.selected, 0, std::max(chooser.Count() - RowsShown, 0));

    chooser.Place();
    OpenPopupWindow(chooser.window);
    chooser.Draw();
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) code = chooser.Step();
    WaitMouseRelease();
    return code == LeaveAccept ? chooser.fonts[chooser.selected].file : "";
}

// Drawn large and averaged down, so that the curves look as round as they are.
void DrawFontPreview(std::string_view file, std::string_view sample, const TScreenRegion& box)
{
    constexpr int finer = 4;
    constexpr float unitsHigh = 18, baseLine = 5, spacing = 2.5f;
    const int width = box.x2 - box.x1 - 3, height = box.y2 - box.y1 - 3;
    const float scale = float(height * finer) / unitsHigh;
    TCanvas large(width * finer, height * finer);
    large.SetPen(0, TRop::Copy, 0xFFFF, finer);

    const std::string text = sample.empty() ? std::string("ABCÄabcö123ü!&?ß"_t) : std::string(sample.substr(0, 30));
    LoadHzeFont(file);
    float x = 1;
    for (size_t i = 0; i < text.size() && x * scale < float(large.Width()); i++) {
        const int character = uint8_t(text[i]);
        TVectorArray lines;
        InterpretGlyph({.character = character, .x = x, .y = baseLine}, lines);
        TPixel from;
        for (const TVectorRecord record : lines) {
            const TPixel to{int(record.x * scale), large.Height() - int(record.y * scale)};
            if (record.kind == KindPoint) large.Line(from.x, from.y, to.x, to.y);
            from = to;
        }
        const float letter = GlyphWidth(character);
        if (GlyphDefined(character) || letter > 0) x += letter + spacing + float(KerningInText(character, uint8_t(text[i + 1]))) / 10;
    }
    TCanvas shown(width, height);
    shown.Stretch(large, {0, 0, large.Width(), large.Height()}, {0, 0, width, height});
    DrawSunkenBox(box.x1, box.y1, box.x2, box.y2);
    DrawBitmapAt(box.x1 + 2, box.y1 + 2, shown);
}
