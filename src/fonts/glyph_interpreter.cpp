#include "fonts/glyph_interpreter.h"

#include <algorithm>
#include <cmath>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

// Runs a program in millimetres, not yet placed.
struct TPen {
    TVectorArray& out;
    TVectorRecord at{KindContour}, contourStart{KindEmpty};
    bool moved = true;                        // the contour's first record isn't written yet
    TVectorRecord bezier1{}, bezier2{};
    TVectorArray controls;                    // of the spline or smooth curve that is being collected
    bool smooth = false;
    TVectorRecord smoothBefore{};

    void Begin()
    {
        if (moved) out.push_back(at);
        moved = false;
    }
    void End()
    {
        at = out.back();
        at.kind = KindPoint;
        controls.clear();
    }
};

// As many lines as a curve needs to look round: flat pieces get few, large texts more than small ones.
// Twice the setting gives twice as many.
int StepsOfCurve(std::span<const TVectorRecord> controls)
{
    constexpr double deviation = 0.002;       // millimetres from the true curve, at the usual setting of 10
    constexpr int most = 200;
    double bend = 0;
    for (size_t i = 2; i < controls.size(); i++) {
        const auto &a = controls[i - 2], &b = controls[i - 1], &c = controls[i];
        bend = std::max(bend, std::hypot(a.x - 2.0 * b.x + c.x, a.y - 2.0 * b.y + c.y));
    }
    const double steps = std::sqrt(bend * (controls.size() == 3 ? 0.25 : 0.75) / deviation) * std::max(CurveDivisions, 1) / 10;
    return int(std::clamp(std::ceil(steps), 1.0, double(most)));
}

void MoveTo(TPen& pen, const TVectorRecord& to)
{
    pen.at = pen.contourStart = to;
    pen.moved = true;
    pen.controls.clear();
    pen.smooth = false;
}

void LineTo(TPen& pen, const TVectorRecord& to)
{
    pen.Begin();
    pen.out.push_back({KindPoint, to.x, to.y, 0});
    pen.End();
}

void Arc(TPen& pen, const TVectorRecord& arc, float closing)
{
    pen.Begin();
    ArcToPoints(pen.out, pen.at, arc.x, arc.x, arc.y, arc.z);
    const auto& start = pen.contourStart;
    auto& last = pen.out.back();
    if (start.kind != KindEmpty && PointDistance(last, start) < closing) last = {KindPoint, start.x, start.y, 0};
    pen.End();
}

void Bezier(TPen& pen, const TVectorRecord& to)
{
    pen.Begin();
    const TVectorRecord controls[] = {pen.at, pen.bezier1, pen.bezier2, to};
    BezierToPoints(pen.out, controls, StepsOfCurve(controls));
    pen.End();
}

void Spline(TPen& pen, const TVectorRecord& to)
{
    pen.Begin();
    TVectorArray polygon{pen.at};
    Append(polygon, pen.controls);
    polygon.push_back(to);
    SplineToPoints(pen.out, pen.at, pen.controls, to, StepsOfCurve(polygon));
    pen.End();
}

// Opens or closes a curve through points; the record gives its direction there.
void SmoothCurve(TPen& pen, const TVectorRecord& direction)
{
    if (!pen.smooth) {
        pen.Begin();
        pen.smooth = true;
        pen.controls.assign(1, pen.at);
        pen.smoothBefore = {KindPoint, 2 * pen.at.x - direction.x, 2 * pen.at.y - direction.y, 0};
        return;
    }
    pen.smooth = false;
    if (pen.controls.size() < 2) return;
    CurveThroughPoints(pen.out, pen.smoothBefore, pen.controls, direction, StepsOfCurve(pen.controls));
    pen.End();
}

void Run(TPen& pen, const TVectorRecord& record, float size)
{
    switch (record.kind) {
    case KindContour: return MoveTo(pen, record);
    case KindPoint: return LineTo(pen, record);
    case KindArc: return Arc(pen, record, 0.02f * size);
    case KindFirstControl: pen.bezier1 = record; return;
    case KindSecondControl: pen.bezier2 = record; return;
    case KindBezierEnd: return Bezier(pen, record);
    case KindCurveEnd: return SmoothCurve(pen, record);
    case KindCurvePoint: case KindSplineControl: pen.controls.push_back(record); return;
    case KindSplineEnd: return Spline(pen, record);
    case KindLayer: pen.out.push_back(record); return;
    }
}

TVectorRecord Scaled(TVectorRecord record, float size)
{
    if (record.kind == KindLayer) return record;
    record.x *= size;
    if (record.kind != KindArc) record.y *= size;
    return record;
}

void Place(TVectorRecord& record, const TGlyphContext& context, float middle, float cosine, float sine)
{
    if (record.kind == KindLayer) return;
    const float x = record.x * context.widthFactor + record.y * context.slant;
    const float y = record.y + (x - middle) * context.verticalShear;
    record.x = x * cosine - y * sine + context.x;
    record.y = x * sine + y * cosine + context.y;
}

}  // namespace

bool InterpretGlyph(const TGlyphContext& context, TVectorArray& records)
{
    const auto glyph = RecordsOfProgram(GlyphProgram(context.character));
    if (glyph.damaged > 0) {
        ReportDamagedFont();
        return false;
    }
    const size_t first = records.size();
    TPen pen{records};
    for (const auto& record : glyph.records) Run(pen, Scaled(record, context.size), context.size);

    const float middle = context.centred ? GlyphWidth(context.character) / 2 * context.size * context.widthFactor : 0;
    const float cosine = std::cos(context.rotation), sine = std::sin(context.rotation);
    for (size_t i = first; i < records.size(); i++) Place(records[i], context, middle, cosine, sine);
    return true;
}

TVectorArray LinesOfGlyph(const TVectorArray& glyph)
{
    TVectorArray lines;
    TPen pen{lines};
    for (const auto& record : glyph) Run(pen, record, 1);
    return lines;
}

struct TInk { float left, right; };

// The leftmost ink counts from a little below the base line on, the rightmost everywhere.
static TInk InkOf(const TVectorArray& lines)
{
    constexpr float lowest = -0.1f, none = 1e9f;
    TInk ink{none, -none};
    TVectorRecord from{};
    for (const TVectorRecord to : lines) {
        const bool crosses = to.kind == KindPoint && (from.y < lowest) != (to.y < lowest);
        if (crosses) ink.left = std::min(ink.left, from.x + (to.x - from.x) * (lowest - from.y) / (to.y - from.y));
        if (to.y >= lowest) ink.left = std::min(ink.left, float(to.x));
        ink.right = std::max(ink.right, float(to.x));
        from = to;
    }
    if (ink.left == none) ink.left = 0;
    return ink;
}

void SetGlyphOfRecords(int character, TVectorArray records)
{
    SetGlyphProgram(character, ProgramOfRecords(records));
    TVectorArray lines;
    InterpretGlyph({.character = character}, lines);
    if (lines.empty()) return;
    const TInk ink = InkOf(lines);
    for (auto& record : records)
        if (record.kind != KindArc && record.kind != KindLayer) record.x -= ink.left;
    SetGlyph(character, records, ink.right - ink.left);
}

void DrawGlyphRecords(std::span<const TVectorRecord> records)
{
    bool moved = false;
    for (const TVectorRecord record : records) {
        if (record.kind != KindPoint) {
            WorldMoveTo(record.x, record.y);
            moved = record.kind == KindContour;
            continue;
        }
        if (moved) DrawPointMarker(KindContour, WorldPenX, WorldPenY);
        moved = false;
        WorldLineTo(record.x, record.y);
    }
}
