#include "relief/view_panel.h"

#include <functional>

#include "platform/text.h"
#include "relief/dialog/panel.h"
#include "relief/lighting.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr int Margin = 6, BlockHeight = 110, RowHeight = 26;
constexpr float AngleStep = 5, SideTilt = 60;

struct TViewButton {
    TScreenRegion region;
    std::function<void(TViewAngles&)> change = {};
    TViewOutcome outcome = ViewRedraw;
    int key = 0;                              // an extended one
};

struct TViewPanel {
    TPopupWindowRecord window;
    std::vector<TViewButton> buttons;
    int y = 0;                                // of the next row

    TScreenRegion cell(int column, int columns) const
    {
        const auto x = [&](int i) { return window.X1 + Margin + (PanelWidth - 2 * Margin) * i / columns; };
        return {true, x(column), y, x(column + 1), y + RowHeight - 2};
    }
    void add(std::string_view icon, TViewButton button, bool pressed = false)
    {
        DrawIconButton(icon, button.region, pressed ? ColorScheme.Highlight : ColorScheme.Button, pressed);
        buttons.push_back(std::move(button));
    }
};

// A plate with a smaller block on its front left corner, so that one sees which side faces the viewer.
void DrawTurnedBlock(const TScreenRegion& area, const TViewAngles& view)
{
    constexpr struct { float left, front, right, back, bottom, top; uint32_t color; } blocks[] = {
        {-40, -28, 40, 28, -12, 2, 0xE3C590}, {-34, -22, -10, -2, 2, 14, 0x5B9BD5},
    };
    const TViewTurn turn(view.turn, view.tilt);
    DrawSunkenBox(area.x1, area.y1, area.x2, area.y2);
    for (const auto& b : blocks) {
        const auto face = [&](TDirection normal, std::initializer_list<TDirection> corners) {
            normal = turn(normal.x, normal.y, normal.z);
            if (normal.z < 0.001f) return;
            std::vector<TPixel> points;
            for (const auto& corner : corners) {
                const auto at = turn(corner.x, corner.y, corner.z);
                points.push_back({(area.x1 + area.x2) / 2 + int(std::lround(at.x)), (area.y1 + area.y2) / 2 - int(std::lround(at.y))});
            }
            SetDrawMode(CopyMode, ColorBlack);
            SetFillRGB(SwapRedBlue(LitPixel(b.color, normal)));
            ScreenPolygon(points);
        };
        for (const auto& [side, x] : {std::pair{-1.0f, b.left}, {1.0f, b.right}})
            face({side, 0, 0}, {{x, b.front, b.bottom}, {x, b.back, b.bottom}, {x, b.back, b.top}, {x, b.front, b.top}});
        for (const auto& [side, y] : {std::pair{-1.0f, b.front}, {1.0f, b.back}})
            face({0, side, 0}, {{b.left, y, b.bottom}, {b.right, y, b.bottom}, {b.right, y, b.top}, {b.left, y, b.top}});
        face({0, 0, 1}, {{b.left, b.front, b.top}, {b.right, b.front, b.top}, {b.right, b.back, b.top}, {b.left, b.back, b.top}});
    }
}

void AddFixedViews(TViewPanel& panel, const TViewAngles& view)
{
    constexpr struct { const char* icon; float turn, tilt; } views[] = {
        {"_SurfGrafOben", 0, 0}, {"_SurfGrafLinks", 90, SideTilt}, {"_SurfGrafVorneLinks", 30, SideTilt}, {"_SurfGrafVorne", 0, SideTilt},
        {"_SurfGrafVorneRechts", -30, SideTilt}, {"_SurfGrafRechts", -90, SideTilt}, {"_SurfGrafHinten", 180, SideTilt},
    };
    int column = 0;
    for (const auto& fixed : views) {
        const auto choose = [fixed](TViewAngles& v) { v = {fixed.turn, fixed.tilt, v.kind}; };
        panel.add(fixed.icon, {panel.cell(column++, int(std::size(views))), choose}, view.turn == fixed.turn && view.tilt == fixed.tilt);
    }
    panel.y += RowHeight + Margin;
}

void AddAngleRows(TViewPanel& panel, const TViewAngles& view)
{
    const auto label = [&](int text, float angle) {
        const auto value = RealToText(0, 0, angle) + std::string("°"_t);
        SetDrawMode(CopyMode, ColorBlack);
        DrawTextDialogFont(panel.cell(0, 7).x1 + 2, panel.y + 6, GetProgramText(text));
        DrawTextDialogFont(panel.cell(5, 7).x1 - 8 - TextWidthDialogFont(value), panel.y + 6, value);
    };
    const auto turnBy = [](float step) { return [step](TViewAngles& v) { v.turn = std::remainder(v.turn + step, 360.0f); }; };
    const auto tiltBy = [](float step) { return [step](TViewAngles& v) { v.tilt = std::clamp(v.tilt + step, 0.0f, 90.0f); }; };
    label(4403, view.turn);
    panel.add("DrehNegativ", {panel.cell(5, 7), turnBy(-AngleStep), ViewRedraw, KeyLeft});
    panel.add("DrehPositiv", {panel.cell(6, 7), turnBy(AngleStep), ViewRedraw, KeyRight});
    panel.y += RowHeight;
    label(3395, view.tilt);
    panel.add("PfeilAb", {panel.cell(5, 7), tiltBy(-AngleStep), ViewRedraw, KeyDown});
    panel.add("PfeilAuf", {panel.cell(6, 7), tiltBy(AngleStep), ViewRedraw, KeyUp});
    panel.y += RowHeight + Margin;
}

// The pressed one comes up again with a second click.
void AddKinds(TViewPanel& panel, const TViewAngles& view)
{
    constexpr struct { int kind, text; const char* icon; } kinds[] = {
        {ViewAsGrid, 4400, "ProjGitter"}, {ViewAsLines, 4401, "ProjVektor"}, {ViewAsPoints, 1095, "ProjPunkt"}, {ViewAsFaces, 4402, "ProjFlaech"},
    };
    for (const auto& [kind, text, icon] : kinds) {
        const auto region = panel.cell((kind - 1) % 2, 2);
        const bool pressed = view.kind == kind;
        DrawButton(GetProgramText(text), icon, region, pressed ? int(ColorLightGrey) : 0, ColorBlack,
            pressed ? ButtonSunken : ButtonRaised);
        panel.buttons.push_back({region, [next = pressed ? int(ViewPlain) : kind](TViewAngles& v) { v.kind = next; }});
        if (kind % 2 == 0) panel.y += RowHeight;
    }
    panel.y += Margin;
}

void OpenViewPanel(TViewPanel& panel, const TViewAngles& view, std::string_view title, bool withZoom, bool* wantsSolid)
{
    constexpr int titleHeight = 30;
    auto& window = panel.window;
    window.X1 = ScreenMaxX - PanelWidth;
    window.X2 = ScreenMaxX;
    window.Y1 = WorkTop;
    window.Y2 = WorkTop + titleHeight + BlockHeight + (5 + withZoom + bool(wantsSolid)) * RowHeight + (withZoom ? 5 : 4) * Margin;
    HideSoftCursor();
    OpenPopupWindow(window);
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, title);
    panel.buttons = {{{true}, {}, ViewAccepted, KeyF1}, {{true}, {}, ViewCancelled}};
    MakeOkButton(window.X2 - 48, window.Y1 + 4, panel.buttons[0].region);
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, panel.buttons[1].region);

    panel.y = window.Y1 + titleHeight;
    DrawTurnedBlock({true, window.X1 + Margin, panel.y, window.X2 - Margin, panel.y + BlockHeight}, view);
    panel.y += BlockHeight + Margin;
    AddFixedViews(panel, view);
    AddAngleRows(panel, view);
    AddKinds(panel, view);
    if (!withZoom) return;
    panel.add("GrafikZoomP", {panel.cell(0, 2), {}, ViewWantsRectangle});
    panel.add("GRAFIKALLES", {panel.cell(1, 2)});
    if (!wantsSolid) return;
    panel.y += RowHeight;
    DrawButton(GetProgramText(5828), "STL3DSystems", panel.cell(0, 1), 0, ColorBlack, ButtonRaised);
    panel.buttons.push_back({panel.cell(0, 1), [=](TViewAngles&) { *wantsSolid = true; }});
}

TViewOutcome WaitForViewChoice(TViewAngles& view, std::string_view title, bool withZoom, bool* wantsSolid = nullptr)
{
    const TModalScreen modal(false);
    const TFreshInput fresh;
    const TBlankSidePanel blank;
    TViewPanel panel;
    OpenViewPanel(panel, view, title, withZoom, wantsSolid);
    for (;;) {
        const auto input = ReadFieldInput();
        const auto chosen = std::ranges::find_if(panel.buttons, [&](const TViewButton& button) {
            return input.Mouse == MouseLeft ? button.region.Contains(MouseX, MouseY) : input.Extended && input.Key == button.key;
        });
        const int code = LeavingCodeOf(input);
        if (input.Mouse != MouseNone) WaitMouseRelease();
        if (code == LeaveCancel) return ViewCancelled;
        if (input.Key == '\r') return ViewAccepted;
        if (chosen == panel.buttons.end()) continue;
        if (chosen->change) chosen->change(view);
        return chosen->outcome;
    }
}

}  // namespace

TViewOutcome View3DDialog(TViewAngles& view)
{
    auto edited = view;
    TViewOutcome outcome;
    do outcome = WaitForViewChoice(edited, GetProgramText(2366), false);
    while (outcome == ViewRedraw);
    if (outcome == ViewAccepted) view = edited;
    return outcome;
}

TViewOutcome Run3DViewPanel(TViewAngles& view, bool ofReliefPaths) { return WaitForViewChoice(view, GetProgramText(ofReliefPaths ? 2421 : 2366), true); }
TViewOutcome RunReliefViewPanel(TViewAngles& view, bool& wantsSolid) { return WaitForViewChoice(view, GetProgramText(2366), true, &wantsSolid); }
