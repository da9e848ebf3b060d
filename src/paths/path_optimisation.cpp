#include "paths/path_optimisation.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "paths/contours.h"
#include "paths/duplicate_contours.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int Quiet = 256;
constexpr size_t LargeElement = 300;          // records; such an element is kept, however small it is
constexpr float NearlyClosed = 0.01f;

void SetOnGrid(TVectorRecord& record, float gridSize)
{
    const double step = std::round(gridSize * 1e7) / 1e7;      // 0.001 itself, not the float next to it
    record.x = float(std::nearbyint(record.x / step) * step);
    record.y = float(std::nearbyint(record.y / step) * step);
}

// --- thinning -------------------------------------------------------------------------------------

// Depths count for lines that have them.
double DistanceFromLine(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& point)
{
    const auto depth = [](const TVectorRecord& r) { return r.kind == KindLine ? double(r.z) : 0; };
    const double dx = double(b.x) - a.x, dy = double(b.y) - a.y, dz = depth(b) - depth(a);
    const double px = double(point.x) - a.x, py = double(point.y) - a.y, pz = depth(point) - depth(a);
    const double square = dx * dx + dy * dy + dz * dz;
    const double t = square > 0 ? std::clamp((px * dx + py * dy + pz * dz) / square, 0.0, 1.0) : 0;
    return std::hypot(px - t * dx, py - t * dy, pz - t * dz);
}

// Keeps the point farthest from the line between two that stay, until all others lie within the tolerance.
void MarkCorners(const TVectorArray& contour, size_t from, size_t to, double tolerance, std::vector<bool>& kept)
{
    std::vector<std::pair<size_t, size_t>> open{{from, to}};
    while (!open.empty()) {
        const auto [first, last] = open.back();
        open.pop_back();
        double farthest = tolerance;
        size_t corner = first;
        for (size_t i = first + 1; i < last; i++)
            if (const double distance = DistanceFromLine(contour[first], contour[last], contour[i]); distance > farthest) farthest = distance, corner = i;
        if (corner == first) continue;
        kept[corner] = true;
        open.push_back({first, corner});
        open.push_back({corner, last});
    }
}

// Where lines with depths meet others, and where the tool goes down, the points stay.
std::vector<bool> CornersOf(const TVectorArray& contour, double tolerance)
{
    std::vector<bool> kept(contour.size(), false);
    kept[0] = true;
    size_t from = 0;
    for (size_t i = 1; i < contour.size(); i++) {
        const int kind = contour[i].kind, before = i == 1 ? int(KindPoint) : contour[i - 1].kind;
        if (i + 1 < contour.size() && kind == before && kind == contour[i + 1].kind) continue;
        kept[i] = true;
        MarkCorners(contour, from, i, tolerance, kept);
        from = i;
    }
    return kept;
}

bool CountAsOne(const TVectorRecord& a, const TVectorRecord& b, float boxSize)
{
    if (a.kind == KindLine || b.kind == KindLine) {
        if (a.kind != b.kind || std::abs(a.z - b.z) > boxSize) return false;
    }
    return std::abs(a.x - b.x) <= boxSize && std::abs(a.y - b.y) <= boxSize;
}

TVectorArray Thinned(const TVectorArray& contour, const TPathThinning& how)
{
    const auto corners = CornersOf(contour, how.tolerance);
    TVectorArray thin;
    for (size_t i = 0; i < contour.size(); i++) {
        if (!corners[i]) continue;
        const bool startsFlat = i == 1 && StartsFlat(contour);
        if (!thin.empty() && !startsFlat && CountAsOne(thin.back(), contour[i], how.boxSize)) {
            if (i + 1 < contour.size()) continue;
            if (thin.size() > 1) thin.pop_back();            // the end stays where it is
        }
        thin.push_back(contour[i]);
    }
    return thin;
}

// A closed sliver goes, but not an open line for being straight.
bool IsTooSmall(const TVectorArray& contour, float minSize)
{
    const auto box = VectorArrayExtents(contour);
    const auto [narrow, wide] = std::minmax({box.max.x - box.min.x, box.max.y - box.min.y});
    const bool closed = PointDistance(contour.front(), contour.back()) <= NearlyClosed;
    return !ContourIsCounterClockwise(contour) && (closed ? narrow : wide) < minSize;
}

void CloseContour(TVectorArray& contour, bool always)
{
    if (!CanClose(contour)) return;
    const auto& start = contour.front();
    auto& last = contour.back();
    if (std::abs(last.x - start.x) <= NearlyClosed && std::abs(last.y - start.y) <= NearlyClosed) last.x = start.x, last.y = start.y;
    else if (always) contour.push_back(StartAsPoint(contour));
}

// --- on the screen --------------------------------------------------------------------------------

void ShowStatistics(size_t before, const TVectorArray& after)
{
    const auto elements = std::ranges::count(after, uint8_t(KindContour), &TVectorRecord::kind);
    const double share = before > 0 ? double(after.size()) / double(before) : 1;
    const auto value = [](int caption, const std::string& text) { return GetProgramText(caption) + ": " + text; };
    ShowStatusMessage(value(6172, std::to_string(before)) + "   " + value(6173, std::to_string(after.size())) + "   " +
                      value(6174, std::to_string(elements)) + "   " + value(6175, RealToText(0, 2, share)));
}

struct TCounted { ptrdiff_t contours = 0, drillPoints = 0; };
TCounted ContoursIn(std::string_view file)
{
    TCounted found;
    auto records = ReadVectorFile(file);
    PenUpPointsToStarts(records);
    for (const auto& contour : SplitContours(records)) {
        const bool drills = std::ranges::all_of(contour, [&](const auto& r) { return SamePoint(r, contour[0]); });
        (drills ? found.drillPoints : found.contours)++;
    }
    return found;
}

void TellWhatWent(const TCounted& before, const TCounted& after)
{
    std::string text;
    for (const auto& [caption, count] : {std::pair{6176, before.contours - after.contours}, {6177, before.drillPoints - after.drillPoints}})
        if (count > 0) text += (text.empty() ? "" : "\r\n") + GetProgramText(caption) + ' ' + std::to_string(count);
    if (!text.empty()) InfoBox(text);
}

bool EditOptimisation(TPathOptimiseParams& params)
{
    using T = TPathOptimiseParams;
    const auto result = EditSettings(params, 634, {
        {636, &T::MinSize, Row::Number(0.0005f, 1, 4)},
        {637, &T::MinRecords, Row::Number(1, 100, 0)},
        {638, &T::CloseElements, Row::YesNo()},
        {639, &T::Resolution, Row::Number(100, 500000, 0)},
    });
    if (result && result.Changed) PutParam(OptimiseBlock, params);
    return result;
}

}  // namespace

TVectorArray OptimisedPaths(const TVectorArray& records, const TPathThinning& how)
{
    auto source = records;
    PenUpPointsToStarts(source);
    TVectorArray output;
    for (auto& contour : SplitContours(source)) {
        const size_t count = contour.size();
        if (count < 2 || int(count) < how.minRecords) continue;
        for (auto& r : contour) {
            if (how.gridStep > 0) SetOnGrid(r, how.gridStep);
            if (r.kind == KindPoint) r.z = 0;
        }
        auto thin = Thinned(contour, how);
        if (how.minRecords > 2 && count <= LargeElement && IsTooSmall(thin, how.minSize)) continue;
        CloseContour(thin, how.closeElements && !RoundOf(contour));        // with a lead-in it goes round as it is
        Append(output, thin);
    }
    return output;
}

bool OptimisePaths(std::string_view file, const TPathThinning& how)
{
    const auto records = ReadVectors(file);
    if (!records) return false;
    const auto thin = OptimisedPaths(*records, how);
    if (!WriteVectorFile(file, thin)) return ErrorBox(MessageShortWrite), false;
    if (how.displayColor != Quiet) DrawVectors(thin, how.displayColor % Quiet);
    if (how.displayColor < Quiet) ShowStatistics(records->size(), thin);
    return true;
}

TPathThinning ThinningForStep(float step, int displayColor)
{
    return {.displayColor = displayColor, .tolerance = 0.0022225f, .boxSize = 0.05f * std::abs(step), .minSize = 0.01f, .gridStep = 0.0001f};
}

void OptimisePathsCommand()
{
    constexpr float finest = 50000;           // beyond it only the resolution counts: nothing is looked for that was drawn twice
    const auto file = ContoursToEdit();
    auto params = GetParam(OptimiseBlock);
    if (file.empty() || !EditOptimisation(params) || !BeginContourEdit(file)) return;

    const bool fine = params.Resolution > finest;
    const float step = 1.05f * 25.4f / params.Resolution;
    const TPathThinning how{
        .minRecords = int(std::nearbyint(params.MinRecords)), .closeElements = params.CloseElements != 0, .displayColor = ColorSelected,
        .tolerance = fine ? step / 2 : step, .boxSize = step, .minSize = params.MinSize, .gridStep = fine ? 0.000001f : 0.0001f,
    };
    const auto before = ContoursIn(file);
    if (OptimisePaths(file, how)) {
        TellWhatWent(before, ContoursIn(file));
        if (!fine) RemoveDuplicateContours(file);
    }
    UpdateCurrentLayerCount();
}

TVectorArray SnapPathsToGrid(const TVectorArray& records, int flags, float gridSize)
{
    TVectorArray kept;
    kept.reserve(records.size());
    TVectorRecord before;                                      // the last point; kind 0: none to compare with
    TVectorRecord start;
    int linesSince = 0;
    std::optional<TVectorRecord> leftOut;                     // a start or point that the next record may need
    const auto keepLeftOut = [&](bool depths) {                // a hole, and the way to a point with its own depth
        if (leftOut && (depths || leftOut->kind == KindPoint)) kept.push_back(*leftOut);
        leftOut.reset();
    };
    for (auto r : records) {
        if (r.kind == KindLayer && (flags & SnapDropsLayerMarkers)) continue;
        const bool point = r.kind == KindPoint || r.kind == KindContour, line = r.kind == KindLine || r.kind == KindPenUp;
        if (!point && !line) {
            keepLeftOut(false);
            kept.push_back(r);
            before = {};
            continue;
        }
        SetOnGrid(r, gridSize);
        const bool moved = before.kind == KindEmpty || r.x != before.x || r.y != before.y;
        const bool flat = before.kind == KindPoint || before.kind == KindContour;
        const bool closed = linesSince > 1 && before.x == start.x && before.y == start.y;
        const bool begins = r.kind == KindContour && (moved || (closed && (flags & SnapKeepsShapes)));
        linesSince = begins ? 0 : linesSince + 1;
        if (begins) start = r;
        if (moved || begins || (point ? !flat : before.kind == KindContour || r.z != before.z)) {
            if (r.kind != KindPoint) keepLeftOut(line);
            leftOut.reset();
            kept.push_back(r);
        } else if (point && r.kind != before.kind) leftOut = r;
        before = r;
    }
    keepLeftOut(false);
    return kept;
}

bool SmoothShortSegments(std::string_view file, float distance)
{
    const auto records = ReadVectors(file);
    if (!records) return false;
    constexpr float longBefore = 3;           // distances: then the line before gets shorter instead of longer
    TVectorArray smooth;
    TVectorRecord before;                     // the point that lies behind it for good; kind 0: none yet
    std::optional<TVectorRecord> held;        // the last point, until it is known how near the next one is
    const auto release = [&] {
        if (held) smooth.push_back(before = *held);
        held.reset();
    };
    for (const auto& r : *records) {
        const bool point = (r.kind == KindPoint && !StartsGroupShape(r)) || r.kind == KindLine;
        if (point && held && held->kind == r.kind && PointDistance3D(*held, r) < distance) {
            const float length = PointDistance3D(before, *held);
            if (length > longBefore * distance) {
                const float share = distance / length;
                held = {held->kind, std::lerp(+held->x, +before.x, share), std::lerp(+held->y, +before.y, share), std::lerp(+held->z, +before.z, share)};
                release();
            }
            held = r;
            continue;
        }
        release();
        if (point && before.kind != KindEmpty) held = r;
        else smooth.push_back(r);
        if (BeginsContour(r)) before = {KindContour, r.x, r.y, 0};
    }
    release();
    return WriteVectorFile(file, smooth);
}
