// The gradient object: from a corner, an edge or a stretch of its contour the height runs straight to that of the far side.
// This reference lies within the contour, between two marker records.
#include <algorithm>
#include <cmath>

#include "paths/offset_cells.h"
#include "paths/path_optimisation.h"
#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/kinds/last_values.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr float BeforeReference = -1, BehindReference = -2;        // the z of the markers
constexpr int TextNoReference = 5000, ColorOfOutline = ColorRed, ColorOfReference = 13, CurrentRow = 33;

enum TReferenceKind { NoReference, ReferencePoint, ReferenceVector, ReferenceStretch };

bool IsMarker(const TVectorRecord& r, float which) { return r.kind == KindLine && r.z == which; }

std::span<const TVectorRecord> ReferenceOf(const TVectorArray& contours)
{
    const auto before = std::ranges::find_if(contours, [](const auto& r) { return IsMarker(r, BeforeReference); });
    const auto behind = std::find_if(before, contours.end(), [](const auto& r) { return IsMarker(r, BehindReference); });
    return behind == contours.end() ? std::span<const TVectorRecord>() : std::span(before + 1, behind);
}

TVectorArray WithoutMarkers(TVectorArray contours)
{
    std::erase_if(contours, [](const auto& r) { return IsMarker(r, BeforeReference) || IsMarker(r, BehindReference); });
    DropHeights(contours);
    return contours;
}

TVectorArray LineThrough(std::span<const TVectorRecord> points)
{
    TVectorArray line{{KindContour, points.front().x, points.front().y}};
    for (const auto& p : points) line.push_back({KindPoint, p.x, p.y});
    return line;
}

// --- picking ---
struct TPlace { size_t contour = 0, corner = 0; };         // an edge has the corner where it begins

std::optional<TPlace> AskPlace(const std::vector<TVectorArray>& rings, bool ofEdge)
{
    WaitMouseRelease();
    const auto clicked = AskPoint(GetProgramText(PromptPoint));
    if (clicked.kind != KindPoint) return {};
    const TVectorRecord at{KindPoint, clicked.x, clicked.y};
    std::optional<TPlace> nearest;
    double least = HUGE_VAL;
    for (size_t contour = 0; contour < rings.size(); contour++)
        for (size_t corner = 0; corner + 1 < rings[contour].size(); corner++) {
            const auto &from = rings[contour][corner], &to = rings[contour][corner + (ofEdge ? 1 : 0)];
            const double distance = DistanceToLine({at.x, at.y}, {from.x, from.y}, {to.x, to.y});
            if (distance >= least) continue;
            least = distance;
            nearest = TPlace{contour, corner};
        }
    return nearest;
}

// No marker can stand before the start, nor can the reference run across it: the ring then starts one corner before the reference.
void MarkReference(TVectorArray& ring, size_t first, size_t count)
{
    const size_t corners = ring.size() - 1;
    count = std::min(count, corners);
    if (first == 0 || first + count > corners) {
        ring.pop_back();
        ring.front().kind = KindPoint;
        std::ranges::rotate(ring, ring.begin() + (first + corners - 1) % corners);
        ring.push_back(ring.front());
        ring.front().kind = KindContour;
        first = 1;
    }
    const auto from = ring[first], to = ring[first + count - 1];
    ring.insert(ring.begin() + (first + count), {KindLine, to.x, to.y, BehindReference});
    ring.insert(ring.begin() + first, {KindLine, from.x, from.y, BeforeReference});
}

void DrawDirections(std::span<const TVectorRecord> points, int color)
{
    SetDrawMode(CopyMode, color);
    for (size_t i = 1; i < points.size(); i++)
        if (points[i].kind != KindContour) DrawArrowHead(points[i - 1], points[i]);
}

// When the user gives up, the contours keep the reference that they had.
void PickReference(TVectorArray& contours, TReferenceKind kind)
{
    const auto plain = WithoutMarkers(contours);
    auto rings = SplitIntoPolylines(plain);
    DrawDirections(plain, ColorOfOutline);
    const auto first = AskPlace(rings, kind != ReferencePoint);
    if (!first) return;
    auto& ring = rings[first->contour];
    size_t count = kind == ReferencePoint ? 1 : 2;
    if (kind == ReferenceStretch) {
        DrawDirections(std::span(ring).subspan(first->corner, 2), ColorOfReference);
        const auto last = AskPlace({ring}, true);
        if (!last) return;
        count += (last->corner + ring.size() - 1 - first->corner) % (ring.size() - 1);
    }
    MarkReference(ring, first->corner, count);
    contours.clear();
    for (const auto& points : rings) Append(contours, points);
}

struct TGradientObject : TReliefObject {
    TGradientObject() : TReliefObject(ObjectGradient) {}

    float referenceHeight = 0, contourHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.Number(referenceHeight);
        line.Number(contourHeight);
        line.Byte(combineMode, ByteOr4);
    }

    int ReferenceKind() const { return int(std::min<size_t>(ReferenceOf(contours).size(), ReferenceStretch)); }

    bool Begin() override
    {
        const auto last = GetParam(GradientBlock);
        referenceHeight = last.ReferenceHeight;
        contourHeight = last.ContourHeight;
        combineMode = last.CombineMode & ~CombineInactive;
        // A straight edge of many short lines is picked as one.
        contours = PlainContours(OptimisedPaths(contours, {.tolerance = 0.002f, .boxSize = SamePointDistance}));
        return !contours.empty();
    }

    bool Store() override
    {
        PutParam(GradientBlock, TGradientValues{referenceHeight, contourHeight, uint8_t(ReferenceKind()), uint8_t(combineMode)});
        return TReliefObject::Store();
    }

    TObjectRow ReferenceRow(int caption, std::string_view icon, TReferenceKind picked)
    {
        auto row = ObjectRow::Action(caption, icon, [this, picked] {
            PickReference(contours, picked);
            RestoreButtonBar();
        });
        if (ReferenceKind() == picked) row.entry.State = CurrentRow;
        return row;
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::AnyHeight(1985, "VerlBezugsH", referenceHeight),
            ObjectRow::AnyHeight(1986, "VerlKonturH", contourHeight),
            ReferenceRow(1987, "VerlBezPunkt", ReferencePoint),
            ReferenceRow(1988, "VerlBezVekt", ReferenceVector),
            ReferenceRow(1989, "VerlBezStrecke", ReferenceStretch),
            ObjectRow::CombineMode(combineMode),
        };
    }

    TVectorArray OutlineWithHeights(std::span<const TVectorRecord> reference) const
    {
        TVectorArray outline;
        for (const auto& r : contours) {
            if (IsMarker(r, BeforeReference) || IsMarker(r, BehindReference)) continue;
            if (r.kind == KindContour) outline.push_back(r);
            outline.push_back({KindLine, r.x, r.y, &r >= &reference.front() && &r <= &reference.back() ? referenceHeight : contourHeight});
        }
        return outline;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto reference = ReferenceOf(contours);
        if (reference.empty()) return Refuse(GetProgramText(TextNoReference));
        const TContourDistance origin(LineThrough(reference)), outline(OutlineWithHeights(reference));
        return FillInside(grid, WithoutMarkers(contours), [&](double x, double y) -> std::optional<double> {
            const auto from = *origin.nearestPoint(x, y);
            const double distance = std::hypot(x - from.x, y - from.y);
            double height = referenceHeight;
            if (distance > SamePointDistance) {
                const auto to = outline.nearestMeeting(x, y, (x - from.x) / distance, (y - from.y) / distance, SamePointDistance - distance);
                height = to && to->z >= 0 ? std::lerp(height, to->z, std::min(distance / (distance + to->along), 1.0)) : 0;
            }
            return height >= LeastHeight ? std::optional(height) : std::nullopt;
        });
    }

    bool HasPreview() const override { return false; }

    void DrawMarks() const override
    {
        const auto reference = ReferenceOf(contours);
        if (reference.empty()) return;
        DrawVectors(LineThrough(reference), ColorOfReference);
        DrawPathPointMarker(reference.front());
        DrawPathPointMarker(reference.back());
    }

    TObjectSummary Summary() override { return {ListNumbers({referenceHeight, contourHeight})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewGradientObject() { return std::make_unique<TGradientObject>(); }
