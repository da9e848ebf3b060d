#include "edit/object_snap.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "edit/contour_points.h"
#include "edit/guide_lines.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "services/current_command.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int TextSegment = 39, TextElement = 1168, ColorPicked = ColorRed;
constexpr int MarkerDoubleSquare = 1, MarkerStar = 8;
constexpr float PointReach = 30, DirectionReach = 20;     // pixels

using TFound = std::optional<TVectorRecord>;

struct TSearch {
    std::string file;
    TVectorRecord reference, last;
};

TVectorRecord PointOf(const TVectorRecord2D& point) { return {KindPoint, point.x, point.y, 0}; }

TFound AskPlace(std::string_view prompt)
{
    const auto point = AskPoint(prompt);
    if (point.kind == KindEmpty) return {};
    return PointOf(point);
}

TFound AskPointOfDrawing(std::string_view prompt, const TSearch& search)
{
    auto point = AskPoint(prompt);
    if (point.kind == KindEmpty) return {};
    const bool typed = point.x != CursorWorldPos.x || point.y != CursorWorldPos.y;
    if (!SnapToNearestPointInFile(search.file, point, PointReach / ScaleX) && !typed) return {};
    return PointOf(point);
}

std::optional<TSegment> PickSegmentInFile(std::string_view prompt, const TSearch& search)
{
    const auto at = AskPlace(prompt);
    if (!at) return {};
    const auto found = NearestSegmentInFile(search.file, {KindPoint, at->x, at->y});
    if (found.index <= 0) return {};
    return TSegment{ReadVectorFile(search.file)[found.index - 1], found.record};
}

TVectorArray PickElement(const TSearch& search)
{
    const auto at = AskPlace(GetProgramText(TextElement));
    return at ? PickElementAt(ReadVectorFile(search.file), {KindPoint, at->x, at->y}, TakeBySegment).taken : TVectorArray{};
}

TFound LastPoint(const TSearch& search)
{
    if (search.last.kind != KindEmpty) return search.last;
    const auto layer = ReadVectorFile(CurrentLayerFile());
    if (layer.empty()) return {};
    return layer.back();
}

// --- the modes -----------------------------------------------------------------------------------

TFound SnapEndPoint(const TSearch& search) { return AskPointOfDrawing(GetProgramText(1381), search); }

TFound SnapSegmentMiddle(const TSearch& search)
{
    const auto segment = PickSegmentInFile(GetProgramText(TextSegment), search);
    if (!segment) return {};
    return MidpointRecord(segment->from, segment->to);
}

TFound SnapObjectCentre(const TSearch& search)
{
    const auto element = PickElement(search);
    if (element.empty()) return {};
    const auto box = VectorArrayExtents(element);
    return MidpointRecord(PointOf(box.min), PointOf(box.max));
}

template <class F>
TFound SnapIntersection(const TSearch& search, F cross)
{
    const auto a = PickSegmentInFile(GetProgramText(TextSegment) + " #1", search);
    if (!a) return {};
    const TVectorArray line{{KindContour, a->from.x, a->from.y, 0}, {KindPoint, a->to.x, a->to.y, 0}};
    DrawVectors(line, ColorPicked);
    const auto b = PickSegmentInFile(GetProgramText(TextSegment) + " #2", search);
    DrawVectors(line, CurrentLayerColor());
    if (!b) return {};
    return cross(a->from, a->to, b->from, b->to);
}

TFound SnapPerpendicular(const TSearch& search)
{
    const auto segment = PickSegmentInFile(GetProgramText(TextSegment), search);
    const auto from = LastPoint(search);
    if (!segment || !from) return {};
    const auto& [a, b] = *segment;
    const auto normal = SegmentNormal(a, b, 1);
    return LineCrossing(a, b, *from, {KindPoint, from->x + normal.x, from->y + normal.y, 0});
}

// The candidate nearest to a point; of equally near ones the first.
struct TNearest {
    TVectorRecord to;
    float distance;
    TFound point = {};
    void Offer(const TFound& candidate)
    {
        if (!candidate || !(PointDistance(*candidate, to) < distance)) return;
        distance = PointDistance(*candidate, to);
        point = candidate;
    }
};

TFound SnapNearestOnVectors(const TSearch& search)
{
    const auto at = AskPlace(GetProgramText(2000) + " :");
    if (!at) return {};
    TNearest nearest{*at, 10000};
    TVectorRecord previous;
    for (const auto& r : ReadVectorFile(search.file)) {
        if (IsLineTo(r) && previous.kind != KindEmpty) nearest.Offer(NearestPointOnSegment(previous, r, *at));
        if (IsLineTo(r) || r.kind == KindContour) nearest.Offer(r);
        previous = r;
    }
    return nearest.point;
}

// On the line from the last point through the reference.
TFound SnapLineElementIntersection(const TSearch& search)
{
    const auto element = PickElement(search);
    const auto from = LastPoint(search);
    if (element.empty() || !from) return {};
    TNearest nearest{search.reference, 9999};
    for (size_t i = 1; i < element.size(); i++) {
        const auto crossing = IsLineTo(element[i]) ? LineCrossing(element[i - 1], element[i], *from, search.reference) : TFound{};
        if (crossing && SegmentDistance(element[i - 1], element[i], *crossing) < SamePointDistance) nearest.Offer(crossing);
    }
    return nearest.point;
}

// Leftmost, topmost, bottommost and rightmost. The start of an open contour counts when it lies farther out than the rest.
std::array<TVectorRecord, 4> FindExtremePoints(const TVectorArray& element)
{
    std::array<TVectorRecord, 4> extremes;
    const auto offer = [&](const TVectorRecord& r) {
        const auto take = [&](size_t i, bool farther) { if (extremes[i].kind == KindEmpty || farther) extremes[i] = {KindPoint, r.x, r.y, 0}; };
        take(0, r.x < extremes[0].x);
        take(1, r.y > extremes[1].y);
        take(2, r.y < extremes[2].y);
        take(3, r.x > extremes[3].x);
    };
    for (const auto& r : element)
        if (IsLineTo(r) || r.kind == KindCurvePoint) offer(r);
    for (const auto& r : element)
        if (r.kind == KindContour) offer(r);
    return extremes;
}

TFound SnapExtremePoint(const TSearch& search)
{
    const auto element = PickElement(search);
    if (element.empty()) return {};
    const auto extremes = FindExtremePoints(element);
    TRubberBand marks;
    TVectorArray places;
    for (const auto& point : extremes) AddMarker(places, MarkerDoubleSquare, point);
    marks.Show(places);
    const auto at = AskPlace(GetProgramText(1381));
    if (!at) return {};
    TNearest nearest{*at, 1e9f};
    for (const auto& point : extremes) nearest.Offer(point);
    return nearest.point;
}

TFound SnapMidpointOfTwo(const TSearch& search)
{
    const auto first = AskPointOfDrawing(GetProgramText(PromptFirstPoint), search);
    if (!first) return {};
    TRubberBand mark;
    mark.Show({{KindContour, first->x, first->y, 0}});
    const auto second = AskPointOfDrawing(GetProgramText(PromptSecondPoint), search);
    if (!second) return {};
    return MidpointRecord(*first, *second);
}

// --- level with, above or below, or diagonal to a point of the last contour --------------------------

enum TDirection { DirectionNone, DirectionVertical, DirectionHorizontal, DirectionDiagonal };
struct TDirectionMatch {
    TDirection direction = DirectionNone;
    TVectorRecord base, point;
};

TVectorArray DirectionBases(const TVectorArray& layer)
{
    auto end = layer.end();
    while (end - layer.begin() > 1 && (end - 1)->kind == KindContour) end--;
    if (end == layer.begin()) return {};
    TVectorArray bases{*(end - 1)};
    if (end - layer.begin() < 2) return bases;
    auto start = end - 1;
    while (start != layer.begin() && start->kind != KindContour) start--;
    const TVectorArray contour(start, end);
    const auto box = VectorArrayExtents(contour);
    bases.push_back(MidpointRecord(*(end - 1), *(end - 2)));
    bases.push_back(*(end - 2));
    bases.push_back(MidpointRecord(PointOf(box.min), PointOf(box.max)));
    std::ranges::copy(FindExtremePoints(contour), std::back_inserter(bases));
    return bases;
}

TDirectionMatch MatchDirection(const TVectorArray& bases, const TVectorRecord& cursor)
{
    TDirectionMatch match{DirectionNone, cursor, cursor};
    float best = DirectionReach / ScaleX;
    for (const auto& base : bases) {
        const float dx = cursor.x - base.x, dy = cursor.y - base.y, diagonal = std::abs(std::abs(dx) - std::abs(dy));
        if (std::abs(dx) < best) {
            match = {DirectionVertical, base, {KindPoint, base.x, cursor.y, 0}};
            best = std::abs(dx);
        } else if (std::abs(dy) < best) {
            match = {DirectionHorizontal, base, {KindPoint, cursor.x, base.y, 0}};
            best = std::abs(dy);
        } else if (diagonal < best) {
            const float side = std::hypot(dx, dy) / std::sqrt(2.0f);
            match = {DirectionDiagonal, base, {KindPoint, base.x + std::copysign(side, dx), base.y + std::copysign(side, dy), 0}};
            best = diagonal;
        }
    }
    return match;
}

TVectorArray DirectionBand(const TVectorArray& bases, const TDirectionMatch& match)
{
    constexpr float far = 99999;
    TVectorArray band;
    for (const auto& base : bases) band.push_back({KindContour, base.x, base.y, 0});
    if (match.direction == DirectionNone) return band;
    const float dx = match.point.x - match.base.x, dy = match.point.y - match.base.y, length = std::hypot(dx, dy);
    const auto along = [&](float way) { return TVectorRecord{KindPoint, match.base.x + dx / length * way, match.base.y + dy / length * way, 0}; };
    if (length > 0) AddDotted(band, std::array{along(-far), along(far)});
    AddMarker(band, MarkerDoubleSquare, match.base);
    AddMarker(band, MarkerStar, match.point);
    return band;
}

TFound AtDistance(const TDirectionMatch& match, const TCoordinateInput& typed)
{
    const auto& base = match.base;
    const float a = typed.Points[0].x, b = typed.Points[0].y;
    if (typed.Count > 2 || match.direction == DirectionNone) return {};        // from where?
    if (typed.Count == 2) return TVectorRecord{KindPoint, base.x + a, base.y + b, 0};
    if (typed.Count == 1 && match.direction == DirectionVertical) return TVectorRecord{KindPoint, base.x, base.y + a, 0};
    if (typed.Count == 1 && match.direction == DirectionHorizontal) return TVectorRecord{KindPoint, base.x + a, base.y, 0};
    if (typed.Count == 1) SignalBeep();
    return match.point;
}

TFound SnapMainDirection(const TSearch& search)
{
    const auto bases = DirectionBases(ReadVectorFile(search.file));
    std::string text;
    StartStatusInput(GetProgramText(1382));
    WaitMouseRelease();
    TRubberBand band;
    TDirectionMatch match;
    while (MouseState() == MouseNone || Mistyped(text, 1, 2)) {
        EditStatusInputStep(text);
        if (!text.empty()) continue;
        match = MatchDirection(bases, PointOf(CursorWorldPos));
        if (!band.Show(DirectionBand(bases, match))) continue;
        ShowStatusNotice("dx=" + RealToText(0, 3, match.point.x - match.base.x) + " dy=" + RealToText(0, 3, match.point.y - match.base.y));
    }
    if (MouseState() != MouseLeft || (text.empty() && ClickedBesideWorkArea())) return {};
    return AtDistance(match, ParseCoordinateInput(text));
}

// --- the menu ------------------------------------------------------------------------------------

constexpr struct { int text; const char* icon; TFound (*find)(const TSearch&); } Modes[] = {
    {1384, "Eingabe", nullptr},               // back to typing
    {1381, "Endpunkt", SnapEndPoint},
    {1385, "VektMitte", SnapSegmentMiddle},
    {1386, "ObjektMitt", SnapObjectCentre},
    {1387, "SchnittPkt", [](const TSearch& s) { return SnapIntersection(s, LineCrossing); }},
    {1388, "SpktAufVek", [](const TSearch& s) { return SnapIntersection(s, IntersectSegments); }},
    {1389, "LotAufVekt", SnapPerpendicular},
    {2000, "VektNaechst", SnapNearestOnVectors},
    {2033, "VektSchnObjekt", SnapLineElementIntersection},
    {1390, "ExtremPkte", SnapExtremePoint},
    {1391, "HauptRichtung", SnapMainDirection},
    {2739, "_ZwPktMitte", SnapMidpointOfTwo},
};

std::string FileOfSource(int source)
{
    if (source == SnapSelection) return std::string(SelectionFile);
    return source >= 0 && source < LayerCount ? LayerFileName(source) : CurrentLayerFile();
}

}  // namespace

void SnapPoint(const TVectorRecord2D& reference, std::string& text, int source, const TVectorRecord& last)
{
    constexpr int commandSnap = 8502;
    const TSearch search{FileOfSource(source), PointOf(reference), last};
    const THelpAbout help(commandSnap);
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY, .Title = GetProgramText(1383), .Marked = 1};
    for (const auto& mode : Modes) menu.Entries.push_back({GetProgramText(mode.text), mode.icon});
    const int chosen = ShowPopupMenu(menu);
    const auto find = chosen > 0 ? Modes[chosen - 1].find : nullptr;
    const auto found = find ? find(search) : TFound{};
    MouseButtons = found ? MouseLeft : find ? MouseRight : MouseNone;
    if (!find) return;
    if (!found) return SignalBeep();
    CursorWorldPos = {KindPoint, found->x, found->y};
    text.clear();
}
