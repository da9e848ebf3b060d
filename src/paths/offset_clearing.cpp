#include "paths/offset_clearing.h"

#include <algorithm>
#include <cmath>

#include "paths/contour_areas.h"
#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"

namespace {

constexpr int PassesInRound = 20;             // one preparation serves them
constexpr float SmallestPitch = 0.001f, SmallestOutline = 0.01f;
constexpr double WorthClearing = 0.49;        // of the distance: narrower places were reached by the pass before
constexpr double AtBorder = 0.01;
constexpr float SharpCorners = float(Pi / 5); // limit lines run into corners that turn more

// Passes follow each other's corners, so these are rounded a little, whatever the settings say.
float ClearingAngle(const TCorrectionParams& params) { return Radians(std::clamp(float(params.RoundingAngle), 10.0f, 30.0f)); }

void Append(TVectorArray& records, const TVectorArray& more, int pen)
{
    if (pen >= 0) DrawVectors(more, pen);
    Append(records, more);
}

TVectorRecord PassMarker(float distance) { return {KindLayer, 0, 0, 2 * distance}; }

// The parts of limit lines that no other pass comes near to.
TVectorArray Remainder(const TOffsetCells& cells, double distance, int side)
{
    TVectorArray records;
    for (auto line : LimitLines(cells, distance, SharpCorners)) {
        if (line.empty()) continue;
        line.push_back(line.front());
        const auto add = [&](TPlanePoint at, bool starts) {
            records.push_back({uint8_t(starts ? KindContour : KindPoint), float(at.x), float(side == OffsetRight ? -at.y : at.y)});
        };
        bool wanted = line[0].level >= WorthClearing;
        if (wanted) add(line[0].at, true);
        for (size_t i = 1; i < line.size(); i++) {
            const auto &a = line[i - 1], &b = line[i];
            const bool goesOn = b.level >= WorthClearing;
            if (wanted != goesOn) {
                const double t = (WorthClearing - a.level) / (b.level - a.level);
                add({std::lerp(a.at.x, b.at.x, t), std::lerp(a.at.y, b.at.y, t)}, goesOn);
            }
            if (goesOn && (b.at.x != a.at.x || b.at.y != a.at.y)) add(b.at, false);
            wanted = goesOn;
        }
    }
    return records;
}

double FarthestOut(std::span<const TPolygon> contours)
{
    double farthest = -1e30;
    for (const auto& contour : contours)
        for (const auto& point : contour) farthest = std::max(farthest, point.x);
    return farthest;
}

struct TRounds {
    TClearing clearing;
    int side = OffsetLeft;
    float roundingAngle = 0;
    int beside = 0;                           // so many passes beside the contours, 0: all that lies inside them
};

// From the contours inwards, pass after pass, until nothing is left.
bool AppendPasses(TVectorArray& output, std::vector<TPolygon> contours, const TRounds& rounds)
{
    const auto& clearing = rounds.clearing;
    if (clearing.pitch < SmallestPitch) return Fail(ErrorToolRadius);
    const double border = FarthestOut(contours) + AtBorder;
    int left = rounds.beside;
    while (!contours.empty() && (rounds.beside == 0 || left > 0)) {
        const int count = clearing.withRemainder ? 1 : rounds.beside == 0 ? PassesInRound : std::min(PassesInRound, left);
        TOffsetCells cells;
        if (!FindCells(contours, float(count) * clearing.pitch, rounds.roundingAngle, cells)) return false;
        for (int pass = 1; pass <= count && !contours.empty(); pass++, left--) {
            const double distance = double(pass) * clearing.pitch;
            auto curves = OffsetCurves(cells, distance);
            const bool leadsOut = rounds.beside == 0 && FarthestOut(curves.closed) > border;       // a contour runs the wrong way
            if (curves.open > 0 || leadsOut) return Fail(ErrorNoPath);
            const auto lines = clearing.withRemainder ? Remainder(cells, distance, rounds.side) : RecordsOfCurves(curves.closed, rounds.side);
            Append(output, lines, clearing.pen);
            contours = std::move(curves.closed);
        }
    }
    return true;
}

// The boundary closes the area that the contours leave open on their outside.
bool AddBoundary(std::vector<TPolygon>& contours, const TClearingArea& area, int side)
{
    if (area.boundaryFile.empty()) {
        const auto &low = area.rectangle.min, &high = area.rectangle.max;
        const double y1 = side == OffsetRight ? -high.y : low.y, y2 = side == OffsetRight ? -low.y : high.y;
        contours.push_back({{low.x, y1}, {high.x, y1}, {high.x, y2}, {low.x, y2}});
        return true;
    }
    const auto oriented = WeldedContours(ReadVectorFile(area.boundaryFile));
    return ErrorCode <= 0 && TakeContours(side == OffsetRight ? ReversedContours(oriented) : oriented, {.side = side, .closes = true}, contours);
}

bool ClearBetween(TVectorArray& output, std::vector<TPolygon> contours, const TClearingArea& area, const TRounds& rounds)
{
    if (SignedArea(contours) <= 0) {
        if (!AddBoundary(contours, area, rounds.side)) return false;
        contours = FilledArea(contours, FillAboveZero).contours;         // they may reach beyond it
    }
    return AppendPasses(output, std::move(contours), rounds);
}

// Open contours are closed.
TOffsetSettings SettingsOf(const TCorrectionParams& params, float distance)
{
    return {.side = params.Side, .limit = OffsetToleranceOfDistance(distance), .roundingAngle = Radians(params.RoundingAngle), .closes = true,
            .preparation = params.Preparation};
}

// What failed before, as when the user stopped the welding, keeps its code.
bool TakeContoursToClear(const TVectorArray& records, const TOffsetSettings& settings, std::vector<TPolygon>& contours)
{
    return ErrorCode <= 0 && TakeContours(records, settings, contours) && (!contours.empty() || Fail(ErrorNoData));
}

}  // namespace

TVectorArray ClearWithRetry(const TPreparedOffsets& offsets, float distance, int pen)
{
    for (const float more : {0.0f, 0.0002f, 0.0005f}) {
        const auto offset = OffsetAndJoinContours(offsets, std::min(distance + more, offsets.settings.limit), pen);
        if (!offset.empty() || ErrorCode != ErrorPathOpen) return offset;
        ErrorCode = 0;
    }
    return Fail(ErrorNoPath), TVectorArray{};
}

TVectorArray OffsetBy(const TVectorArray& contours, float distance, float roundingAngle) { return PathBeside(contours, distance, roundingAngle).path; }

TVectorArray OrNothing(TVectorArray offset)
{
    if (ErrorCode == ErrorNoData) ErrorCode = 0;
    return offset;
}

TPathBeside PathBeside(const TVectorArray& contours, float distance, float roundingAngle)
{
    constexpr float smallest = 0.0005f;
    const float far = std::abs(distance);
    if (far < smallest) return {contours, {}};
    const TOffsetSettings settings{
        .side = distance > 0 ? OffsetLeft : OffsetRight, .limit = OffsetTolerance(VectorArrayExtents(contours), far),
        .roundingAngle = Radians(roundingAngle), .closes = true,
    };
    auto offsets = PrepareOffsets(contours, settings);
    if (!offsets) return {};
    return {ClearWithRetry(*offsets, far), std::move(*offsets)};
}

TVectorArray OffsetWithParams(const TVectorArray& contours, float distance, const TCorrectionParams& params, int pen)
{
    if (ErrorCode > 0) return {};
    const auto offsets = PrepareOffsets(contours, SettingsOf(params, distance));
    return offsets ? ClearWithRetry(*offsets, distance, pen) : TVectorArray{};
}

std::optional<TVectorArray> ClearOutside(const TPreparedOffsets& offsets, const TClearingArea& area, float distance, const TClearing& clearing,
                                         const TCorrectionParams& params)
{
    if (distance < SmallestOutline) return TVectorArray{};
    if (distance > offsets.settings.limit) return Fail(ErrorNoPath), std::nullopt;
    auto first = OffsetCurves(offsets.cells, distance);
    if (first.open > 0) return Fail(ErrorNoPath), std::nullopt;
    if (first.closed.empty()) return TVectorArray{};

    TVectorArray paths{PassMarker(distance)};
    TRounds rounds{clearing, offsets.settings.side, ClearingAngle(params)};
    if (clearing.withRemainder) rounds.clearing.pitch *= 2;
    if (!ClearBetween(paths, std::move(first.closed), area, rounds)) return std::nullopt;
    return paths;
}

std::optional<TVectorArray> ConcentricOffsets(const TVectorArray& contours, const TClearingArea& area, const TClearing& clearing,
                                              const TCorrectionParams& params)
{
    std::vector<TPolygon> taken;
    TVectorArray passes;
    if (!TakeContoursToClear(contours, SettingsOf(params, clearing.pitch), taken)) return std::nullopt;
    if (!ClearBetween(passes, std::move(taken), area, {clearing, params.Side, ClearingAngle(params)})) return std::nullopt;
    return passes;
}

std::optional<TVectorArray> OffsetRingsInside(const TVectorArray& contours, float step, bool withMiddles, const TCorrectionParams& params)
{
    return ConcentricOffsets(WithInsideBeside(contours, params.Side), {}, {.pitch = step, .withRemainder = withMiddles}, params);
}

TVectorArray WithInsideBeside(const TVectorArray& contours, int side)
{
    const auto oriented = OrientedContours(contours);
    return side == OffsetLeft ? oriented : ReversedContours(oriented);
}

TVectorArray MillPathClearing(const TVectorArray& contours, float pitch, float width, const TCorrectionParams& params, int pen)
{
    if (pitch < SmallestPitch) return Fail(ErrorToolRadius), TVectorArray{};
    auto paths = params.Side == OffsetLeft ? ReversedContours(contours) : contours;
    std::vector<TPolygon> taken;
    if (!TakeContoursToClear(paths, SettingsOf(params, pitch), taken)) return {};
    const int passes = std::clamp(int(std::lrint(width / pitch)), 1, 100);
    const TRounds rounds{{.pitch = pitch, .pen = pen}, params.Side, ClearingAngle(params), passes};
    if (!AppendPasses(paths, std::move(taken), rounds)) return {};
    return paths;
}

TOutlineClearing OutlineClearing(const TVectorArray& contours, float distance, const TClearing& clearing, const TCorrectionParams& params)
{
    if (distance < SmallestOutline) return {};
    auto settings = SettingsOf(params, distance);
    settings.roundingAngle = Radians(params.OutlineAngle);
    settings.cornerLimit = SharpCorners;
    const auto offsets = ErrorCode <= 0 ? PrepareOffsets(contours, settings) : std::nullopt;
    auto outline = offsets ? ClearWithRetry(*offsets, distance, clearing.pen) : TVectorArray{};
    if (outline.empty()) return {};
    TVectorArray paths{PassMarker(distance)};
    Append(paths, outline);
    if (clearing.pitch > SmallestOutline) {
        std::vector<TPolygon> taken;
        if (!TakeContours(outline, settings, taken)) return {};
        if (SignedArea(taken) <= 0) return Fail(ErrorNoPath), TOutlineClearing{};          // outside there is no end to it
        if (!AppendPasses(paths, std::move(taken), {clearing, params.Side, ClearingAngle(params)})) return {};
    }
    return {std::move(outline), std::move(paths)};
}
