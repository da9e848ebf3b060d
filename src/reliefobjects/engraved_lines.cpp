#include "reliefobjects/engraved_lines.h"

#include <algorithm>

#include "edit/lines.h"
#include "edit/point_input.h"
#include "edit/shaped_curve.h"
#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/world_view.h"
#include "vectorops/depth_gradients.h"

namespace {

constexpr int TextNextPoint = 6940, ColorOfStroke = ColorRed;

bool HasKind(const TVectorArray& records, uint8_t kind)
{
    return std::ranges::any_of(records, [kind](const TVectorRecord& r) { return r.kind == kind; });
}

void AppendSpline(TVectorArray& spline, TVectorArray controls)
{
    controls.erase(std::unique(controls.begin(), controls.end(), SamePoint), controls.end());
    auto points = controls;
    size_t divisions = 1;                     // two points give a straight line
    if (controls.size() >= 3) {
        auto curve = CurveThrough(controls);
        curve.divisions = std::clamp(CurveDivisions, 20, 80);
        points = PointsOn(curve);
        divisions = curve.divisions;
    }
    const auto [least, most] = std::ranges::minmax(controls, {}, [](const TVectorRecord& r) { return r.z; });
    for (size_t i = 0; i < points.size(); i++) {
        spline.push_back({KindLine, points[i].x, points[i].y, std::clamp(+points[i].z, +least.z, +most.z)});
        if (i % divisions != 0) continue;
        const auto& control = controls[i / divisions];
        spline.push_back({KindPoint, control.x, control.y, control.z});
    }
}

void SetDepth(TLineInputSettings& settings, float depth) { settings.Depth = std::clamp(depth, +settings.MinDepth, +settings.MaxDepth); }

// One turn. While Ctrl is held the wheel is the depth's and doesn't zoom.
bool WaitsWithDepth(TPointInput& input, TLineInputSettings& settings)
{
    float depth = settings.Depth;
    bool waits = true;
    if (CtrlKeyUp()) {
        waits = input.Waits();
    } else {
        TrackCursorQuiet();
        ApplyWheelStep(depth, settings.DepthStep);
        waits = MouseState() == MouseNone && UiInterrupt != InterruptLeaves;
    }
    if (ExtendedKeyFlag && LastKey == KeyF3) depth += settings.DepthStep;
    if (ExtendedKeyFlag && LastKey == KeyF4) depth -= settings.DepthStep;
    SetDepth(settings, depth);
    return waits;
}

struct TLineAnswer {
    std::optional<TVectorRecord> point;       // the right button gives one too, Esc doesn't
    bool last = true;
};

TLineAnswer InputLinePoint(TLineInputSettings& settings, const TVectorArray& path)
{
    TPointInput input(GetProgramText(path.empty() ? PromptFirstPoint : TextNextPoint), [](TVectorRecord2D& at) { SnapToGuideLines(at); });
    std::optional<TVectorRecord> shown;
    do {
        const TVectorRecord now{KindLine, input.Cursor().x, input.Cursor().y, settings.Depth};
        const bool changed = !shown || PointDistance3D(*shown, now) > 0 || UiInterrupt == InterruptRedrawn;
        const auto depth = "Z=" + RealToText(0, 3, now.z);
        if (changed) ErasePointerLabel();
        input.Show(path.empty() ? TVectorArray() : BandBetween(path.back(), now), depth + "  F3/F4: " + RealToText(0, 3, settings.DepthStep));
        if (changed) ShowPointerLabel(depth, settings.MaxDepth > 0 ? now.z / settings.MaxDepth : 0);
        shown = now;
    } while (WaitsWithDepth(input, settings));
    ErasePointerLabel();

    const bool goesOn = input.Given() || (!CtrlKeyUp() && MouseState() == MouseLeft);
    const bool endsHere = MouseState() == MouseRight && LastKey == NoKey && UiInterrupt != InterruptLeaves && !path.empty();
    if (!goesOn && !endsHere) return {};
    const auto point = input.Point();
    return {TVectorRecord{KindLine, point.x, point.y, settings.Depth}, endsHere};
}

void InputPointByPoint(TLineInputSettings& settings, TVectorArray& lines)
{
    TVectorArray path;
    for (bool last = false; !last;) {
        const auto answer = InputLinePoint(settings, path);
        last = answer.last;
        if (!answer.point || (!path.empty() && SamePoint(*answer.point, path.back()))) continue;
        if (path.empty()) path.push_back({KindContour, answer.point->x, answer.point->y, 0});
        path.push_back(*answer.point);
        lines = settings.InputType == InputAsSpline ? SplineFromControlPoints(path) : path;
        RefreshView();
    }
}

void InputFreehandLines(TVectorArray& lines)
{
    for (;;) {
        WaitMouseRelease();
        const auto stroke = DrawFreehandCurve(FreehandDrawn | FreehandSmoothed);
        if (stroke.size() < 2) return;
        DrawVectors(stroke, ColorOfStroke);
        const auto ramped = RampDepthAlongPath(stroke);
        if (!ramped) return;
        Append(lines, *ramped);
        RefreshView();
    }
}

}  // namespace

TVectorArray SplineFromControlPoints(const TVectorArray& paths)
{
    TVectorArray spline;
    for (const auto& path : SplitIntoPolylines(paths)) {
        spline.push_back(path.front());
        AppendSpline(spline, {path.begin() + 1, path.end()});
    }
    return spline;
}

bool HasControlPoints(const TVectorArray& lines) { return HasKind(lines, KindLine) && HasKind(lines, KindPoint); }

TVectorArray KeepControlPoints(const TVectorArray& spline)
{
    TVectorArray paths;
    for (const auto& r : spline)
        if (r.kind != KindLine) paths.push_back({r.kind == KindPoint ? KindLine : KindContour, r.x, r.y, r.z});
    return paths;
}

TVectorArray DropControlPoints(TVectorArray spline)
{
    std::erase_if(spline, [](const TVectorRecord& r) { return r.kind == KindPoint; });
    return spline;
}

void InputEngravedLines(TLineInputSettings& settings, TVectorArray& lines)
{
    lines.clear();
    WheelDelta = 0;
    if (settings.InputType == InputFreehand) InputFreehandLines(lines);
    else InputPointByPoint(settings, lines);
    if (UiInterrupt == InterruptLeaves) lines.clear();
    RestoreButtonBar();
}
