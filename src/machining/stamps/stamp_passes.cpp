#include "machining/stamps/stamp_passes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "machining/hatch_clearing_command.h"
#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_dialog.h"
#include "paths/contour_paths.h"
#include "paths/crossing_marks.h"
#include "paths/narrow_places.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "store/view_marks.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/merging.h"
#include "vectorops/rounding.h"

namespace {

constexpr float SmallestTip = 0.001f, SmallestOffset = 0.001f;

bool CutsWithFlank(const TStampPassRow& row) { return (row.Strategy == PassWithFlank || row.Strategy == PassFlankOnly) && row.FlankAngle > 0; }
float LineSpacing(const TStampPassRow& row, const TCorrectionParams& correction) { return (2 - correction.Overlap1 / 50) * row.TipRadius; }
float RingPitch(const TStampPassRow& row, const TCorrectionParams& correction) { return (1 - correction.Overlap2 / 100) * row.TipRadius; }

TVectorArray Failed(int code)
{
    Fail(code);
    return {};
}

TVectorArray OffsetAt(const TPreparedOffsets& offsets, float distance, int pen)
{
    return OrNothing(ClearWithRetry(offsets, std::max(distance, SmallestOffset), pen));
}

// --- clearing -------------------------------------------------------------------------------------

TVectorArray StripBeside(const TVectorArray& around, TOffsetSettings settings, float width, float pitch, int pen)
{
    constexpr float smallestPitch = 0.01f;
    if (!(width > 0) || pitch < smallestPitch) return {};
    if (width < pitch) return Failed(ErrorStripTooNarrow);
    settings.limit = OffsetToleranceOfDistance(width);
    const auto offsets = PrepareOffsets(around, settings);
    if (!offsets) return {};
    auto strip = around;
    const int count = int(width / pitch);
    for (int i = 1; i <= count && ErrorCode <= 0; i++) Append(strip, OffsetAt(*offsets, width * float(i) / float(count), pen));
    return strip;
}

TVectorArray SpiralUpTo(TVectorArray around, const TStampArea& area, float pitch, int pen)
{
    const auto frame = FrameFileName();
    if (!area.inside) around = AreaWithout(WeldedContours(frame.empty() ? OutlineOf(area.box) : ReadVectorFile(frame)), around);
    return SpiralFillInRegion(around, pen, pitch);
}

// --- a whole job ----------------------------------------------------------------------------------

struct TStampJob {
    TStampParams params;
    std::vector<TStampPassRow> rows;
    TCorrectionParams correction;
    std::map<int, TVectorArray> layers = {};
    bool cornersFailed = false;

    int lastLayer() const { return int(rows.size()) - 1; }
    const TStampPassRow& widest() const { return *std::ranges::max_element(rows, {}, [](const auto& row) { return +row.CuttingRadius; }); }
    float distanceOf(const TStampPassRow& row) const { return std::max(row.CuttingRadius + params.ExtraOffset, SmallestOffset); }
    float limit() const { return OffsetTolerance(PlateExtents, distanceOf(widest())); }
    float leastRoom() const                   // that one of the tools needs beside a contour; a flank rises until its tip fits in
    {
        float least = distanceOf(widest());
        for (auto row : rows) {
            if (CutsWithFlank(row)) row.CuttingRadius = row.TipRadius;
            least = std::min(least, distanceOf(row));
        }
        return least;
    }
};

// A tool without a flank stays outside the foot of those that the others make along the contours, or it would cut them off.
std::vector<TStampPassRow> BesideFlanks(std::vector<TStampPassRow> rows)
{
    float foot = 0;
    for (const auto& row : rows)
        if (row.FlankAngle > 0 && row.Strategy != PassCorners) foot = std::max(foot, row.CuttingRadius - row.TipRadius);
    for (auto& row : rows)
        if (!(row.FlankAngle > 0)) row.CuttingRadius += foot;
    return rows;
}

// What the next tool leaves in the corners. Where the pieces don't close, it counts as a little smaller.
TVectorArray CornerPath(TStampJob& job, const TPreparedOffsets& offsets, const TStampPassRow& row, const TStampPassRow& next)
{
    constexpr int tries = 5;
    constexpr float smaller = 0.97f;
    float larger = job.distanceOf(next);
    TVectorArray pieces;
    for (int i = 0; i < tries && (i == 0 || ErrorCode == ErrorPathOpen); i++, larger *= smaller) {
        ErrorCode = 0;
        if (larger > job.distanceOf(row)) pieces = OrNothing(OffsetCornerPieces(offsets, larger, job.distanceOf(row), row.Color));
    }
    if (ErrorCode == ErrorPathOpen) {
        job.cornersFailed = true;
        ErrorCode = 0;
    }
    if (pieces.empty()) return {};
    const float spacing = LineSpacing(row, job.correction);
    const THatchParams hatch{.Spacing = spacing, .Clearance = spacing / 4, .LinkPaths = 1, .BlockWise = 1};
    const auto lines = HatchedLines(pieces, hatch, row.Color, HatchWithContours | HatchAlongLongerSide);
    if (!lines) Fail(ErrorAborted);           // stopped, or the user was told
    return lines.value_or(TVectorArray{});
}

bool StampOnePart(TStampJob& job, const TVectorArray& contours, bool inside)
{
    const auto offsets = PrepareStampOffsets(contours, inside, job.limit(), job.correction);
    if (!offsets) return false;
    for (size_t i = 0; i < job.rows.size() && ErrorCode <= 0; i++) {
        const auto& row = job.rows[i];
        const bool corners = row.Strategy == PassCorners && i + 1 < job.rows.size();
        Append(job.layers[int(i)], corners ? CornerPath(job, *offsets, row, job.rows[i + 1]) : StampPassPath(*offsets, row, job.params));
    }
    if (ErrorCode <= 0) TellNarrowPlaces(*offsets, job.leastRoom());
    const TStampArea area{inside, job.distanceOf(job.widest()), GrowBoxWithPlate(VectorArrayExtents(contours), job.limit())};
    if (ErrorCode <= 0) Append(job.layers[StampClearingLayer], ClearStampArea(*offsets, area, job.rows.back(), job.params, job.correction));
    return ErrorCode <= 0;
}

bool StampAllParts(TStampJob& job)
{
    constexpr int firstTileOrder = 2;
    job.layers.clear();
    ForgetMarks();
    const auto contours = StampContours(job.correction);
    const bool raised = job.params.Form == StampRaised;
    if (contours.empty()) return false;
    if (job.correction.Tiling < firstTileOrder) return StampOnePart(job, contours, !raised);
    const auto tiles = SplitContoursIntoTiles(contours, raised, job.correction.Tiling - firstTileOrder);
    return std::ranges::all_of(tiles.inside, [&](const auto& tile) { return StampOnePart(job, tile, true); }) &&
           (!raised || StampOnePart(job, tiles.outermost, false));
}

// Coarser contours and corners may get round a place at which the offsets failed.
bool StampInAttempts(TStampJob& job)
{
    constexpr struct { int notice; uint8_t preparation; float angle; } attempts[] = {{5286, 2, 15}, {5287, 1, 25}};
    constexpr int curable[] = {ErrorTooManyPoints, ErrorContoursCross, ErrorContourFault, ErrorPathOpen, ErrorNoPath};
    for (const auto& attempt : attempts) {
        if (StampAllParts(job)) return true;
        if (std::ranges::count(curable, ErrorCode) == 0) return false;
        ErrorCode = 0;
        ShowStatusNotice(GetProgramText(attempt.notice));
        job.correction.Preparation = attempt.preparation;
        job.correction.Overlap2 = 10;
        job.correction.RoundingAngle = job.correction.OutlineAngle = attempt.angle;
    }
    return StampAllParts(job);
}

void FinishClearing(TStampJob& job)
{
    constexpr int linesInCorner = 5;
    const char kind = job.params.Clearing;
    const bool joins = job.correction.JoinClearing && kind != ClearNothing;
    auto &clearing = job.layers[StampClearingLayer], &lastPass = job.layers[job.lastLayer()];
    const bool rings = kind == ClearRings || kind == ClearRingsAndRest, loose = !joins && (rings || kind == ClearZigzag);
    if (job.correction.SortClearing && loose) clearing = AutoSortLayer(clearing, lastPass, RingPitch(job.rows.back(), job.correction));
    if (job.correction.RoundClearing && (loose || rings))
        clearing = RoundedCorners(clearing, {.mode = linesInCorner, .distance = LineSpacing(job.rows.back(), job.correction) / 2.5f, .firstCornerToo = true});
    if (joins && job.correction.ClearingFirst) Append(clearing, std::exchange(lastPass, {}));
    else if (joins) Append(lastPass, std::exchange(clearing, {}));
}

}  // namespace

TVectorArray StampPassPath(const TPreparedOffsets& offsets, const TStampPassRow& row, const TStampParams& params)
{
    const bool withFlank = CutsWithFlank(row);
    if (withFlank && params.VCutMode == SizeAtSurface) return OrNothing(FlankPath(offsets, row, params.ExtraOffset));
    const auto around = OffsetAt(offsets, row.CuttingRadius + params.ExtraOffset, row.Color);
    TVectorArray withCorners;
    return withFlank && AddCornerMoves(withCorners, around, offsets.settings.side == OffsetRight, row) ? withCorners : around;
}

TVectorArray ClearStampArea(const TPreparedOffsets& offsets, const TStampArea& area, const TStampPassRow& row, const TStampParams& params,
                            const TCorrectionParams& correction)
{
    if (params.Clearing == ClearNothing) return {};
    const auto around = OffsetAt(offsets, area.distance, -1);
    if (around.empty()) return {};
    TAreaClearing clearing{
        .inside = area.inside, .box = PlateExtents, .distance = area.distance,
        .spacing = LineSpacing(row, correction), .angle = Radians(std::fmod(+params.ClearingAngle, 360.0f)),
        .rings = {RingPitch(row, correction), params.Clearing == ClearRingsAndRest, row.Color}, .correction = correction, .tipRadius = row.TipRadius,
    };
    switch (params.Clearing) {
    case ClearOutline: return around;
    case ClearStrip: return StripBeside(around, offsets.settings, params.ClearingWidth, clearing.rings.pitch, row.Color);
    case ClearSpiral: return SpiralUpTo(around, area, clearing.spacing, row.Color);
    case ClearZigzag: break;
    case ClearLines: clearing.method = ClearingPlainLines; break;
    case ClearRings: case ClearRingsAndRest:
        clearing.method = ClearingOffsets;
        clearing.box = area.box;
        break;
    default: return Failed(ErrorNoPath);
    }
    return ClearingPaths(offsets, clearing, around);
}

bool StampPasses(const TStampParams& params)
{
    constexpr int textTooNarrow = 5203;
    TStampJob job{params, BesideFlanks(StampRowsOf(params)), GetParam(CorrectionBlock)};
    LogCorrectionParameters();
    StartWorkTimer();
    const auto unfit = std::ranges::find_if(job.rows, [](const auto& row) { return row.TipRadius <= SmallestTip; });
    if (unfit != job.rows.end()) return Fail(ErrorOfTip(unfit->CornerRadius));
    if (std::ranges::any_of(job.rows, [](const auto& row) { return row.CornerRadius > 0; })) InfoBox(GetProgramText(1105));
    if (ErrorCode > 0 || !StampInAttempts(job)) return false;
    const int narrow = GetParam(CrossingMarksBlock).count;           // in all parts
    if (narrow > 0) ShowStatusMessage(GetProgramText(textTooNarrow) + ' ' + std::to_string(narrow));
    if (std::ranges::all_of(job.layers, [](const auto& layer) { return layer.second.empty(); })) return Fail(ErrorNoData);
    FinishClearing(job);
    for (auto& [layer, records] : job.layers) {
        const auto header = StampLayerHeader(layer, ReadToolRecord(job.rows[std::min(layer, job.lastLayer())].Tool));
        records.insert(records.begin(), header.begin(), header.end());
    }
    if (!StoreStampLayers(std::move(job.layers), true)) return false;
    RemoveIsolatedLines();
    if (job.cornersFailed) InfoBox(TextLines({628, 629}));
    return true;
}

void RunStampPasses()
{
    auto params = GetParam(StampBlock);
    if (!HasStampSource() || !StampParameterDialog(params)) return;
    PutParam(StampBlock, params);
    if (params.Form == StampRaised) OfferMirroredTexts();
    else TakeSourceAsDrawn();
    StampPasses(params);
    EndStamp();
}
