#include "edit/section_curve.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "edit/contour_section.h"
#include "edit/element_frame.h"
#include "edit/shaped_curve.h"
#include "paths/path_optimisation.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "screen/settings_menu.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr size_t MostPoints = 4997, FewestPoints = 3;

class TCurveEditor {
public:
    TCurveEditor(TLayerEdit& layerEdit, TVectorArray points);
    std::optional<TVectorArray> Run();        // nothing: cancelled

private:
    void RunCommand(int command);
    void DeletePoint();
    void InsertPoint();
    void MovePoint();
    void MoveHandle(TVectorRecord& handle, const TVectorRecord& end);
    void CutCorners();
    void AskDivisions();
    void ThinOut();
    void Change(TVectorArray points);
    void Draw() const;

    size_t NearestPoint(const TVectorRecord& at) const;
    bool IsInner(size_t point) const { return point > 0 && point + 1 < curve.points.size(); }
    std::optional<TVectorRecord> Place(size_t point, bool inserts);

    TLayerEdit& edit;
    TCurve curve;
    const int resolution = std::max(int(std::lrint(GetParam(OptimiseBlock).Resolution)), 1);     // dots an inch, of the path optimisation
    int thinning = 4800;                      // the same for the next thinning, which halves it
    int lastCommand = 0;                      // goes on with the next click
};

// Only its direction counts: on a large plate it would lie under the mark of its end.
void DrawOut(TVectorRecord& handle, const TVectorRecord& end)
{
    constexpr float clickable = 20;           // pixels
    const float length = PointDistance(handle, end), factor = clickable / ScaleX / length;
    if (length > 0 && factor > 1) handle = {handle.kind, end.x + (handle.x - end.x) * factor, end.y + (handle.y - end.y) * factor, handle.z};
}

TCurveEditor::TCurveEditor(TLayerEdit& layerEdit, TVectorArray points) : edit(layerEdit), curve(CurveThrough(std::move(points)))
{
    DrawOut(curve.before, curve.points.front());
    DrawOut(curve.after, curve.points.back());
    edit.overlay.Clear();
    edit.overlay.Add([this] { Draw(); });
}

void TCurveEditor::Draw() const
{
    constexpr int colorCurve = ColorRed, colorPoint = 13, markPoint = 1, markHandle = 8;
    auto lines = PointsOn(curve);
    lines[0].kind = KindContour;
    lines[0].z = 0;
    for (const auto& [end, handle] : {std::pair{curve.points.front(), curve.before}, {curve.points.back(), curve.after}})
        lines.insert(lines.end(), {{KindContour, end.x, end.y, 0}, {KindPoint, handle.x, handle.y, 0}});
    DrawVectors(lines, colorCurve);
    SetDrawMode(CopyMode, colorPoint);
    for (const auto& point : curve.points) DrawPointMarker(markPoint, point.x, point.y);
    SetDrawMode(CopyMode, CurrentLayerColor());
    for (const auto& handle : {curve.before, curve.after}) DrawPointMarker(markHandle, handle.x, handle.y);
}

void TCurveEditor::Change(TVectorArray points)
{
    curve.points = std::move(points);
    thinning = resolution;
    RedrawInMode(ModeDrawing);
}

size_t TCurveEditor::NearestPoint(const TVectorRecord& at) const
{
    const auto distance = [&](const TVectorRecord& point) { return PointDistance(point, at); };
    return std::ranges::min_element(curve.points, {}, distance) - curve.points.begin();
}

// The curve follows the cursor.
std::optional<TVectorRecord> TCurveEditor::Place(size_t point, bool inserts)
{
    constexpr int promptPlace = 1230;
    auto trial = curve;
    if (inserts) trial.points.insert(trial.points.begin() + point, trial.points[point]);
    auto& moving = trial.points[point];
    return edit.Place({promptPlace}, [&](const TVectorRecord& cursor) {
        moving.x = cursor.x, moving.y = cursor.y;
        auto band = PointsOn(trial);
        band[0].kind = KindContour;
        return band;
    });
}

void TCurveEditor::DeletePoint()
{
    if (curve.points.size() <= FewestPoints) return SignalBeep();
    const auto at = AskPick(PromptPoint);
    if (!at) return;
    const size_t point = NearestPoint(*at);
    if (!IsInner(point)) return SignalBeep();
    auto points = curve.points;
    points.erase(points.begin() + point);
    Change(std::move(points));
}

void TCurveEditor::InsertPoint()
{
    if (curve.points.size() >= MostPoints) return SignalBeep();
    const auto at = AskPick(PromptPoint);
    if (!at) return;
    const size_t segment = NearestSegment({{}, curve.points}, *at);
    const auto placed = Place(segment, true);
    if (!placed) return BeginAgain();
    TVectorArray points = curve.points, inserted{*placed};
    GiveDepths(inserted, points[segment - 1], points[segment]);
    points.insert(points.begin() + segment, inserted[0]);
    Change(std::move(points));
}

void TCurveEditor::MovePoint()
{
    const auto at = AskPick(PromptPoint);
    if (!at) return;
    const size_t point = NearestPoint(*at);
    const float distance = PointDistance(curve.points[point], *at), toBefore = PointDistance(curve.before, *at), toAfter = PointDistance(curve.after, *at);
    if (std::min(toBefore, toAfter) < distance)
        return toBefore <= toAfter ? MoveHandle(curve.before, curve.points.front()) : MoveHandle(curve.after, curve.points.back());
    if (!IsInner(point)) return SignalBeep();          // the ends join the rest of the contour
    const auto placed = Place(point, false);
    if (!placed) return BeginAgain();
    auto points = curve.points;
    points[point] = {points[point].kind, placed->x, placed->y, points[point].z};
    Change(std::move(points));
}

void TCurveEditor::MoveHandle(TVectorRecord& handle, const TVectorRecord& end)
{
    constexpr int promptHandle = 1229;
    const auto before = handle;
    const auto placed = edit.Place({promptHandle}, [&](const TVectorRecord& cursor) {
        handle = {KindPoint, cursor.x, cursor.y, end.z};
        auto band = PointsOn(curve);
        band[0].kind = KindContour;
        band.insert(band.end(), {{KindContour, end.x, end.y, 0}, cursor});
        return band;
    });
    handle = placed ? TVectorRecord{KindPoint, placed->x, placed->y, end.z} : before;
    if (!placed) return BeginAgain();
    Change(curve.points);
}

void TCurveEditor::CutCorners()
{
    constexpr int messageTooMany = 1232;
    auto points = WithCornersCut(curve.points);
    if (points.size() > MostPoints) return ErrorBox(messageTooMany);
    Change(std::move(points));
}

void TCurveEditor::ThinOut()
{
    constexpr int messageTooFew = 1233;
    constexpr double inch = 25.4;
    const int current = thinning;
    if (curve.points.size() <= 5) ErrorBox(messageTooFew);
    else Change(ThinnedOut(curve.points, inch / current));
    thinning = std::max(current / 2, 1);
}

void TCurveEditor::AskDivisions()
{
    constexpr int promptDivisions = 1231;
    TSpinFieldRecord spin{.Value = float(curve.divisions), .Min = 2, .Max = 80, .Step = 1, .Decimals = 0};
    StartStatusSpinInput(GetProgramText(promptDivisions), spin);
    WaitMouseRelease();
    const auto overButtons = [&] { return spin.StatusMinusRegion.Contains(CursorX, CursorY) || spin.StatusPlusRegion.Contains(CursorX, CursorY); };
    do StatusSpinInputStep(spin);
    while (MouseState() == MouseNone || (MouseState() == MouseLeft && spin.Text.empty() && overButtons()));
    ClearStatusLine();
    if (MouseState() != MouseLeft) return;
    if (const auto typed = EvaluateNumberInput(spin.Text); !spin.Text.empty() && typed.error == 0) spin.Value = std::clamp(typed.value, spin.Min, spin.Max);
    curve.divisions = int(std::lrint(spin.Value));
    RedrawInMode(ModeDrawing);
}

void TCurveEditor::RunCommand(int command)
{
    constexpr struct { int command; void (TCurveEditor::*run)(); } tools[] = {
        {651, &TCurveEditor::DeletePoint}, {652, &TCurveEditor::InsertPoint}, {653, &TCurveEditor::MovePoint},
        {654, &TCurveEditor::CutCorners}, {655, &TCurveEditor::AskDivisions}, {656, &TCurveEditor::ThinOut},
    };
    constexpr struct { int command; void (*run)(); } views[] = {
        {1092, ColorSettingsMenu}, {1102, [] { RedrawInMode(ModeDrawing); }},
        {1105, [] { RedrawToExtentsInMode(PlateExtents, ModeDrawing); }}, {1106, [] { ZoomOutInMode(ModeDrawing); }},
        {1107, [] { ZoomWindowInMode(ModeDrawing); }}, {1111, [] { ZoomToDataSetInMode(ModeDrawing); }},
    };
    for (const auto& tool : tools)
        if (tool.command == command) (this->*tool.run)();
    for (const auto& view : views)
        if (view.command == command) view.run();
    lastCommand = CurrentCommand;
}

std::optional<TVectorArray> TCurveEditor::Run()
{
    const TModuleScreen screen(ModuleCurveEditor, ViewButtons, SelectionStays);
    RestoreMainScreen(CurvePage);
    constexpr int takePoints = 657, takeCurve = 658, cancel = 659;
    RunModuleLoop({
        .prepare = [this] { CurrentCommand = lastCommand; },
        .run = [this](int command) { RunCommand(command); },
        .ends = [](int command) {             // Esc or the right button would lose the work
            return command == CommandLeaveModule ? CloseRequested : command == CommandExit || (command >= takePoints && command <= cancel);
        },
        .release = CheckPointerLeftView,
    });
    edit.overlay.Clear();
    if (CurrentCommand == takePoints) return curve.points;
    if (CurrentCommand == takeCurve) return PointsOn(curve);
    return {};
}

bool CanBeShaped(const TVectorArray& points)
{
    const size_t n = points.size();
    return n >= FewestPoints && n <= MostPoints && !SamePoint(points[0], points[1]) && !SamePoint(points[n - 2], points[n - 1]);
}

}  // namespace

void CutContourBetweenPoints()
{
    constexpr int promptFirst = 50, messageUnfit = 1234;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    auto contour = edit.Pick(promptFirst, 0);
    if (!contour) return;
    const auto section = PickSection(edit, *contour);
    if (!section) return;
    const auto points = section->isWhole ? Run(*contour, 0, SegmentCount(*contour)) : PointsOf(*contour, *section);
    if (!CanBeShaped(points)) return ErrorBox(messageUnfit);
    auto shaped = TCurveEditor(edit, points).Run();
    if (!shaped) return;
    if (section->isWhole) {
        if (contour->closed) shaped->pop_back();
        contour->points = std::move(*shaped);
        edit.Put(*contour, {*contour});
    } else {
        auto changed = WithSectionReplaced(*contour, *section, {shaped->begin() + 1, shaped->end() - 1});
        if (section->overStart) StartAt(changed, changed.points.size() - 1);      // where the section begins
        edit.Put(*contour, {changed});
    }
    edit.Store();
}
