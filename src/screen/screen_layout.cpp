#include "screen/screen_layout.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/window.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/tab_panel_menu.h"
#include "services/current_command.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/work_file_names.h"
#include "store/cam_sort.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int BandHeight = 51, SidePanelWidth = 176;
constexpr int SideMenuHeight = 478, TabPanelHeight = 672, LayerBarWidth = 21, RulerWidth = 14;

struct TSchemeRow {
    TColor PanelBase, Highlight, ViewBack, WorkAreaBase, Button, ViewMark, Bar, LayerBar, Marker, Panel, Window, Window2, GreyPanel, FrameDark, FrameLight;
};
constexpr TSchemeRow Schemes[] = {
    {0xFFBEBE, 0xC8C0C0, 0xFFE1E1, 0xFFE1E1, 0xFFDCDC, 0xE6C8B4, 0xFFDCDC, 0xFFDCDC, 0xF5F5F5, 0xB4FFFF, 0xFFD2D2, 0xFFFFFF, 0xDCDCDC, 0x043D6B, 0xD2E6E6},
    {0xD89991, 0xD2B4B4, 0xD8ABAB, 0xD8ABAB, 0xE6BDBD, 0xBDA291, 0xD4BEBE, 0xD87575, 0xE6C8C8, 0xD8BDBD, 0xD8A299, 0xFFE6E6, 0xD2B4B4, 0x51002D, 0xCFB4B4},
    {0xFFDBBF, 0xDCC3AF, 0xF5E6DC, 0xF5E6DC, 0xF2E5D7, 0xFFD4AB, 0xF8F1E9, 0xE6CDBE, 0xF8F1EA, 0xFAF5F0, 0xE4D2BE, 0xFFFAFA, 0xF0CDCD, 0x51002D, 0xCFB4B4},
    {0xE6E6BE, 0xD2D2BE, 0xFFF0E1, 0xFFF0E1, 0xFFF0DC, 0xD2D296, 0xE6F0C8, 0xB4C882, 0xF5FFE6, 0xB4FFEB, 0xEBF0C8, 0xF5FFEB, 0xE6F0D2, 0x3D6B04, 0xD2E6D2},
    {0xA0E6A0, 0xAAD2AA, 0xB4F0B4, 0xB4F0B4, 0xB4F0C8, 0xA0D296, 0xC8EBC8, 0x64BE64, 0xD2FFD2, 0xC8F5D2, 0xA0E6AA, 0xE6FFE6, 0xC6DCC6, 0x286400, 0xC8E6C8},
    {0x8CDC8C, 0x99C39B, 0xA0DCA2, 0xA0DCA2, 0x96E1B9, 0x8CBD87, 0xAADCBE, 0x50AA50, 0xB4EBBE, 0xAAE6BE, 0x91CF99, 0xCFE6CF, 0xB4C6B4, 0x245A00, 0xB4CFB4},
    {0x11B48C, 0x99C39B, 0x79F1DF, 0x79F1DF, 0x85CCC4, 0x12A5AA, 0xAEE1E1, 0x87C6C3, 0x64E1DC, 0xAAE1DC, 0x78B4B4, 0xCFE6CF, 0xB4C6B4, 0x245A00, 0xB4CFB4},
    {0x23A0BE, 0xB4C8C8, 0x9CF5FD, 0x9CF5FD, 0x88EDFF, 0x2396B4, 0xB1F7FF, 0x00A6C1, 0xBDFDFE, 0xBEF5FA, 0x28A0BE, 0xE6FFFF, 0xC8DCDC, 0x51002D, 0xB4C8C8},
    {0xB4E1DC, 0xC8D2D2, 0xD2FAFA, 0xD2FAFA, 0xDCF5F5, 0xB4D2C8, 0xB4F0F0, 0x87BEBE, 0xD2FFFF, 0xAAFFFF, 0xC8F0F0, 0xDCFFFF, 0xB4DCDC, 0x045A5A, 0xC8E6E6},
    {0xD9D9D9, 0xCBCBCB, 0xEEEEEE, 0xEEEEEE, 0xEEEEEE, 0xBEBEBE, 0xDFDFDF, 0xAAAAAA, 0xF3F3F3, 0xE6F0F0, 0xE1E1E1, 0xF5F5F5, 0xDCDCDC, 0x393939, 0xE1E1E1},
    {0x8C8C8C, 0xCBCBCB, 0xEEEEEE, 0xEEEEEE, 0xC3C3C3, 0xADADAD, 0xD2D2D2, 0x646464, 0xDCDCDC, 0xE1EBEB, 0x969696, 0xF5F5F5, 0xDCDCDC, 0x333333, 0xDCDCDC},
    {0x965AD2, 0xC8A0C8, 0xD2B4E6, 0xD2B4E6, 0xBEA0DC, 0xAA7DD2, 0xDCB9EB, 0x61189C, 0xFFD2FF, 0xE6B4FF, 0xAA6EE6, 0xFFE6FF, 0xDCC8DC, 0x5A0050, 0xC8B4C8},
    {0xF0AAA0, 0xD2B4B4, 0xF0BEBE, 0xF0BEBE, 0xFFD1D1, 0xD2B4A0, 0xEBCDCD, 0xF08282, 0xFFDCDC, 0xF0D2D2, 0xF0B4AA, 0xFFE6E6, 0xDCC6C6, 0x5A0032, 0xE6C8C8},
};

constexpr TScreenRegion Region(int x1, int y1, int x2, int y2) { return {true, x1, y1, x2, y2}; }

void TakeWindowSize()
{
    const auto& canvas = ScreenCanvas();
    if (canvas.Empty()) return;                       // minimised: the old size will be back
    ScreenMaxX = canvas.Width() - 1;
    ScreenMaxY = canvas.Height() - 1;
}

void PlaceSidePanel()
{
    MenuBarRegion = Region(0, 0, ScreenMaxX, 24);
    SideMenuRegion = Region(SidePanelX, TopBarHeight, ScreenMaxX, std::min(TopBarHeight + SideMenuHeight, ScreenMaxY));

    int top = std::max(ScreenMaxY - TabPanelHeight, ReadoutTop + 17), bottom = ScreenMaxY;
    if (SideMenuRegion.y2 < top) {                    // a tall window has room for both
        top = SideMenuRegion.y2;
        bottom = top + TabPanelHeight;
    }
    if (MenuLayoutMode == TabPanelAlone) {
        top = ReadoutTop + 16;
        bottom = ScreenMaxY;
    }
    TabPanelRegion = Region(SidePanelX, top, ScreenMaxX, bottom);
}

void RedrawWorkArea()
{
    switch (GraphicMode) {
    case ModeLayers: case ModeBeforeStart:                 // somebody else has drawn there, or nothing is there yet
        return;
    case ModeStampPaths:
        return RedrawView("VekARH0.TMP", ModeStampPaths);
    case ModeOfModule:
        if (RedrawProc) RedrawProc();
        return;
    case ModeRelief:
        ApplyPaletteSetting();
        return RedrawView("", ModeRelief);
    case ModePathLayers: case ModeFileOnPlainPlate:
        return RedrawView(ShownPathsFile, GraphicMode);
    case ModeScan:
        return RedrawView("", ModeScan);
    case ModeFileWithoutZoom:
        LayerBarRegion.Used = false;
        return RedrawView(SelectionFile, ModeFileWithoutZoom);
    case ModeFileOnGrid: case ModeTrackOnGrid: {
        const int mode = GraphicMode;
        LayerBarRegion.Used = false;
        RedrawInMode(mode);
        return ShowCamSortOrder(mode);
    }
    case ModeCleared:
        LayerBarRegion.Used = false;
        return ClearWorkArea();
    default:
        RedrawInMode(GraphicMode);
    }
}

}  // namespace

void ApplyColorScheme(int number)
{
    const auto& row = Schemes[number >= 1 && number <= 12 ? number - 1 : 12];
    ColorScheme = {
        .PanelBase = row.PanelBase, .IconTint = SwapRedBlue(row.PanelBase), .Highlight = row.Highlight, .ViewBack = row.ViewBack,
        .WorkAreaBase = row.WorkAreaBase, .Button = row.Button, .ViewMark = row.ViewMark, .Bar = row.Bar, .LayerBar = row.LayerBar,
        .Marker = row.Marker, .Panel = row.Panel, .Window = row.Window, .Window2 = row.Window2, .GreyPanel = row.GreyPanel,
        .FrameDark = row.FrameDark, .FrameLight = row.FrameLight,
    };
}

void LoadColorScheme() { ApplyColorScheme(GetParam(ViewBlock).ColorSchemeNumber); }

void SetWorkAreaLayout(bool layerBar, bool rulers)
{
    const int left = layerBar ? LayerBarWidth : 0;
    LayerBarRegion = {layerBar, 0, TopBarHeight, left, layerBar ? ScreenMaxY : TopBarHeight};
    if (rulers) {
        WorkAreaRegion = Region(left + RulerWidth, TopBarHeight + RulerWidth, SidePanelX - 1, ScreenMaxY);
        RulerTopRegion = Region(left, TopBarHeight, SidePanelX - 1, TopBarHeight + RulerWidth);
        RulerLeftRegion = Region(left, TopBarHeight + 1, left + RulerWidth, ScreenMaxY);
    } else {
        WorkAreaRegion = {false, left, TopBarHeight, SidePanelX - 1, ScreenMaxY};
        RulerTopRegion = RulerLeftRegion = {};
    }
}

void ApplyScreenLayout()
{
    const auto settings = GetParam(ViewBlock);
    SetWorkAreaLayout(settings.LayerBarOn, settings.RulersOn);
}

void ResetViewRectangles() { SetWorkAreaLayout(false, false); }

void ClearSidePanel() { FillRectRGB(SidePanelX, ReadoutTop, ScreenMaxX, ScreenMaxY, ColorScheme.Button); }

void ComputeScreenLayout()
{
    ResetColorTable();
    SetLineStyle(0, SolidLine, 1);
    SetTextJustify(0, 2);
    SetTextAngle(0);
    TakeWindowSize();
    FillRectRGB(0, 0, ScreenMaxX, ScreenMaxY, ColorScheme.Button);

    TopBarHeight = BandHeight;
    SidePanelX = ScreenMaxX - SidePanelWidth;
    StatusLineWidth = SidePanelX - 1;
    const bool drawing = ActiveModule == ModuleMain || ActiveModule == ModuleReliefEditor || ActiveModule == ModuleTexts;
    if (drawing) ApplyScreenLayout();
    else ResetViewRectangles();

    StatusLineMode = 0;
    DrawTopBarGradient(true);
    DrawButtonBar();
    PlaceSidePanel();
    ClearSidePanel();
    ProgressDisplayOn = true;
}

void RebuildMainScreen()
{
    const auto before = WorkAreaRegion;
    ComputeScreenLayout();
    ResetViewport();
    UpdateMainCaption();
    if (UiInterrupt == InterruptNewMenus) {                         // other menus were installed
        InitMenus();
        UiInterrupt = 0;
    }
    ForgetHint();
    WorkAreaRegion.Used = before.Used;                // a module may have moved the work area's corner
    WorkLeft = before.x1;
    WorkTop = before.y1;

    BuildMainMenuBar(MainMenuKind);
    LoadMenuBar(ActiveModule == ModuleReliefEditor ? ReliefEditorPage : ActiveModule == ModuleReliefWizard ? WizardPage : MainBarPage);
    ReadSideMenu(SideMenuPage);
    DrawSidePanelMenus();
}

void RefreshWorkData()
{
    ForgetDimmedScreen();
    ChangeFolder(DataFolder);
    const float penX = WorldPenX, penY = WorldPenY;
    const int color = CurrentColorIndex;

    RebuildMainScreen();
    RedrawWorkArea();
    RedrawButtonBar();
    DrawCoordinateBox(false);
    CurrentCommand = 0;
    UiInterrupt = InterruptRedrawn;
    RepaintPopupWindows();

    HideSoftCursor();                                 // TrackCursor brings it back, with the coordinates
    CursorKind = CursorArrow;
    SetDrawMode(CopyMode, color);
    WorldMoveTo(penX, penY);
}

void PrepareRepaint()
{
    HideSoftCursor();
    ForgetHint();
    CloseHoverHelp();
}
