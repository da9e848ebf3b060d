#include "text/sign_editor.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "edit/guide_lines.h"
#include "fonts/editor/kerning.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/layer_choice.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "text/character_picker.h"
#include "text/line_edits.h"
#include "text/line_values.h"
#include "text/plate_fit.h"
#include "text/text_layout.h"
#include "text/text_mode.h"
#include "text/text_objects.h"
#include "text/text_options.h"
#include "text/text_picking.h"
#include "tools/tool_dialog.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/pasting.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int LongestText = 100;
constexpr int TypingHelp = 1344;

class TSignEditor {
public:
    void Run(TSignEditorMode mode);
    void Turn();                              // while a command is waited for: the text cursor blinks, and keys are typed

private:
    void EnsureLine();
    void ReadCurrentLine();
    void Refresh();                           // after changes anywhere in the store

    // --- typing ---
    void ShowTypedText();
    void StopTyping();                        // until the next command: keys are those of the menus
    void TakeKey(const TFieldInput& input);
    bool TakeEditingKey(const TFieldInput& input);
    bool TakeLineKey(const TFieldInput& input);
    void SetText(const std::string& typed, int newCaret);
    void Insert(std::string_view characters);
    void Paste();
    void GoTo(TTextPlace place);              // line 0: stays
    void GoToLine(int number);
    void BreakLine();
    void RunLineMenu();

    // --- commands ---
    void RunCommandOfLine();
    void PickOrPlaceTextLine();
    void Undo(bool redo);
    void FitToPlate();
    void PlaceBesideObject();
    void ChangeLayer(std::optional<int> layer);
    void RunManyTexts();
    void ZoomToCurrentLine();
    void ResetCurrentLine();
    void DropEmptyLines();
    void ChooseCharacter();
    void EditInTextEditor();
    void EditSpacing();

    void ShowValues() const;
    void ShowPage() const;
    const TEditedLines lines{
        [] { return CurrentTextLine; },
        [this](const TTextLineRecord& line, TLineProperty property) {
            UpdateTextBlock(CurrentTextLineNumber, line, property);
            !TextBlockMode && MovesOtherLines(property) ? view->ShowAll() : view->Show();
        },
        [this] { Refresh(); },
        {}, {}, true,
    };
    std::optional<TBlockView> view;
    std::optional<TTextLineRecord> boxLine;   // the text of a selection, as it was before anything was typed
    int caret = 0;                            // characters in front of it
    bool typing = false;                      // what is typed next belongs to the same step to undo
    bool pasting = false;                     // several lines, which are shown when all are there
};

constinit TSignEditor* Running = nullptr;

// --- the current line ------------------------------------------------------------------------------

void TSignEditor::ShowPage() const
{
    ActiveModule = ModuleTexts;
    RestoreMainScreenPicture(SignPage, "M1-Schild.gif");
}

void TSignEditor::ShowValues() const
{
    constexpr int entryMode = 0, entryNumber = 1, blockMode = 1061, singleLines = 1062;
    if (CurrentTextLine.radius != 0) TextBlockMode = false;           // a line on an arc belongs to no block
    SetSideMenuValue(entryMode, GetProgramText(TextBlockMode ? blockMode : singleLines));
    SetSideMenuValue(entryNumber, std::to_string(CurrentTextLineNumber));
    ShowLineValues(CurrentTextLine);
}

void TSignEditor::ReadCurrentLine()
{
    LoadTextStoreHeader();
    CurrentTextLineNumber = std::clamp<int>(CurrentTextLineNumber, 1, std::max<int>(CurrentTextStoreHeader.lineCount, 1));
    CurrentTextLine = ReadTextLine(CurrentTextLineNumber);
    CurrentTextFrame = LayoutTextLine(CurrentTextStoreHeader, CurrentTextLine);       // a list may have changed the text, but not the width
    caret = std::min(caret, int(CurrentTextLine.text.size()));
    typing = false;
}

void TSignEditor::EnsureLine()
{
    const int count = ReadTextStoreHeader().lineCount;
    if (boxLine && CurrentTextLineNumber > count) WriteTextLine(CurrentTextLineNumber = count + 1, *boxLine);      // undone once too often
    else if (count == 0) AddTextLine(0);
    ReadCurrentLine();
}

void TSignEditor::Refresh()
{
    EnsureLine();
    view->ShowAll();
    view->PlaceCaret(caret);
    ShowValues();
}

void TSignEditor::GoTo(TTextPlace place)
{
    if (place.line == 0) return;
    CurrentTextLineNumber = place.line;
    caret = place.character;
    ReadCurrentLine();
    if (pasting) return;
    view->PlaceCaret(-1);
    view->Show();
    view->PlaceCaret(caret);
    ShowValues();
    StatusLineMode = 0;                       // drawn anew on the next turn
}

void TSignEditor::GoToLine(int number)
{
    if (number < 1 || number > CurrentTextStoreHeader.lineCount) return SignalBeep();
    GoTo({number, int(ReadTextLine(number).text.size())});
}

// --- typing ----------------------------------------------------------------------------------------

TFieldPlace TypedTextPlace() { return {1, 2, StatusLineWidth / 8 - 2}; }

std::string TypedText()
{
    constexpr char keepsPlace = 1;            // of an empty box on a sign
    auto text = CurrentTextLine.text.str();
    std::ranges::replace(text, keepsPlace, ' ');
    return text;
}

void TSignEditor::ShowTypedText()
{
    const auto number = [](float value) { return RealToText(0, 3, value); };
    ClearStatusLine();
    ShowStatusNoticeWithIcon("PosAbs", "X=" + number(CurrentTextLine.x) + " Y=" + number(CurrentTextLine.y));
    DrawFieldText(TypedTextPlace(), TypedText());
}

std::optional<TFieldInput> NextTypedKey()
{
    TypingText = true;
    std::optional<TFieldInput> typed;
    if (KeyWaiting()) {
        typed = TFieldInput{.Key = ReadKeyCode()};
        typed->Extended = typed->Key == 0;
        if (typed->Extended) typed->Key = ReadKeyCode();
    }
    TypingText = false;
    return typed;
}

void TSignEditor::Turn()
{
    if (StatusLineMode == 0) ShowTypedText();
    while (!CommandReady) {
        const auto typed = NextTypedKey();
        if (!typed) break;
        TypingAhead = true;
        TakeKey(*typed);
        TypingAhead = false;
        if (!TypingProc) return;
        if (StatusLineMode == 0) ShowTypedText();
    }
    BlinkTextCursor(TypedTextPlace(), TypedText(), caret + 1);
    view->Blink();
}

std::string CharactersNotIn(std::string_view old, std::string text)
{
    std::erase_if(text, [&](char character) { return old.find(character) != std::string_view::npos; });
    return text;
}

void TSignEditor::SetText(const std::string& typed, int newCaret)
{
    const auto text = typing ? typed : InPlaceOf(CurrentTextLine.text, typed);
    if (!typing) TakeUndoSnapshot(UndoTexts);
    typing = true;
    caret = text == typed ? newCaret : int(text.size());
    TTextSlot added{CurrentTextLine, {}};
    added.line.text = CharactersNotIn(CurrentTextLine.text, text);
    CurrentTextLine.text = text;
    CurrentTextFrame = LayoutTextLine(CurrentTextStoreHeader, CurrentTextLine);
    WriteTextLine(CurrentTextLineNumber, CurrentTextLine, CurrentTextFrame);
    if (pasting) return;
    view->PlaceCaret(-1);
    view->Show();
    view->PlaceCaret(caret);
    ShowLineWidth(CurrentTextLine);
    HideTextCursor();
    DrawFieldText(TypedTextPlace(), text);
    WarnOfMissingGlyphs({&added, 1});
}

void TSignEditor::Insert(std::string_view characters)
{
    auto text = CurrentTextLine.text.str();
    if (int(text.size() + characters.size()) > LongestText) return SignalBeep();
    text.insert(caret, characters);
    SetText(text, caret + int(characters.size()));
}

void TSignEditor::BreakLine()
{
    if (TextBlockMode) return GoTo(SplitTextLine({CurrentTextLineNumber, caret}));
    if (CurrentTextLineNumber < CurrentTextStoreHeader.lineCount) return GoToLine(CurrentTextLineNumber + 1);
    GoTo(AddTextLine(CurrentTextLineNumber));
}

// As if it had been typed, with Enter behind each line but the last. Where that leads to another text, it ends.
void TSignEditor::Paste()
{
    int last = CurrentTextLineNumber;         // followed by free lines alone
    while (last < CurrentTextStoreHeader.lineCount && !TextHasStrokes(ReadTextLine(last + 1))) last++;
    const bool anotherFollows = !TextBlockMode && last < CurrentTextStoreHeader.lineCount;
    const auto pasted = ClipboardLines(anotherFollows ? size_t(last - CurrentTextLineNumber + 1) : std::string::npos);
    if (pasted.size() == 1) return Insert(pasted.front());
    const TOneUndoStep step;
    std::vector<TTextSlot> changed;
    typing = false;                           // what was typed before it stays when it is undone
    pasting = true;
    int above = 0;
    for (const auto& text : pasted) {
        if (above > 0) BreakLine();
        if (CurrentTextLineNumber == above) break;        // there is no room for another line
        Insert(text);
        changed.push_back({CurrentTextLine, {}});
        above = CurrentTextLineNumber;
    }
    pasting = false;
    GoTo({CurrentTextLineNumber, caret});
    WarnOfMissingGlyphs(changed);
}

// Keys that change the text or move the cursor within it.
bool TSignEditor::TakeEditingKey(const TFieldInput& input)
{
    constexpr int backspace = 8, ctrlV = 22, ctrlY = 25;          // which clears the line in other fields
    auto text = CurrentTextLine.text.str();
    const bool atStart = caret == 0, atEnd = caret == int(text.size());
    if (!input.Extended && input.Key == backspace && atStart) return false;
    if (input.Extended && input.Key == KeyDelete && atEnd) return false;
    if (!input.Extended && input.Key == ctrlY) {
        Undo(true);
        return true;
    }
    if (!input.Extended && input.Key == ctrlV) {
        Paste();
        return true;
    }
    int cursor = caret + 1;
    if (!ApplyEditKey(text, cursor, LongestText, input.Key, input.Extended)) return false;
    if (text != std::string_view(CurrentTextLine.text)) {
        SetText(text, cursor - 1);
    } else {
        caret = cursor - 1;
        view->PlaceCaret(caret);
    }
    return true;
}

// Keys that lead from line to line, or open something.
bool TSignEditor::TakeLineKey(const TFieldInput& input)
{
    constexpr int altE = 18, ctrlB = 2, backspace = 8, save = 'S' - 64, undo = 'Z' - 64, commandSave = 3113;
    if (!input.Extended) {
        switch (input.Key) {
        case '\r': BreakLine(); return true;
        case backspace: GoTo(JoinWithPreviousTextLine(CurrentTextLineNumber)); return true;
        case ctrlB: EditSpacing(); return true;
        case save: ::RunCommand(commandSave); return true;
        case undo: Undo(false); return true;
        default: return false;
        }
    }
    switch (input.Key) {
    case KeyUp: case KeyPageUp: GoToLine(CurrentTextLineNumber - 1); return true;
    case KeyDown: case KeyPageDown: GoToLine(CurrentTextLineNumber + 1); return true;
    case KeyCtrlHome: GoToLine(1); return true;
    case KeyCtrlEnd: GoToLine(CurrentTextStoreHeader.lineCount); return true;
    case KeyDelete: if (TextBlockMode) GoTo(JoinWithNextTextLine(CurrentTextLineNumber)); return true;
    case KeyF2: RunLineMenu(); return true;
    case KeyF5: ChooseCharacter(); return true;
    case KeyF7: case KeyF8: ZoomAtCursor(input.Key == KeyF7); return true;
    case KeyF9: ShowHelpTopic(TypingHelp); return true;
    case altE: EditInTextEditor(); return true;
    default: return false;
    }
}

void TSignEditor::StopTyping()
{
    TypingProc = nullptr;
    HideTextCursor();
    view->PlaceCaret(-1);
    RestoreButtonBar();
}

void TSignEditor::TakeKey(const TFieldInput& input)
{
    if (!input.Extended && input.Key == KeyEscape) return StopTyping();
    if (TakeEditingKey(input) || TakeLineKey(input)) return;
    if (const char character = input.Extended ? CharacterOfAltKey(input.Key) : char(0)) Insert({&character, 1});
}

// --- the menu of a line ----------------------------------------------------------------------------

void TSignEditor::RunLineMenu()
{
    RunOperationMenu(2429, {
        {2128, "ZEICHENAUSWAHL2", [this] { ChooseCharacter(); }},
        {2145, "Kerning",         [this] { EditSpacing(); }},
        {2009, "ZuErsteZeile",    [this] { GoToLine(1); }},
        {2010, "ZuLetzteZeile",   [this] { GoToLine(CurrentTextStoreHeader.lineCount); }},
        {2430, "Parameter",       [] { StoreFirstLineAsTextDefaults(true); }},
        {3910, "Parameter",       [this] { ResetCurrentLine(); }},
        {3207, "_CLRLEERZEILEN",  [this] { DropEmptyLines(); }},
        {3208, "_CLRAKTZEILE",    [this] { GoTo(DeleteTextLine(CurrentTextLineNumber)); Refresh(); }},
        {2935, "UnDo",            [this] { Undo(false); }},
        {2934, "ReDo",            [this] { Undo(true); }},
    });
}

void TSignEditor::ChooseCharacter()
{
    const int character = CharacterChooser(std::string_view(CurrentTextLine.font));
    if (character < 32) return;
    const char typed = char(character);
    Insert({&typed, 1});
}

// The spacing is that of the letter behind the cursor, or at the line's end of the last one.
void TSignEditor::EditSpacing()
{
    const size_t length = std::string_view(CurrentTextLine.text).size();
    if (length == 0) return SignalBeep();
    EditGlyphSpacing(CurrentTextLine, std::min(size_t(caret), length - 1));
    view->ShowAll();
}

void TSignEditor::ResetCurrentLine()
{
    const auto& [min, max] = PlateExtents;
    TTextLineRecord line;
    line.text = CurrentTextLine.text;
    line.layer = CurrentTextLine.layer;
    line.x = (min.x + max.x) / 2;
    line.y = max.y - PlateMarginsOf().top - line.height;
    TakeUndoSnapshot(UndoTexts);
    WriteTextLine(CurrentTextLineNumber, line);
    if (CurrentTextStoreHeader.lineCount == 1) StoreFirstLineAsTextDefaults(true);
    Refresh();
}

// The current line stays the current one, or the next that has a text takes its place.
void TSignEditor::DropEmptyLines()
{
    const auto layers = ReadLineLayers();     // -1: empty
    const auto before = layers.begin() + std::min(CurrentTextLineNumber - 1, int(layers.size()));
    const int kept = int(std::count_if(layers.begin(), before, [](int layer) { return layer >= 0; }));
    CompactTextStoreFile();
    CurrentTextLineNumber = kept + 1;
    Refresh();
}

// In block mode the block alone, in a store of its own: whatever happens there, all other texts are safe.
void TSignEditor::EditInTextEditor()
{
    constexpr std::string_view blockStore = "HS04.TMP";
    auto store = ReadTextStore();
    const auto block = TextBlockMode ? FindTextBlock(CurrentTextLineNumber, true) : TTextBlock{1, int(store.lines.size())};
    const auto first = store.lines.begin() + block.first - 1, end = store.lines.begin() + block.last;
    if (!WriteTextStore({store.header, {first, end}}, blockStore) || !EditTextStoreTexts(false, blockStore)) return Refresh();

    auto edited = ReadTextStore(blockStore).lines;
    if (store.lines.size() - size_t(end - first) + edited.size() > MaxTextLines) {
        ErrorBox(MessageTooManyLines);
        return Refresh();
    }
    for (size_t i = 1; i < edited.size() && TextBlockMode; i++) {
        const auto place = NextLinePosition(edited[i - 1].line, edited[i].line);
        edited[i].line.x = place.x;
        edited[i].line.y = place.y;
    }
    store.lines.insert(store.lines.erase(first, end), edited.begin(), edited.end());
    TakeUndoSnapshot(UndoTexts);
    WriteTextStore(store);
    Refresh();
}

// --- commands --------------------------------------------------------------------------------------

// A click on a text edits it there, dragged it moves; a click beside all texts begins a new one.
void TSignEditor::PickOrPlaceTextLine()
{
    auto point = CursorWorldPos;
    const int line = PickTextLineAtPoint(TextStoreFile, -1, point);
    if (line > 0) {
        if (line != CurrentTextLineNumber) GoToLine(line);
        if (!DragTextBlock(*view)) GoTo({line, view->CharacterNear(point)});
        return;
    }
    const bool leavesBlock = FindTextBlock(CurrentTextLineNumber, true).first < CurrentTextLineNumber;
    const bool begins = leavesBlock || TextLineHasText(CurrentTextLine);       // an empty text alone only moves, in the layer that was chosen for it
    if (TextLineHasText(CurrentTextLine)) GoTo(AddTextLine(CurrentTextLineNumber));
    if (TextLineHasText(CurrentTextLine)) return;         // there was no room for another line
    SnapToGuideLines(point);
    auto placed = CurrentTextLine;
    placed.x = point.x;
    placed.y = point.y;
    if (begins) placed.layer = int16_t(CurrentLayer);
    WriteTextLine(CurrentTextLineNumber, placed);
    GoTo({CurrentTextLineNumber, 0});
    DragTextBlock(*view);
}

void TSignEditor::Undo(bool redo)
{
    if (RestoreUndoSnapshot(redo)) Refresh();
}

void TSignEditor::FitToPlate()
{
    DropEmptyLines();
    if (FitTextsToPlate(ReadoutTop, CurrentTextLine.alignment)) Refresh();
}

void TSignEditor::PlaceBesideObject()
{
    TextBlockMode = false;
    auto line = CurrentTextLine;
    if (!PlaceTextBesideObject(line)) return Refresh();
    TakeUndoSnapshot(UndoTexts);
    WriteTextLine(CurrentTextLineNumber, line);
    Refresh();
}

void TSignEditor::ChangeLayer(std::optional<int> layer)
{
    if (layer) ChangeLine(lines, PropertyLayer, [&](auto& line) { return line.layer = int16_t(*layer), true; });
}

void TSignEditor::RunManyTexts()
{
    TakeUndoSnapshot(UndoTexts);
    view.reset();
    RestoreMainScreenPicture(ManyTextsPage, "M1-Schild.gif");
    const bool blockMode = TextBlockMode;
    RunTextMode(CurrentTextLineNumber);
    TextBlockMode = blockMode;
    const int command = CurrentCommand;
    ShowPage();
    view.emplace();
    Refresh();
    CurrentCommand = command == MenuPageCommand || CloseRequested ? command : 0;      // back to the drawing, or only to the line
}

void TSignEditor::ZoomToCurrentLine()
{
    constexpr int noText = 78;
    if (!TextLineHasText(CurrentTextLine)) return ErrorBox(noText);
    const auto box = ExtentsOfTexts(std::array{CurrentTextLineNumber});
    const float halfWidth = std::max(box.max.x - box.min.x, 3 * CurrentTextLine.height), halfHeight = std::max(box.max.y - box.min.y, 0.75f * halfWidth);
    const float x = (box.min.x + box.max.x) / 2, y = (box.min.y + box.max.y) / 2;
    RedrawToExtentsInMode({{KindBoxMin, x - halfWidth, y - halfHeight}, {KindBoxMax, x + halfWidth, y + halfHeight}}, ModeDrawing);
}

void TSignEditor::RunCommandOfLine()
{
    constexpr int commandRadius = 1329;
    const int command = CurrentCommand;
    if (CommandHas(command, SameEverywhere | SameInTextModes)) {
        ::RunCommand(command);
        if (command == CommandSettings) Refresh();        // the word spacing may be another one
        return;
    }
    if (command == commandRadius) TextBlockMode = false;
    if (EditLineValue(command, lines)) return;
    switch (command) {
    case CommandSelect: return PickOrPlaceTextLine();
    case CommandElementMenu: return RunLineMenu();
    case CommandUndo: case CommandRedo: return Undo(command == CommandRedo);
    case CommandToolLibrary: OpenToolLibrary(CurrentLayer, ToolPageDrilling); return;
    case 1301: return FitToPlate();
    case 1302: return PlaceBesideObject();
    case 1334: PositionTextBlock(*view, MoveAsChosen); return;
    case 1335: case CommandTextEditor:
        TextBlockMode = !TextBlockMode;
        return view->Show();
    case 1349: return ZoomToCurrentLine();
    case CommandChooseLayer: return ChangeLayer(ChooseLayer(CurrentTextLine.layer, ChooseTextLayer));
    case CommandClickedLayer: return ChangeLayer(LayerUnderPointer());
    case CommandManyTexts: return RunManyTexts();
    default: return;
    }
}

void TSignEditor::Run(TSignEditorMode mode)
{
    const THelpAbout help(0);                 // its commands explain themselves, whatever it was opened from
    CursorKind = DefaultCursorKind = CursorArrow;
    ShowPage();
    ButtonBarMode = TextButtons;                        // with undo and redo
    TextFramesShown = false;
    if (mode == EditSign) EnsureLine();
    ReadCurrentLine();
    if (mode == EditGraphicText) boxLine = CurrentTextLine;
    caret = int(CurrentTextLine.text.size());
    TextBlockMode = CurrentTextLine.widthKind != 'T';
    view.emplace();
    Refresh();
    Running = this;
    const auto beginTyping = [this] {
        ShowValues();
        view->PlaceCaret(caret);
        StatusLineMode = 0;
        CurrentCommand = CommandSelect;
        TypingProc = [] { Running->Turn(); };
    };
    const auto endTyping = [this] {
        TypingProc = nullptr;
        HideTextCursor();
        typing = false;
        view->PlaceCaret(-1);
    };
    const auto run = [&](int) {
        endTyping();
        RunCommandOfLine();
    };
    ReportAndForgetError();
    RunModuleLoop({.prepare = beginTyping, .run = run, .release = CheckPointerLeftView});
    endTyping();
    Running = nullptr;
    view.reset();
}

}  // namespace

void RunSignTextEditor(TSignEditorMode mode)
{
    TSignEditor().Run(mode);
    CompactTextStoreFile();
    if (mode == EditSign) StoreFirstLineAsTextDefaults();         // the size of a selection is no default
    DrawLayerButton(CurrentLayer, false);
    ButtonBarMode = MainButtons;
    TextFramesShown = true;
    RedrawInMode(ModeDrawing);
}
