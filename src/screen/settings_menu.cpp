#include "screen/settings_menu.h"

#include <algorithm>
#include <string>

#include "screen/apply_settings.h"
#include "screen/screen_layout.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "store/correction_parameters.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "store/text_store.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/web_server.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/tab_panel.h"
#include "ui/world_view.h"

namespace {

// A page may lie on the panel: a click on another tab then closes it and is left to the panel.
TParamDialogOptions PageOptions(bool onPanel) { return {.Position = DialogFixed, .Dimmed = !onPanel, .ClosesOnClickOutside = onPanel}; }

bool Bit(int flags, int mask) { return (flags & mask) != 0; }
uint8_t WithBit(int flags, int mask, bool on) { return uint8_t(on ? flags | mask : flags & ~mask); }

// --- input and view ------------------------------------------------------------------------------

struct TInputPage : TViewSettings {
    float ArcTolerance;
    int Crosshair;                                         // counts from 1, as choices do
};

void EditInputSettings()
{
    using T = TInputPage;
    auto general = GetParam(GeneralBlock);
    const auto view = GetParam(ViewBlock);
    TInputPage page{view, general.ArcTolerance, view.CrosshairPattern + 1};
    const auto result = EditSettings(page, 287, {
        {201,  &T::ArcResolution,   Row::Whole(3, 80)},
        {202,  &T::CurveDivisions,  Row::Whole(2, 80)},
        {288,  &T::BackgroundKind,  Row::Choice({"White", "White-Ln", "LGray", "Black", "White t", "Whi-Ln t", "LGray t"})},
        {586,  &T::GridX,           Row::Number(0, 100)},
        {587,  &T::GridY,           Row::Number(0, 100)},
        {438,  &T::ToolRadiusMM,    Row::Number(0, 99.99f)},
        {416,  &T::CursorBoxHalf,   Row::Whole(0, 50)},
        {427,  &T::SnapSource,      Row::Whole(-1, HighestLayer)},
        {314,  &T::ArcTolerance,    Row::Number(0, 1)},
        {627,  &T::Crosshair,       Row::Choice({2940, 2941, 3206})},
        {2001, &T::SoundMode,       Row::Choice({363, 2002, 364})},
        {1013, &T::ProtectPaths,    Row::YesNo()},
        {1014, &T::ProtectLines,    Row::YesNo()},
        {2840, &T::TransformSwitch, Row::YesNo()},
    }, PageOptions(true));
    if (!result || !result.Changed) return;
    general.ArcTolerance = page.ArcTolerance;
    page.CrosshairPattern = uint8_t(page.Crosshair - 1);
    PutParam(ViewBlock, page);
    PutParam(GeneralBlock, general);
    ApplyEditedSettings();
    ResetColorTable();
    LogScreenParameters();
}

// --- display -------------------------------------------------------------------------------------

struct TDisplayPage {
    bool pathsInLayerColor, widthAtDepth, contourOffsets, pathCheckMarks, travel;
    int fastPathLimit, polygonPoints, pointMarkers;
};

bool EditDisplaySettings(bool onPanel)                     // true when something changed
{
    using T = TDisplayPage;
    auto general = GetParam(GeneralBlock);
    auto view = GetParam(ViewBlock);
    constexpr int pathsInLayerColor = 8, travel = 4;      // flags of DrawVectorFile
    TDisplayPage page{
        Bit(general.ViewDrawFlags, pathsInLayerColor), Bit(general.ViewOptions, ViewToolWidthAtDepth), Bit(general.ViewOptions, ViewContourOffsets),
        Bit(general.ViewOptions, ViewPathCheckMarks), Bit(general.ViewDrawFlags, travel), general.FastPathLimit,
        general.MaxPolygonPoints, view.PointMarkers + 1,
    };
    const auto result = EditSettings(page, 1086, {
        {1084, &T::pathsInLayerColor},
        {1099, &T::widthAtDepth},
        {1100, &T::contourOffsets},
        {1853, &T::pathCheckMarks},
        {2329, &T::travel},
        {2884, &T::fastPathLimit, Row::Whole(500, 2'000'000'000, 10)},
        {4027, &T::polygonPoints, Row::Whole(50, 8000)},
        {3136, &T::pointMarkers,  Row::Choice({269, 3137, 3138})},
    }, PageOptions(onPanel));
    if (!result || !result.Changed) return false;
    general.ViewDrawFlags = WithBit(WithBit(general.ViewDrawFlags & 0x0E, pathsInLayerColor, page.pathsInLayerColor), travel, page.travel);
    general.ViewOptions = WithBit(general.ViewOptions, ViewToolWidthAtDepth, page.widthAtDepth);
    general.ViewOptions = WithBit(general.ViewOptions, ViewContourOffsets, page.contourOffsets);
    general.ViewOptions = WithBit(general.ViewOptions, ViewPathCheckMarks, page.pathCheckMarks);
    general.FastPathLimit = page.fastPathLimit;
    general.MaxPolygonPoints = page.polygonPoints;
    view.PointMarkers = uint8_t(page.pointMarkers - 1);
    PutParam(GeneralBlock, general);
    PutParam(ViewBlock, view);
    ApplyEditedSettings();
    LogOptionFlags();
    return true;
}

// --- layers and controls -------------------------------------------------------------------------

// A layer that still holds something can't go: then nothing changes, and the user was told.
bool SetNumberOfLayers(int count)
{
    for (int layer = count; layer <= HighestLayer; layer++)
        if (LayerHoldsWork(layer)) {
            ErrorBox(626);
            return false;
        }
    for (int layer = count; layer <= HighestLayer; layer++) DeleteFileIfThere(LayerFileName(layer));
    for (int layer = HighestLayer + 1; layer < count; layer++) EnsureFile(LayerFileName(layer));
    HighestLayer = count - 1;
    if (CurrentLayer > HighestLayer || (CurrentLayer == HighestLayer && !SelectionActive)) CurrentLayer = 0;
    CountAllLayers();
    return true;
}

struct TLayerPage : TViewSettings {
    bool HelpInEditor, ToolsWithDrawing, AskEachTime;
    int Server;                                            // only shows and asks
};

std::string ShortServer(int)
{
    const auto address = ServerAddress();
    return address.empty() ? GetProgramText(269) : address.substr(address.find("//") + 2, 16);
}
int AskForServer(int)
{
    EditServer();
    return 0;
}

void EditLayerSettings()
{
    using T = TLayerPage;
    auto general = GetParam(GeneralBlock);
    auto lg1 = GetParam(Lg1OptionsBlock);
    TLayerPage page{GetParam(ViewBlock), Bit(general.StartOptions, HelpInEditorOn), general.ToolsWithDrawing == 1, lg1.AskEachTime == 1, 0};
    page.NumberOfLayers = int16_t(HighestLayer + 1);
    const auto result = EditSettings(page, 625, {
        {624,  &T::NumberOfLayers,      Row::Whole(16, LayerCount)},
        {2577, &T::RulersOn,            Row::YesNo()},
        {2578, &T::LayerBarOn,          Row::YesNo()},
        {2792, &T::HelpInEditor},
        {2795, &T::ToolsWithDrawing},
        {2886, &T::ExitWithoutQuestion, Row::YesNo()},
        {3112, &T::HelpNoteDelay,       Row::Whole(0, 100)},
        {3158, &T::DosConversion,       Row::YesNo()},
        {3480, &T::ImportArcs,          Row::YesNo()},
        {377,  &T::AskEachTime},
        {4320, &T::Server,              Row::Picked(ShortServer, AskForServer, 16)},
    }, PageOptions(true));
    if (!result || !result.Changed || !SetNumberOfLayers(page.NumberOfLayers)) return;
    page.MenuLayoutMode = TabPanelAlone;
    general.StartOptions = WithBit(general.StartOptions, HelpInEditorOn, page.HelpInEditor);
    general.ToolsWithDrawing = page.ToolsWithDrawing;
    lg1.AskEachTime = page.AskEachTime;
    PutParam(ViewBlock, page);
    PutParam(GeneralBlock, general);
    PutParam(Lg1OptionsBlock, lg1);
    ApplyEditedSettings();
}

// --- texts ---------------------------------------------------------------------------------------

void EditTextSettings()
{
    using T = TTextStoreHeader;
    auto header = ReadTextStoreHeader();
    ValidateSerialNumberOffset(header);
    const auto before = header;
    header.wordSpace *= 100;                               // shown in percent
    const auto within = [](float T::* field, float unit = 1) {
        const auto* range = std::ranges::find(TextSettingRanges, field, &TTextSettingRange::field);
        return Row::Number(range->least * unit, range->most * unit);
    };
    const auto result = EditSettings(header, 339, {
        {340,  &T::enlarged,    within(&T::enlarged)},
        {341,  &T::reduced,     within(&T::reduced)},
        {342,  &T::raised,      within(&T::raised)},
        {343,  &T::lowered,     within(&T::lowered)},
        {344,  &T::widened,     within(&T::widened)},
        {345,  &T::extraSlant,  within(&T::extraSlant)},
        {346,  &T::spread,      within(&T::spread)},
        {347,  &T::shear,       within(&T::shear)},
        {1512, &T::wordSpace,   within(&T::wordSpace, 100)},
        {1909, &T::serialStart, Row::Whole(-LargestSerialStep, LargestSerialStep)},
    }, PageOptions(true));
    if (!result || !result.Changed) return;
    header.wordSpace /= 100;
    if (WriteTextStoreHeader(header)) LoadTextStoreHeader();
    KeepAsOwn(before, header);
    LogTextSettings();
}

// --- colours -------------------------------------------------------------------------------------

constexpr int SchemeColumns = 4, SchemeRows = 3, CellWidth = 137, CellHeight = 111;

TScreenRegion SchemeCell(const TTabPanelRecord& panel, int number)         // from 1
{
    const int x = panel.ContentX1 + 3 + (number - 1) % SchemeColumns * CellWidth, y = panel.TabBottom + 15 + (number - 1) / SchemeColumns * CellHeight;
    return {true, x, y, x + CellWidth - 1, y + CellHeight - 1};
}

// The program's window in small, in the colours that are set now.
void DrawSmallScreen(const TScreenRegion& cell)
{
    const int x1 = cell.x1 + 8, y1 = cell.y1 + 8, x2 = cell.x2 - 8, y2 = cell.y2 - 8, side = x2 - 32, bar = y1 + 10;
    FillRectRGB(x1, y1, x2, y2, ColorScheme.FrameDark);
    FillRectRGB(x1 + 1, y1 + 1, x2 - 1, bar, ColorScheme.Button);
    FillRectRGB(x1 + 1, bar + 1, side, y2 - 1, ColorScheme.ViewMark);
    FillRectRGB(x1 + 1, bar + 1, x1 + 5, y2 - 1, ColorScheme.LayerBar);
    FillRectRGB(x1 + 9, bar + 4, side, y2 - 1, ColorScheme.WorkAreaBase);
    FillRectRGB(side + 1, bar + 1, x2 - 1, y2 - 1, ColorScheme.PanelBase);
    FillRectRGB(side + 5, bar + 5, x2 - 5, bar + 9, AccentColor);
    for (int line = 0; line < 5; line++) FillRectRGB(side + 5, bar + 15 + 9 * line, x2 - 5, bar + 17 + 9 * line, ColorScheme.FrameDark);
    FillRectRGB(x1 + 16, bar + 12, side - 10, y2 - 12, ColorOfIndex(PolygonColorIndex));
}

void DrawSchemes(const TTabPanelRecord& panel)
{
    const int current = GetParam(ViewBlock).ColorSchemeNumber;
    const auto own = ColorScheme;
    FillRectRGB(panel.ContentX1 + 1, panel.TabBottom + 2, panel.ContentX2 - 1, panel.ContentBottom - 1, own.Window2);
    for (int number = 1; number <= SchemeColumns * SchemeRows; number++) {
        const auto cell = SchemeCell(panel, number);
        if (number == current) FillRectRGB(cell.x1 + 4, cell.y1 + 4, cell.x2 - 4, cell.y2 - 4, AccentColor);
        ApplyColorScheme(number);
        ResetColorTable();
        DrawSmallScreen(cell);
    }
    ColorScheme = own;
    ResetColorTable();
}

int ChooseColorScheme(const TTabPanelRecord& panel)        // 0: none, and a click on a tab is left to the panel
{
    HideSoftCursor();
    DrawSchemes(panel);
    WaitMouseRelease();
    do TrackCursorQuiet();
    while (MouseState() == MouseNone && UiInterrupt != InterruptNewMenus);
    for (int number = 1; number <= SchemeColumns * SchemeRows && MouseState() == MouseLeft; number++)
        if (SchemeCell(panel, number).Contains(CursorX, CursorY)) return number;
    HideSoftCursor();
    PaintTabPanel();
    return 0;
}

void UseColorScheme(int number)
{
    auto view = GetParam(ViewBlock);
    view.ColorSchemeNumber = int16_t(number);
    PutParam(ViewBlock, view);
    LoadColorScheme();
}

// --- the panel -----------------------------------------------------------------------------------

constexpr int ColorTab = 5;

void RunPage(TTabPanelRecord& panel)
{
    switch (panel.Chosen) {
    case 0: return EditInputSettings();
    case 1: EditDisplaySettings(true); return;
    case 2: return EditLayerSettings();
    case 3: return EditCorrectionParameters(DialogFixed, true);
    case 4: return EditTextSettings();
    case ColorTab:
        if (const int number = ChooseColorScheme(panel); number > 0) {
            UseColorScheme(number);
            panel.Chosen = NoTab;
        }
    }
}

void RunSettingsPanel()
{
    const TModalScreen modal;
    TTabPanelRecord panel{.Title = GetProgramText(287)};
    for (int i = 0; const int text : {816, 738, 817, 818, 819, 5457}) panel.TabCaptions[i++] = GetProgramText(text, -10);
    OpenTabPanel(panel);
    while (panel.Chosen != NoTab && UiInterrupt != InterruptNewMenus) {
        RunPage(panel);
        if (panel.Chosen != NoTab) ChoosePanelTab(panel);
    }
    CloseTabPanel();
}

}  // namespace

void ColorSettingsMenu()
{
    RunSettingsPanel();
    if (ButtonBarMode != ZoomButtons) ApplyScreenLayout();               // a module without layers has no bar for them
    RefreshWorkData();
    WaitMouseRelease();
}

void DisplaySettingsCommand()
{
    if (EditDisplaySettings(false)) RedrawInMode(ModeDrawing);
}
