#include "screen/command_input.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <string>
#include <utility>

#include "edit/guide_lines.h"
#include "screen/menus.h"
#include "screen/tab_panel_menu.h"
#include "services/command_names.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/session_log.h"
#include "services/tool_record.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit TSelectionHandles SelectionHandles;
void (*TypingProc)() = nullptr;
constinit bool PressChooses = false;

namespace {

// What the next click in the drawing may go on with: a click after saving must not save again.
bool IsMode(int command)
{
    if (ActiveModule != ModuleMain) return command > 0 && command < MenuPageCommand;
    return CommandHas(command, Repeats | TakesClicks);
}

constinit bool CommandRepeats = false;                // the last one, with a click in the drawing
constinit bool ButtonStillHeld = false;               // since it ran, or the hand was chosen to push the view
constinit bool AnswerWasTyped = false;                // its last one: it asks again at once, wherever the pointer rests
constinit bool HelpMode = false;                      // the next command shows its help instead of running

bool PointerIn(const TScreenRegion& region) { return region.Contains(MouseX, MouseY); }

void WaitButtonsReleased()                            // an interrupt looks like a held one
{
    while (MouseState() != MouseNone && UiInterrupt != InterruptLeaves) TrackCursorQuiet();
}

// --- the handles around the selection ----------------------------------------------------------------

void PlaceSelectionHandles()
{
    if (!std::exchange(SelectionHandlesPending, false) || !SelectionActive || !SelectionHandles.place) return;
    if (!GetParam(ViewBlock).TransformSwitch) return;
    HideSoftCursor();
    SelectionHandles.place();
}

void RemoveSelectionHandles()
{
    if (SelectionHandles.remove) SelectionHandles.remove();
    SelectionHandlesPending = true;                   // the next wait has them again
}

// --- hints: what a button does, which tool a layer has -----------------------------------------------

struct THint {
    int number = -1;                                  // a text, or LayerHint + layer
    TPopupWindowRecord window;
};
THint Hint;
constexpr int LayerHint = 10000;

void CloseHint()
{
    if (Hint.number >= 0) ClosePopupWindow(Hint.window);
    Hint.number = HoverHintIndex = -1;
}

void ShowHint(int number, int x, int y, std::string_view text)
{
    if (number == Hint.number) return;
    CloseHint();
    const int width = TextWidthDialogFont(text) + 10, left = std::min(x, ScreenMaxX - width);
    HideSoftCursor();
    Hint.window.X1 = left;
    Hint.window.X2 = left + width;
    Hint.window.Y1 = y;
    Hint.window.Y2 = y + 22;
    OpenPopupWindow(Hint.window);
    DrawInsetPanel(left, y, left + width, y + 22);
    SetDrawMode(CopyMode, ColorBlack);
    DrawTextDialogFont(left + 5, y + 6, text);
    Hint.number = HoverHintIndex = number;
}

void ShowLayerHint()
{
    constexpr int points = 4612;
    const auto pointed = LayerUnderPointer();
    if (!pointed) return CloseHint();
    const int layer = *pointed;
    if (Hint.number == LayerHint + layer) return;
    std::string text = layer == CurrentLayer ? GetProgramText(5450) : GetProgramText(1511, -10) + std::to_string(layer);
    const auto tools = GetParam(ToolTableBlock);
    if (const auto& tool = tools[layer].FrText; !tool.empty()) text += ", " + tool.str();
    const int selected = layer == CurrentLayer && SelectionActive ? VectorRecordCount(SelectionFile) : 0;
    text += ", " + std::to_string(LayerRecordCounts[layer] + selected) + ' ' + GetProgramText(points);
    ShowHint(LayerHint + layer, LayerBarRegion.x2 + 1, LayerBarRegion.y1 + 20 * layer - 1, text);
}

// --- buttons and status tabs -------------------------------------------------------------------------

struct TButtonCommands { int button, left, middle, hint; };
constexpr TButtonCommands BarCommands[] = {
    {BarHelp, 0, 7901, 2928},                         // the left button switches the help mode on
    {BarParameter, 1092, 1109, 287},
    {BarBackground, 1113, 1113, 2028},
    {BarSelectView, 1110, 1110, 1459},
    {BarPan, 1112, 1112, 2779},
    {BarShowAll, 1111, 1111, 2929},
    {BarRedraw, 1102, 1102, 2930},
    {BarUndo, 632, 632, 2935},
    {BarRedo, 636, 636, 2934},
    {BarSave, 3113, 3114, 1686},
    {BarExport, 3189, 3190, 2933},
    {BarPrint, 3232, 3232, 756},
};
constexpr TButtonCommands TabCommands[] = {
    {TabLayer, 7926, 0, 2927},
    {TabNormalView, 1105, 1105, 2776},
    {TabZoomOut, 1106, 1114, 2778},
    {TabZoomIn, 1107, 1114, 2777},
    {TabStartPoints, 40, 40, 2931},
    {TabSearchMarks, 0, 45, 2932},                    // the left button chooses the selection mode
    {TabToolTrack, 1306, 1094, 1667},
    {TabReliefVolume, 1841, 1841, 0},
    {TabReliefGrid, 1840, 1840, 0},
};

std::bitset<BarButtonCount> PressedButtons;
std::bitset<StatusTabCount> PressedTabs;

void PressBarButton(int button, bool pressed = true)
{
    DrawBarButton(button, pressed);
    PressedButtons[button] = pressed;
}

void PressTab(int tab, bool pressed = true)
{
    if (pressed) DrawStatusTab(tab, MenuState & BarButtonsAccept, ButtonSunken);
    else DrawStatusTabFlat(tab, true);
    PressedTabs[tab] = pressed;
}

void ReleaseBarButtons()
{
    for (int tab = 1; tab < StatusTabCount; tab++)
        if (PressedTabs[tab]) PressTab(tab, false);
    for (int button = 0; button < BarButtonCount; button++)
        if (PressedButtons[button]) PressBarButton(button, false);
}

void BeginHelpMode()
{
    HelpMode = true;
    CursorKind = CursorHelp | CursorTemporary;
}

void BeginSelectionMode()
{
    CurrentCommand = CommandSelect;
    PressTab(TabSearchMarks);
    DisplayFlags |= DisplaySearchMarks;
    if (HelpMode) ShowHelpTopic(CommandSelect);
    HelpMode = false;
}

// The first row whose button is under the pointer.
template <size_t Count, size_t Regions>
const TButtonCommands* ButtonUnderPointer(const TButtonCommands (&rows)[Count], const TScreenRegion (&regions)[Regions])
{
    const auto row = std::ranges::find_if(rows, [&](const auto& r) { return regions[r.button].Used && PointerIn(regions[r.button]); });
    return row == std::end(rows) ? nullptr : row;
}

std::string HintText(const TButtonCommands& row)
{
    if (row.hint == 0) return row.button == TabReliefVolume ? "3D Volume" : "3D Path";
    return GetProgramText(row.hint);
}

void HandleButton(const TButtonCommands& row, const TScreenRegion& region, bool isTab)
{
    const int click = MouseState();
    if (click != MouseLeft && click != MouseMiddle) {
        if (!HelpMode) ShowHint(row.hint ? row.hint : row.button, region.x2 + 2, region.y2 + 2, HintText(row));
        return;
    }
    CloseHint();
    const bool reliefDisplay = isTab && row.button == TabNormalView && ActiveModule == ModuleReliefEditor;
    const int command = click == MouseLeft ? row.left : reliefDisplay ? 1115 : row.middle;
    if (!isTab) PressBarButton(row.button);
    if (command != 0) ChooseCommand(command);
    else if (!isTab) BeginHelpMode();
    else if (row.button == TabSearchMarks) BeginSelectionMode();
    if (command == 1112) ButtonStillHeld = true;
    if (!CommandReady) WaitButtonsReleased();
}

// True when the pointer is over a button of the band or the menu bar's "G".
bool HandleButtons()
{
    if (!(MenuState & BarButtonsAccept)) return false;
    if (const auto* row = ButtonUnderPointer(TabCommands, StatusButtonRegions)) {
        HandleButton(*row, StatusButtonRegions[row->button], true);
        return true;
    }
    if (const auto* row = ButtonUnderPointer(BarCommands, BarButtonRegions)) {
        HandleButton(*row, BarButtonRegions[row->button], false);
        return true;
    }
    return false;
}

struct TMenuBarHint { int right, text; };             // the layer buttons, from the window's right edge
constexpr TMenuBarHint MenuBarHints[] = {{25, 2936}, {50, 2937}, {76, 2938}, {102, 2939}};

bool HandleLayerButtons()
{
    if (MouseY > 25 || MouseX <= MenuBarRegion.x2) return false;
    const auto tool = ToolButtonRegion();
    if (tool.Used && PointerIn(tool) && MouseState() == MouseLeft) {
        ChooseCommand(CommandToolOfLayer);
        return true;
    }
    for (const auto& hint : MenuBarHints) {
        if (MouseX < ScreenMaxX - hint.right) continue;
        ShowHint(hint.text, ScreenMaxX - hint.right + 27, 27, GetProgramText(hint.text));
        break;
    }
    return true;
}

void ShowModeButtons()
{
    if (DisplayFlags & DisplaySearchMarks) PressTab(TabSearchMarks);
    if (DisplayFlags & DisplayStartPoints) PressTab(TabStartPoints);
    if (CurrentCommand == CommandPan) PressBarButton(BarPan);
}

// --- what the last command left in the status line ---------------------------------------------------

// That text covers some of the buttons. They come back with the next key or click, or when the pointer reaches for them.
class TLeftText {
public:
    void Tend()
    {
        if (ShowLeftMessages() || (!TypingProc && !shown && StatusLineMode != 0)) {
            shown = true;
            pointer = {MouseX, MouseY};
        }
        if (!shown || MenuState == 0 || (StatusTextStands() && !PointerReaches())) return;
        shown = false;
        RestoreButtonBar();
        ShowModeButtons();
    }

private:
    bool PointerReaches() const
    {
        const bool moved = std::abs(MouseX - pointer.x) + std::abs(MouseY - pointer.y) > 25;
        return moved && MouseY > MenuBarRegion.y2 && MouseY < TopBarHeight && MouseX < StatusLineWidth;
    }

    bool shown = false;
    TPixel pointer{};
};

// --- keys --------------------------------------------------------------------------------------------

// Runs an operation at once; the mode that the user is in stays.
template <class TOperation>
void RunAtOnce(TOperation operation)
{
    const int mode = CurrentCommand;
    RemoveSelectionHandles();
    DrawBusyButton(true);
    ErrorCode = IoErrorCode = 0;                      // Esc and N left a 1 behind
    BringDrawingBack();
    operation();
    DrawBusyButton(false);
    RefreshMenuItemStates();
    if (mode == CommandSelect) EnableSearchMarks();
    CurrentCommand = mode;
    CommandReady = false;
}

constexpr int WithAlt = 128;                          // added to a letter

bool AcceptsEdits() { return MenuState & ~TabPanelMayBeBuilt; }
bool EditsDrawing() { return ActiveModule == ModuleMain; }        // no key may change a drawing behind the user's back

void HandleExtendedKey()
{
    const bool reliefEditor = ActiveModule == ModuleReliefEditor;
    switch (LastKey) {
    case 8: case KeyDelete:
        if (ActiveModule == ModuleSignText) ChooseCommand(1356);
        else if (EditsDrawing() && AcceptsEdits() && SelectionActive) RunAtOnce(DeleteSelection);
        return;
    case KeyF1:
        WaitButtonsReleased();
        EnableSearchMarks();
        return UnhighlightSideMenu();
    case KeyF3: case KeyF4:
        if (!reliefEditor) return;
        AutomarkOn = LastKey == KeyF4;
        return ShowAutomarkNotice();
    case KeyF9:
        return BeginHelpMode();
    default:
        if (LastKey >= WithAlt && ChooseByHotKey(LastKey)) MouseButtons = MouseNone;      // the codes of cursor keys look like letters
    }
}

void HandleKey()
{
    if (LastKey == NoKey) return;
    if (ExtendedKeyFlag) return HandleExtendedKey();
    const bool mainScreen = EditsDrawing(), reliefEditor = ActiveModule == ModuleReliefEditor;
    switch (LastKey) {
    case 'A' - 64:
        if (mainScreen) RunAtOnce(SelectWholeCurrentLayer);
        return;
    case 'C' - 64: return RunAtOnce(CopySelection);
    case 'V' - 64:
        if (mainScreen) RunAtOnce(PasteVectorClipboard);
        return;
    case 'X' - 64:
        if (mainScreen) RunAtOnce(CutSelection);
        return;
    case 'Y' - 64: return mainScreen ? RunAtOnce([] { RunCommand(CommandRedo); }) : ChooseCommand(CommandRedo);        // a module knows what it can take back
    case 'Z' - 64: return mainScreen ? RunAtOnce([] { RunCommand(CommandUndo); }) : ChooseCommand(CommandUndo);
    case 'S' - 64:
        if (MenuState != 0 && ActiveModule != ModuleFontEditor) RunAtOnce([] { RunCommand(CommandSave); });
        return;
    case 27:
        if (mainScreen && SelectionActive) RunAtOnce(ReturnSelectionToLayer);
        if (mainScreen) EnableSearchMarks();          // a tool that was used stays for the next click, until now
        return;
    case 9: case ' ':
        if ((mainScreen || reliefEditor) && AcceptsEdits() && SelectionActive) RunAtOnce([] { RunCommand(643); });
        return;
    case '+': case '-':
        if (ActiveModule == ModuleView3D || ActiveModule == ModuleScanner) return;
        ZoomAtCursor(LastKey == '+');
        if (MenuState == 0) UiInterrupt = InterruptLeaves;
        return;
    case 'V':
        if (mainScreen) ChooseCommand(9948);
        else if (reliefEditor) ChooseCommand(CommandLeaveModule);
        return;
    case 'X':
        if (reliefEditor) ChooseCommand(CommandLeaveModule);
        return;
    default:
        if (LastKey < WithAlt && ChooseByHotKey(LastKey)) MouseButtons = MouseNone;       // J, O, Y and N came as clicks, too
    }
}

// --- the pointer -------------------------------------------------------------------------------------

// Some kinds have a second picture that their owner switches to.
void RestoreCursorKind()
{
    const bool hasSecond = std::ranges::count(std::array{5, 8, 10, 12, 14}, DefaultCursorKind) > 0;
    if (CursorKind != DefaultCursorKind && !(hasSecond && CursorKind == DefaultCursorKind + 1)) CursorKind = DefaultCursorKind;
}

bool AnythingToEdit() { return SelectionActive || TotalLayerRecords() > 0; }

// Commands that repeat go on with the next click, or as long as the button is held.
void RepeatCommand()
{
    CommandRepeats = CommandHas(CurrentCommand, Repeats);
    if (CommandRepeats) CommandReady = true;
    if (CommandRepeats && ButtonStillHeld) MouseButtons = MouseNone;    // the command shall not take this for its first click
    else ButtonStillHeld = false;
}

void HandleWorkArea()
{
    CloseHint();
    CloseHoverHelp();
    HandleMenuAreas();                                // takes the marks from the menu entry that was under the pointer
    if (!HelpMode) RestoreCursorKind();

    const int click = MouseState();
    const bool mainScreen = ActiveModule == ModuleMain;
    const bool editsTexts = ActiveModule == ModuleTexts || ActiveModule == ModuleSignText;
    if (click == MouseRight && LastKey != KeyEscape && (editsTexts || (mainScreen && AnythingToEdit()))) return ChooseCommand(CommandElementMenu);
    if (click == MouseMiddle && TypingProc) return ChooseCommand(CommandElementMenu);
    if ((mainScreen || ActiveModule == ModuleTexts) && click == MouseMiddle)
        return ChooseCommand(CursorNearGuideLine() ? CommandMoveGuideLine : CommandGuideLineMenu);

    if (click == MouseLeft && SelectionActive && SelectionHandles.drag && SelectionHandles.drag()) return;
    CommandReady = click == MouseLeft;                // the mode that the user is in takes the click
    if (!IsMode(CurrentCommand)) {
        WaitButtonsReleased();
        EnableSearchMarks();
        UnhighlightSideMenu();
    }
    if (click == MouseLeft || ButtonStillHeld) RepeatCommand();
}

void HandleRulers()
{
    if (MouseState() != MouseLeft) return;
    if (PointerIn(RulerTopRegion)) ChooseCommand(CommandNewHorizontalGuideLine);
    else if (PointerIn(RulerLeftRegion)) ChooseCommand(CommandNewVerticalGuideLine);
}

bool HandleLayerBar()
{
    if (!LayerBarRegion.Used || !PointerIn(LayerBarRegion)) return false;
    if (MouseState() == MouseLeft) ChooseCommand(CommandClickedLayer);
    else ShowLayerHint();
    return true;
}

void HandlePointer()
{
    if (ActiveModule == ModuleCurveEditor && MouseState() == MouseRight) return ChooseCommand(CommandLeaveModule);
    if (ActiveModule == ModuleMain && MouseState() == MouseMiddle) EnableSearchMarks();
    if (PointerIn(WorkAreaRegion)) return HandleWorkArea();

    const auto kind = uint8_t(HelpMode ? CursorHelp | CursorTemporary : CursorArrow);
    if (std::exchange(CursorKind, kind) != kind) {    // or the crosshair stays over the panel while the mouse rests
        HideSoftCursor();
        DrawSoftCursor(CursorX, CursorY);
    }
    if (HandleLayerButtons() || HandleButtons() || HandleLayerBar()) {
        HandleMenuAreas();
        return CloseHoverHelp();
    }
    CloseHint();
    if (HandleMenuAreas()) return;
    if (PointerIn(MenuBarRegion) && MouseY <= 16) return HandleMenuBarMouse();
    CloseHoverHelp();
    if (ActiveModule == ModuleMain || ActiveModule == ModuleTexts) HandleRulers();
}

// --- a command was chosen ----------------------------------------------------------------------------

void ToggleStartPoints()
{
    const bool shown = DisplayFlags & DisplayStartPoints;
    DisplayFlags ^= DisplayStartPoints;
    PressTab(TabStartPoints, !shown);
    if (shown) CurrentCommand = CommandRedraw;                 // a redraw takes the arrows away
}

void ShowPressedState()
{
    switch (CurrentCommand) {
    case CommandStartPoints: return ToggleStartPoints();
    case CommandShowPlate: return PressTab(TabNormalView);
    case CommandZoomOut: return PressTab(TabZoomOut);
    case CommandZoomWindow: return PressTab(TabZoomIn);
    case CommandMillingTrack: return PressTab(TabToolTrack);
    default: return;
    }
}

void TakeCommand(int mode)                            // the one that the user was in
{
    if (!TabPanelShown) UnhighlightSideMenu();
    if (HelpMode) {
        CloseHint();
        CloseHoverHelp();
        ShowHelpTopic(CurrentCommand);
        ReleaseBarButtons();
        WaitButtonsReleased();
        CurrentCommand = mode;                        // or the next click in the work area would run what was only asked about
        CommandReady = HelpMode = ButtonStillHeld = false;
        return;
    }
    ShowPressedState();
    if (DisplayFlags & DisplaySearchMarks && CurrentCommand != CommandSelect) {
        PressTab(TabSearchMarks, false);
        DisplayFlags &= uint8_t(~DisplaySearchMarks);
    }
}

void PrepareWait()
{
    HoverHintIndex = -1;
    HelpMode = false;
    ReleaseBarButtons();
    ShowModeButtons();
    RefreshMenuItemStates();
    DrawBusyButton(false);
    if (PressChooses) return;
    while (MouseState() == MouseRight || (MouseState() != MouseNone && !CommandRepeats)) TrackCursorQuiet();     // of the last command
}

}  // namespace

void WaitForCommand()
{
    if (CloseRequested) {                             // modules end first, one after the other
        CurrentCommand = ActiveModule == ModuleMain ? CommandExit : CommandLeaveModule;
        return;
    }
    TLeftText leftText;
    leftText.Tend();
    PrepareWait();
    do {
        const int mode = CurrentCommand;
        CommandReady = false;
        if (GraphicMode != ModeBeforeStart) UiInterrupt = 0;
        PlaceSelectionHandles();
        leftText.Tend();
        if (TypingProc) TypingProc();
        if (std::exchange(AnswerWasTyped, false)) RepeatCommand();
        if (CommandReady) break;
        TypingText = TypingProc != nullptr;
        if (!std::exchange(PressChooses, false)) {
            const TFreeCursor picks(CurrentCommand == CommandSelect);
            TrackCursor();
        }
        TypingText = false;
        if (CommandReady) EndStatusText();
        leftText.Tend();
        TakeBackHalfDone();
        HandleKey();
        if (!CommandReady) HandlePointer();
        if (CommandReady) TakeCommand(mode);
        if (UiInterrupt == InterruptRedrawn) UiInterrupt = 0;        // a wheel or key has only changed the view
    } while (!CommandReady && UiInterrupt == 0);
    if (CloseRequested) return WaitForCommand();

    CloseHint();
    CloseHoverHelp();
    if (UiInterrupt == InterruptLeaves) {
        CurrentCommand = 0;
    } else {
        RemoveSelectionHandles();
        LogCurrentCommand();
    }
    DrawBusyButton(true);
    RestoreCursorKind();
    CommandRepeats = CommandHas(CurrentCommand, Repeats);
}

void CheckPointerLeftView()
{
    PressChooses = PressChooses && MouseState() == MouseLeft;
    if (PressChooses) return;
    if (CommandRepeats) {
        ButtonStillHeld = MouseState() == MouseLeft;
        AnswerWasTyped = ButtonStillHeld && LastKey != NoKey;
        if (AnswerWasTyped || PointerIn(WorkAreaRegion)) return;
    }
    WaitButtonsReleased();
    ButtonStillHeld = false;
}

void ReleaseMarkButton()
{
    PressTab(TabStartPoints, false);
    DisplayFlags &= uint8_t(~DisplayStartPoints);
}

void ForgetHint() { CloseHint(); }
