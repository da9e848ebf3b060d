#include "text/text_mode.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "edit/guide_lines.h"
#include "edit/overlay.h"
#include "edit/rubber_band.h"
#include "fonts/font_list.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "text/line_values.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "text/text_options.h"
#include "text/text_picking.h"
#include "text/text_tool_settings.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/world_view.h"

namespace {

class TTextMode {
public:
    void Run(int line);

private:
    void Load();                              // the marks stay
    TTextSlot& Slot(int number) { return store.lines[number - 1]; }
    bool HasText(int number) { return number <= int(store.lines.size()) && TextLineHasText(Slot(number).line); }
    bool IsMarked(int number) const { return std::ranges::find(marked, number) != marked.end(); }

    // --- marks ---
    void Draw();
    void Mark(int number);
    void MarkAll();
    void MarkInBox(const TExtentsRecord& box);
    int NearestText(const TVectorRecord2D& point);
    void MarkByClickOrBox();
    void AskWhatToMark();

    // --- the marked lines ---
    template <class TChange>
    void ChangeMarked(TChange change);        // one step to undo
    void Store();
    std::vector<TTextSlot> MarkedSlots();
    void TakeOver(const TTextLineRecord& first, TLineProperty property);
    void Scale();
    void Move(int axes);
    void Align(int axes);
    void Delete();
    void CentreOnObject();
    void CentreMarked(const TExtentsRecord& object, bool alone);
    void FontsByHeight();
    void ChangeLayer();
    void RunCommandOfMode();
    void RunCommandOnMarked();
    const TEditedLines lines{
        [this] { return Slot(marked.front()).line; },
        [this](const TTextLineRecord& line, TLineProperty property) { TakeOver(line, property); },
        [this] { Load(); RedrawInMode(ModeDrawing); },
    };

    // --- vectors ---
    struct TConversion { bool deletes = false, toOwnLayers = true; int target = CurrentLayer; };
    bool AskConversion(TConversion& conversion);
    bool WouldOverlap(const TConversion& conversion);
    void Convert();

    TTextStore store;
    std::vector<int> marked;                  // in the order in which they were marked
    TOverlay overlay;
};

enum TAxes { AxisX = 1, AxisY = 2, BothAxes = 3 };
constexpr int ColorMarked = 13, ColorUnmarked = 3, ReferenceMark = 9;

void TTextMode::Load()
{
    store = ReadTextStore();
    for (auto& slot : store.lines) slot.frame = LayoutTextLine(store.header, slot.line);
    std::erase_if(marked, [this](int number) { return !HasText(number); });
}

// --- marks -----------------------------------------------------------------------------------------

void DrawOutline(const TVectorArray& outline)
{
    for (const TVectorRecord r : outline) r.kind == KindContour ? WorldMoveTo(r.x, r.y) : WorldLineTo(r.x, r.y);
}

void TTextMode::Draw()
{
    for (int number = 1; number <= int(store.lines.size()); number++) {
        if (!HasText(number)) continue;
        const auto& [line, frame] = Slot(number);
        SetDrawMode(CopyMode, IsMarked(number) ? ColorMarked : ColorUnmarked);
        if (IsMarked(number)) {
            DrawOutline(TextFrameOutline(frame));
            SetDrawMode(CopyMode, LayerColor(line.layer));                    // strokes may lie on the frame
            if (LayerActive[line.layer]) DrawTextLineVectors(store.header, line, frame);
            SetDrawMode(CopyMode, ColorMarked);
        }
        DrawPointMarker(ReferenceMark, line.x, line.y);
    }
}

void TTextMode::Mark(int number)
{
    if (number > 0 && HasText(number) && !IsMarked(number)) marked.push_back(number);
}

void TTextMode::MarkAll()
{
    marked.clear();                           // in the order of their lines, or a new line spacing would mix them up
    for (int number = 1; number <= int(store.lines.size()); number++) Mark(number);
}

void TTextMode::MarkInBox(const TExtentsRecord& box)
{
    for (int number = 1; number <= int(store.lines.size()); number++) {
        const auto& line = Slot(number).line;
        if (line.x >= box.min.x && line.x <= box.max.x && line.y >= box.min.y && line.y <= box.max.y) Mark(number);
    }
}

// By its reference point, or else the text that was clicked on.
int TTextMode::NearestText(const TVectorRecord2D& point)
{
    constexpr float reach = 20;               // pixels
    int nearest = 0;
    float least = reach / ScaleX;
    for (int number = 1; number <= int(store.lines.size()); number++) {
        const auto& line = Slot(number).line;
        const float distance = std::hypot(line.x - point.x, line.y - point.y);
        if (!HasText(number) || distance >= least) continue;
        least = distance;
        nearest = number;
    }
    return nearest > 0 ? nearest : PickTextLineAtPoint(TextStoreFile, -1, point);
}

TVectorArray Rectangle(const TVectorRecord2D& a, const TVectorRecord2D& b)
{
    return {{KindContour, a.x, a.y, 0}, {KindPoint, b.x, a.y, 0}, {KindPoint, b.x, b.y, 0}, {KindPoint, a.x, b.y, 0}, {KindPoint, a.x, a.y, 0}};
}

void TTextMode::MarkByClickOrBox()
{
    constexpr int slip = 6;                   // pixels: a smaller box is a click
    const auto start = CursorWorldPos;
    const int startX = MouseX, startY = MouseY;
    if (ShiftKeyUp()) marked.clear();
    {
        const TFreeCursor picks;
        TRubberBand band;
        while (MouseState() == MouseLeft) {
            TrackCursorQuiet();
            band.Show(Rectangle(start, CursorWorldPos));
        }
    }
    const auto end = CursorWorldPos;
    if (std::abs(MouseX - startX) <= slip && std::abs(MouseY - startY) <= slip) return Mark(NearestText(start));
    MarkInBox({{KindBoxMin, std::min(+start.x, +end.x), std::min(+start.y, +end.y)}, {KindBoxMax, std::max(+start.x, +end.x), std::max(+start.y, +end.y)}});
}

void TTextMode::AskWhatToMark()
{
    constexpr int title = 1555, none = 1556, all = 1557;
    auto menu = MenuAtCursor(title);
    menu.Entries = {{GetProgramText(none), "EntMarkAlle"}, {GetProgramText(all), "SUCHALLE"}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) marked.clear();
    if (chosen == 2) MarkAll();
}

// --- changes of the marked lines -------------------------------------------------------------------

void TTextMode::Store()
{
    for (const int number : marked) Slot(number).frame = LayoutTextLine(store.header, Slot(number).line);
    WriteTextSlots(1, store.lines);
}

std::vector<TTextSlot> TTextMode::MarkedSlots()
{
    std::vector<TTextSlot> slots;
    for (const int number : marked) slots.push_back(Slot(number));
    return slots;
}

template <class TChange>
void TTextMode::ChangeMarked(TChange change)
{
    TakeUndoSnapshot(UndoTexts);
    for (const int number : marked) change(Slot(number).line);
    Store();
}

void TTextMode::TakeOver(const TTextLineRecord& first, TLineProperty property)
{
    for (size_t i = 0; i < marked.size(); i++) {
        auto& line = Slot(marked[i]).line;
        CopyTextProperty(line, first, property);
        if (property != PropertyLineSpacing || i == 0) continue;
        const auto place = NextLinePosition(Slot(marked[i - 1]).line, line);
        line.x = place.x;
        line.y = place.y;
    }
    Store();
    RedrawInMode(ModeDrawing);
    if (property == PropertyFont) WarnOfMissingGlyphs(MarkedSlots());
}

void TTextMode::Scale()
{
    constexpr int entryScale = 13, commandScale = 1323;
    float factor = 1;
    if (AskRealValue(MenuTextOfCommand(commandScale), entryScale, factor, 0.001f, 1000, 0.05f) == LeaveCancel || factor == 1) return;
    ChangeMarked([=](TTextLineRecord& line) { line.height *= factor; });
}

// The marked frames follow the cursor with the reference point that was nearest to it.
void TTextMode::Move(int axes)
{
    const auto distance = [this](int number) { return std::hypot(Slot(number).line.x - CursorWorldPos.x, Slot(number).line.y - CursorWorldPos.y); };
    const auto from = Slot(*std::ranges::min_element(marked, {}, distance)).line;
    TVectorArray outlines;
    for (const int number : marked) std::ranges::copy(TextFrameOutline(Slot(number).frame), std::back_inserter(outlines));

    TLinePosition by{0, 0};
    TRubberBand band;
    const auto follow = [&] {
        auto point = CursorWorldPos;
        SnapToGuideLines(point);
        by = {axes & AxisX ? point.x - from.x : 0, axes & AxisY ? point.y - from.y : 0};
        if (!ShiftKeyUp()) (std::abs(by.x) > std::abs(by.y) ? by.y : by.x) = 0;
        auto moved = outlines;
        TransformRecords({MovePoints, by.x, by.y}, moved);
        band.Show(std::move(moved));
    };
    const auto answer = AskNumbersOrPlace(GetProgramText(PromptPoint), 2, follow);
    band.Hide();
    if (!answer) return;
    if (answer->typed.Count == 2) by = {axes & AxisX ? +answer->typed.Points[0].x : 0, axes & AxisY ? +answer->typed.Points[0].y : 0};
    ChangeMarked([=](TTextLineRecord& line) { line.x += by.x, line.y += by.y; });
}

void TTextMode::Align(int axes)
{
    const auto answer = AskNumbersOrPlace(GetProgramText(axes == AxisX ? 74 : 75), 1);
    if (!answer) return;
    const bool typed = answer->typed.Count == 1;
    const float place = typed ? answer->typed.Points[0].x : axes == AxisX ? answer->clicked.x : answer->clicked.y;
    ChangeMarked([=](TTextLineRecord& line) { (axes == AxisX ? line.x : line.y) = place; });
}

void TTextMode::Delete()
{
    TakeUndoSnapshot(UndoTexts);
    for (const int number : marked) Slot(number).line.text = "";
    marked.clear();
    std::erase_if(store.lines, [](const TTextSlot& slot) { return !TextLineHasText(slot.line); });
    WriteTextStore(store);
}

void TTextMode::ChangeLayer()
{
    const auto layer = ChooseLayer(Slot(marked.front()).line.layer, ChooseTextLayer);
    if (layer) ChangeMarked([&](TTextLineRecord& line) { line.layer = int16_t(*layer); });
}

// --- centring --------------------------------------------------------------------------------------

int AskAxes()
{
    constexpr int title = 1304;
    auto menu = MenuAtCursor(title);
    menu.Entries = {{"X + Y", "TeModMiZe"}, {"X", "TeModZe"}, {"Y", "TeModMi"}};
    constexpr int axes[] = {BothAxes, AxisX, AxisY};
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? axes[chosen - 1] : 0;
}

void TTextMode::CentreMarked(const TExtentsRecord& object, bool alone)
{
    constexpr float clearly = 1.5f;
    const auto text = ExtentsOfTexts(marked);
    const float x = (object.min.x + object.max.x) / 2, y = (object.min.y + object.max.y) / 2;
    const float dx = x - (text.min.x + text.max.x) / 2, dy = y - (text.min.y + text.max.y) / 2;
    int axes = alone && std::abs(dx) >= clearly * std::abs(dy) ? AxisX : alone && std::abs(dy) >= clearly * std::abs(dx) ? AxisY : 0;
    if (axes == 0) axes = AskAxes();
    if (axes == 0) return;
    ChangeMarked([&](TTextLineRecord& line) {
        if (marked.size() > 1 || line.radius != 0) {
            if (axes & AxisX) line.x += dx;
            if (axes & AxisY) line.y += dy;
            return;
        }
        if (axes & AxisX) line.x = x, line.alignment = uint8_t((line.alignment & AlignRow) | AlignCentre);
        if (axes & AxisY) line.y = y, line.alignment = uint8_t((line.alignment & AlignColumn) | AlignMiddle);
    });
}

void TTextMode::CentreOnObject()
{
    constexpr int whichText = 1167;
    const bool alone = marked.empty();        // a text marked for this command only
    if (alone) {
        const auto answer = AskNumbersOrPlace(GetProgramText(whichText), 2);
        if (answer) Mark(NearestText(answer->clicked));
        if (marked.empty()) return;
        RedrawInMode(ModeDrawing);
    }
    if (const auto object = PickObjectBox()) CentreMarked(*object, alone);
    if (alone) marked.clear();
}

// --- fonts by height class -------------------------------------------------------------------------

struct THeightClasses { float first; int firstFont; float second; int secondFont, thirdFont; };     // fonts count in the font list

bool AskHeightClasses(THeightClasses& classes, const std::vector<TFontEntry>& fonts)
{
    constexpr int title = 677, caption = 678, wrongOrder = 679, again = 680;
    using T = THeightClasses;
    const auto indexOf = [&](std::string_view file) { return int(std::ranges::find(fonts, file, &TFontEntry::file) - fonts.begin()); };
    const auto name = [&](int font) { return fonts[font].file; };
    const auto pick = [&](int font) {
        const auto chosen = ChooseFont(name(font));
        return chosen.empty() ? font : std::min(indexOf(chosen), int(fonts.size()) - 1);
    };
    const auto limit = Row::Number(0.1f, 9999.999f);
    const auto font = Row::Picked(name, pick, 14);
    for (;;) {
        if (!EditSettings(classes, title, {{caption, &T::first, limit}, {350, &T::firstFont, font}, {caption, &T::second, limit}, {350, &T::secondFont, font},
                                           {350, &T::thirdFont, font}})) return false;
        if (classes.first < classes.second && classes.second < 9999.999f) return true;
        if (!AskYesNoTwoLines(GetProgramText(wrongOrder), GetProgramText(again))) return false;
    }
}

void TTextMode::FontsByHeight()
{
    const auto fonts = ReadFontList();
    auto settings = GetParam(TextToolSettingsBlock);
    const auto indexOf = [&](const TText<12>& font) {
        const auto found = std::ranges::find_if(fonts, [&](const TFontEntry& entry) { return entry.file.starts_with(std::string_view(font)); });
        return font.empty() || found == fonts.end() ? 0 : int(found - fonts.begin());
    };
    THeightClasses classes{settings.FirstLimit, indexOf(settings.FirstFont), settings.SecondLimit, indexOf(settings.SecondFont), indexOf(settings.ThirdFont)};
    const bool confirmed = AskHeightClasses(classes, fonts);
    const auto nameOf = [&](int font) { return TText<12>(FontNameForText(fonts[font].file)); };
    settings.FirstLimit = classes.first;
    settings.SecondLimit = classes.second;
    settings.FirstFont = nameOf(classes.firstFont);
    settings.SecondFont = nameOf(classes.secondFont);
    settings.ThirdFont = nameOf(classes.thirdFont);
    PutParam(TextToolSettingsBlock, settings);
    if (!confirmed) return;
    ChangeMarked([&](TTextLineRecord& line) {
        line.font = line.height <= settings.FirstLimit ? settings.FirstFont
            : line.height <= settings.SecondLimit ? settings.SecondFont : settings.ThirdFont;
    });
    WarnOfMissingGlyphs(MarkedSlots());
}

// --- texts into vectors ----------------------------------------------------------------------------

bool TTextMode::WouldOverlap(const TConversion& conversion)
{
    if (conversion.deletes) return false;
    return conversion.toOwnLayers || std::ranges::any_of(marked, [&](int number) { return Slot(number).line.layer == conversion.target; });
}

bool TTextMode::AskConversion(TConversion& conversion)
{
    constexpr int title = 2035, keep = 2036, remove = 2037, ownLayers = 2038, target = 2039, start = 2040;
    const auto state = [](bool inForce) { return inForce ? EntryChosen : EntryBlack; };
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(title)};
    for (;;) {
        menu.Entries = {
            {GetProgramText(keep), "TextZeile", state(!conversion.deletes)},
            {GetProgramText(remove), "LOESCHEN", state(conversion.deletes)},
            {GetProgramText(ownLayers), "TextLayer", state(conversion.toOwnLayers)},
            {GetProgramText(target) + std::to_string(conversion.target), "ZielLayer", state(!conversion.toOwnLayers)},
            {GetProgramText(start), "OK"},
        };
        switch (ShowPopupMenu(menu)) {
        case 1: conversion.deletes = false; break;
        case 2: conversion.deletes = true; break;
        case 3: conversion.toOwnLayers = true; break;
        case 4:
            conversion.target = ChooseLayer(conversion.target).value_or(conversion.target);
            conversion.toOwnLayers = false;
            break;
        case 5:
            if (!WouldOverlap(conversion)) return true;
            if (AskGoOn({1505, 2306, 2307})) return true;
            break;
        default: return false;
        }
    }
}

void TTextMode::Convert()
{
    TConversion conversion;
    if (!RequireFonts(MarkedSlots()) || !AskConversion(conversion)) return;
    TLettersOfLayers layers;
    auto left = store;
    for (const int number : marked) {
        const auto& [line, frame] = Slot(number);
        const int layer = conversion.toOwnLayers ? line.layer : conversion.target;
        if (WriteTextLineVectors(store.header, line, frame, layers[layer]) && conversion.deletes) left.lines[number - 1].line.text = "";
    }
    TakeUndoSnapshot(UndoTexts);
    if (conversion.deletes) std::erase_if(left.lines, [](const TTextSlot& slot) { return !TextLineHasText(slot.line); });
    if (!StoreLetters(layers, left) || !conversion.deletes) return;
    marked.clear();
    store = std::move(left);
}

// --- commands --------------------------------------------------------------------------------------

void TTextMode::RunCommandOnMarked()
{
    constexpr int nothingMarked = 1249;
    if (marked.empty()) return ErrorBox(nothingMarked);
    const int command = CurrentCommand;
    if (EditLineValue(command, lines)) return;
    switch (command) {
    case 1323: return Scale();
    case 1356: return Delete();
    case 1357: return ChangeMarked([](TTextLineRecord& line) { line.widthFactor = -line.widthFactor, line.lineWidth = -line.lineWidth; });
    case 1358: return Move(BothAxes);
    case 1359: return Move(AxisX);
    case 1360: return Move(AxisY);
    case 1367: return Convert();
    case 1368: return Align(AxisX);
    case 1369: return Align(AxisY);
    case 1370: return FontsByHeight();
    case CommandChooseLayer: return ChangeLayer();
    default: return;
    }
}

void TTextMode::RunCommandOfMode()
{
    if (CommandHas(CurrentCommand, SameEverywhere | SameInTextModes) || CurrentCommand == CommandToolLibrary) {
        const bool settings = CurrentCommand == CommandSettings;
        ::RunCommand(CurrentCommand);
        Load();                               // with the text settings and the file note of now
        if (settings) RedrawInMode(ModeDrawing);
        return;
    }
    switch (CurrentCommand) {
    case CommandSelect: MarkByClickOrBox(); break;
    case CommandElementMenu: AskWhatToMark(); break;
    case CommandUndo: case CommandRedo:
        if (RestoreUndoSnapshot(CurrentCommand == CommandRedo)) Load();
        break;
    case 1353: MarkAll(); break;
    case 1354: marked.clear(); break;
    case 1355: CentreOnObject(); break;
    default: RunCommandOnMarked();
    }
    RedrawInMode(ModeDrawing);
}

void TTextMode::Run(int line)
{
    constexpr int noText = 78;
    TextBlockMode = false;
    Load();
    if (store.lines.empty()) return ErrorBox(noText);
    Mark(line);
    overlay.Add([this] { Draw(); });
    RedrawInMode(ModeDrawing);
    ReportAndForgetError();
    RunModuleLoop({
        .prepare = [this] {
            if (!marked.empty()) ShowLineValues(Slot(marked.front()).line);
            CurrentCommand = CommandSelect;
        },
        .run = [this](int command) { if (command > 0 && command < MenuPageCommand) RunCommandOfMode(); },
        .release = CheckPointerLeftView,
    });
    CurrentTextLineNumber = marked.empty() ? 1 : marked.front();
}

}  // namespace

void RunTextMode(int line)
{
    ActiveModule = ModuleSignText;
    TTextMode().Run(line);
}
