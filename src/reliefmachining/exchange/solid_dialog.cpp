#include "reliefmachining/exchange/solid_dialog.h"

#include <cmath>
#include <utility>

#include "formats/format_text.h"
#include "relief/dialog/panel.h"
#include "relief/facets.h"
#include "relief/relief_drawing.h"
#include "relief/shading.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

enum TPreviewFlags { ShowsEdges = 1, ShowsHeights = 2, ShowsLit = 4 };        // never none, never the last two together
constinit int StlPreviewFlags = ShowsEdges | ShowsLit;

constexpr int TextDisplay = 1055, TextHelp = 1154, TextTurn = 2182, TextExtents = 5819, HelpTopic = 3312;

TVectorRecord CentreOf(const TExtents3D& box)
{
    return {KindLine, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, (box.min.z + box.max.z) / 2};
}

// Holds the solid however it is turned.
TExtents3D ViewCubeOf(const TExtents3D& box)
{
    const auto centre = CentreOf(box);
    const float reach = 1.04f * PointDistance3D(centre, box.max);
    return {{KindBoxMin, centre.x - reach, centre.y - reach, centre.z - reach}, {KindBoxMax, centre.x + reach, centre.y + reach, centre.z + reach}};
}

TTurns TurnsOf(const std::vector<TMultiSpinEntry>& angles) { return {angles[0].Value * Degree, angles[1].Value * Degree, angles[2].Value * Degree}; }

void DrawWires(const TVectorArray& corners, int color, size_t inOutline, size_t every)
{
    SetDrawMode(CopyMode, color);
    for (size_t first = 0; first + inOutline <= corners.size(); first += inOutline * every) {
        WorldMoveTo(corners[first + inOutline - 1].x, corners[first + inOutline - 1].y);
        for (size_t i = first; i < first + inOutline; i++) WorldLineTo(corners[i].x, corners[i].y);
    }
}

void DrawTurnedBox(const TExtents3D& box, const TTurns& turns)
{
    constexpr int edgeColor = 1, axisColor = ColorRed;
    const auto centre = CentreOf(box);
    const auto corner = [&](int bits) {
        return TVectorRecord{KindLine, (bits & 1 ? box.max : box.min).x, (bits & 2 ? box.max : box.min).y,
            (bits & 4 ? box.max : box.min).z};
    };
    TVectorArray edges;
    for (int bits = 0; bits < 8; bits++)
        for (const int axis : {1, 2, 4})
            if (!(bits & axis)) edges.insert(edges.end(), {corner(bits), corner(bits | axis)});
    const TVectorArray axes{{KindLine, box.min.x, centre.y, centre.z}, {KindLine, box.max.x, centre.y, centre.z},
                            {KindLine, centre.x, box.min.y, centre.z}, {KindLine, centre.x, box.max.y, centre.z}};
    DrawWires(RotatedPoints3D(edges, centre, turns), edgeColor, 2, 1);
    DrawWires(RotatedPoints3D(axes, centre, turns), axisColor, 2, 1);
}

void DrawPreview(const TSolid& solid, const TTurns& turns)
{
    constexpr int previewCells = 400;
    const auto cube = ViewCubeOf(solid.box);
    const auto turned = RotatedPoints3D(solid.corners, CentreOf(solid.box), turns);
    const auto box = BoxOfCorners(turned);
    HideSoftCursor();
    ZoomToExtents(FlatExtents(cube));
    if (StlPreviewFlags & (ShowsHeights | ShowsLit)) {
        auto grid = QuickReliefOfFacets(turned, box, previewCells);
        const auto centre = CentreOf(box);     // the lamp stands by the solid, wherever that lies
        if (StlPreviewFlags & ShowsLit) ShadeReliefGrid(grid, {KindContour, UsualLight.x + centre.x, UsualLight.y + centre.y, UsualLight.z + centre.z});
        DrawWorkGrid(grid);
    }
    ClearProgressBox();
    PrintStatusLine(0, solid.text);
    if (!(StlPreviewFlags & ShowsEdges)) return;
    DrawTurnedBox(solid.box, turns);
    DrawFacetOutlines(turned);
    PrintStatusLine(1, GetProgramText(TextExtents) + " X=" + FixedNumber(box.max.x - box.min.x, 3) + "  Y=" + FixedNumber(box.max.y - box.min.y, 3) +
                       "  Z=" + FixedNumber(box.max.z - box.min.z, 3));
}

void ChooseDisplay()
{
    constexpr int plain = 1, chosen = 2;
    const auto entry = [](int text, const char* icon, int flag) {
        return TPopupMenuEntry{GetProgramText(text), icon, StlPreviewFlags & flag ? chosen : plain};
    };
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY, .Title = GetProgramText(TextDisplay),
                          .Entries = {entry(3907, "RasterCut", ShowsEdges), entry(3905, "Relief", ShowsHeights), entry(3906, "RenderLicht", ShowsLit)}};
    if (ShowPopupMenu(menu) < 1) return;
    const int flag = 1 << (menu.Chosen - 1);
    StlPreviewFlags = flag == ShowsEdges ? StlPreviewFlags ^ flag : (StlPreviewFlags & ShowsEdges) | (~StlPreviewFlags & flag);
    if (StlPreviewFlags == 0) StlPreviewFlags = flag == ShowsEdges ? ShowsLit : ShowsEdges;
}

// Until something has changed (LeaveNone), or the window is left. The wheel turns the angle that was changed last.
int WaitForChange(std::vector<TMultiSpinEntry>& angles, const TMultiSpinEntry*& last, const TPopupWindowRecord& above)
{
    TPopupWindowRecord window(above.X1, above.X2, above.Y2 + 2, above.Y2 + 86);
    const TScreenRegion display{true, window.X1 + 6, window.Y1 + 26, window.X2 - 6, window.Y1 + 50};
    const TScreenRegion help{true, display.x1, display.y2 + 4, display.x2, display.y2 + 28};
    const auto draw = [&] {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, "");
        SetPenColor(ColorBlack);
        DrawTextDialogFont(display.x1 + 2, window.Y1 + 8, GetProgramText(TextTurn));
        DrawButton(GetProgramText(TextDisplay), "GRAFIKAlles", display, 0, ColorBlack, ButtonRaised);
        DrawButton(GetProgramText(TextHelp), "HILFE_W", help, 0, ColorBlack, ButtonRaised);
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    for (;;)
        for (auto& angle : angles) {
            if (KeyWaiting() && &angle != last) continue;      // keys, like the wheel, belong to the angle that changed last
            const int code = SpinControlStep(angle.Spin, &angle == last);
            if (angle.Spin.Value != angle.Value) {
                angle.Value = angle.Spin.Value = std::remainder(angle.Spin.Value, 360.0f);
                last = &angle;
                return LeaveNone;
            }
            if (CloseRequested) return LeaveCancel;
            if (std::exchange(UiInterrupt, 0)) return LeaveNone;      // the work area was drawn anew, without the solid
            if (code == LeaveNext || code == LeaveCancel) return code;
            if (ClickInRect(display)) return ChooseDisplay(), LeaveNone;
            if (ClickInRect(help)) WaitMouseRelease(), ShowHelpTopic(HelpTopic);
        }
}

}  // namespace

void DrawFacetOutlines(const TVectorArray& corners)
{
    constexpr size_t mostWires = 200000;
    DrawWires(corners, ColorBlack, 3, corners.size() / 3 / mostWires + 1);
}

bool StlImportDialog(TSolid& solid)
{
    constexpr int windowWidth = 176, firstRow = 5;
    const TModalScreen modal(false);
    const TBlankSidePanel blank;
    std::vector<TMultiSpinEntry> angles;
    for (const auto& caption : {GetProgramText(2364), GetProgramText(2365), GetProgramText(2904) + " XZ"})
        angles.push_back({.Caption = caption, .Min = -360, .Max = 360, .Step = 5});
    const auto title = GetProgramText(2804);
    const int column = (ScreenMaxX - windowWidth) / 8;
    TPopupWindowRecord window;
    LayOutMultiSpinWindow(column, column, firstRow, angles, window, title);
    WaitMouseRelease();
    int code = LeaveNone;
    const auto* last = &angles.front();
    while (code == LeaveNone) {
        DrawPreview(solid, TurnsOf(angles));
        DrawMultiSpinWindow(angles, window, title);
        code = WaitForChange(angles, last, window);
        ClosePopupWindowSlot(window);
    }
    RestoreButtonBar();
    WaitMouseRelease();
    if (code == LeaveCancel) return false;
    solid.corners = RotatedPoints3D(solid.corners, CentreOf(solid.box), TurnsOf(angles));
    solid.box = BoxOfCorners(solid.corners);
    return true;
}
