#include "edit/rubber_band.h"

#include <cmath>
#include <cstring>
#include <utility>

#include "edit/point_input.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

// --- the band ------------------------------------------------------------------------------------

static constexpr uint8_t KindDotted = 250, KindMarker = 251;      // only in bands; a marker has its number in z

void AddDotted(TVectorArray& band, std::span<const TVectorRecord> points)
{
    for (const auto& point : points) band.push_back({&point == points.data() ? uint8_t(KindContour) : KindDotted, point.x, point.y, 0});
}

void AddMarker(TVectorArray& band, int marker, const TVectorRecord& at) { band.push_back({KindMarker, at.x, at.y, float(marker)}); }

static void DottedLineTo(const TVectorRecord& point)
{
    SetLineStyle(4, DottedLine, 1);
    WorldLineTo(point.x, point.y);
    SetLineStyle(0, SolidLine, 1);
}

static bool SameRecords(const TVectorArray& a, const TVectorArray& b)
{
    return a.size() == b.size() && (a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof(TVectorRecord)) == 0);
}

void TRubberBand::Flip(size_t first) const
{
    SetDrawMode(XorMode, XorColorIndex);
    SetLineStyle(0, SolidLine, 1);
    if (first > 0) WorldMoveTo(shown[first - 1].x, shown[first - 1].y);
    for (size_t i = first; i < shown.size(); i++) {
        const auto& r = shown[i];
        const bool alone = i + 1 == shown.size() || shown[i + 1].kind == KindContour || shown[i + 1].kind == KindMarker;
        if (r.kind == KindMarker) DrawPointMarker(int(r.z), r.x, r.y);
        else if (r.kind == KindDotted) DottedLineTo(r);
        else if (r.kind != KindContour) WorldLineTo(r.x, r.y);
        else if (alone) DrawPointMarker(2, r.x, r.y);
        else WorldMoveTo(r.x, r.y);
    }
    SetCopyMode();
}

bool TRubberBand::Wiped() const { return UiInterrupt == InterruptRedrawn || scale != ScaleX || minX != ViewMinX || minY != ViewMinY; }

bool TRubberBand::Show(TVectorArray lines)
{
    const bool wiped = Wiped();
    if (!wiped && SameRecords(lines, shown)) return false;
    if (!wiped) Flip();
    if (UiInterrupt == InterruptRedrawn) UiInterrupt = 0;
    shown = std::move(lines);
    scale = ScaleX, minX = ViewMinX, minY = ViewMinY;
    Flip();
    return true;
}

void TRubberBand::Add(const TVectorRecord& point)
{
    if (shown.size() < 2 || Wiped()) {         // a start alone looks different
        auto lines = shown;
        lines.push_back(point);
        Show(std::move(lines));
        return;
    }
    shown.push_back(point);
    Flip(shown.size() - 1);
}

void TRubberBand::Hide()
{
    if (!Wiped()) Flip();
    shown.clear();
}

// --- points, a line, a curve ---------------------------------------------------------------------

namespace {

template <class F>
std::optional<TVectorRecord> InputPointWithBand(std::string_view prompt, F bandOf)
{
    TPointInput input(prompt);
    while (input.Waits()) input.Show(bandOf(input.Cursor()));
    ClearStatusLine();
    if (!input.Given()) return {};
    return input.Point();
}

// The curve, with the lines that its control points pull it by.
TVectorArray BezierBand(std::span<const TVectorRecord> controls)
{
    TVectorArray band{{KindContour, controls[0].x, controls[0].y, 0}};
    BezierToPoints(band, controls, CurveDivisions);
    AddDotted(band, controls);
    for (const auto& control : controls.subspan(1, 2)) AddMarker(band, 2, control);
    return band;
}

}  // namespace

std::optional<TVectorRecord> InputPointWithSnap(std::string_view prompt)
{
    return InputPointWithBand(prompt, [](const TVectorRecord&) { return TVectorArray{}; });
}

static std::optional<TTwoPoints> InputLineTwoPoints()
{
    const auto start = InputPointWithSnap(GetProgramText(PromptFirstPoint));
    if (!start) return {};
    const auto end = InputPointWithBand(GetProgramText(PromptSecondPoint), [&](const TVectorRecord& cursor) { return BandBetween(*start, cursor); });
    if (!end) return {};
    return TTwoPoints{{KindContour, start->x, start->y, 0}, *end};
}

std::optional<std::array<TVectorRecord, 4>> InputBezierCurve()
{
    const auto line = InputLineTwoPoints();
    if (!line) return {};
    const auto& [start, end] = *line;
    std::array curve{start, PointAlong(start, end, 1 / 3.0), PointAlong(start, end, 2 / 3.0), end};
    for (const int control : {1, 2}) {
        const auto unbent = curve[control];
        const auto point = InputPointWithBand(GetProgramText(control == 1 ? 6938 : 6939), [&](const TVectorRecord& cursor) {
            curve[control] = cursor;
            return BezierBand(curve);
        });
        curve[control] = point.value_or(unbent);
        if (!point) return MouseState() == MouseRight && LastKey == NoKey ? std::optional(curve) : std::nullopt;        // Esc drops it
    }
    return curve;
}

std::string MeasureLineText(const TVectorRecord& from, const TVectorRecord& to, int decimals)
{
    const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
    double angle = std::atan2(dy, dx) * 180 / Pi;
    if (dx < 0 && dy < 0) angle += 360;       // from -90 to 270 degrees
    if (dx == 0 && dy == 0) angle = 90;
    const auto number = [decimals](double value) { return RealToText(0, decimals, value); };
    return "dx=" + number(dx) + "  dy=" + number(dy) + "  R=" + number(std::hypot(dx, dy)) + "  " + GetProgramText(TextAngleIs) + number(angle);
}
