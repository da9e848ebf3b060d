#include "pictures/tracing/vectorise.h"

#include <algorithm>

#include "paths/arc_fitting.h"
#include "paths/crossing_marks.h"
#include "paths/path_optimisation.h"
#include "pictures/scan_view.h"
#include "pictures/tracing/outline_tracer.h"
#include "pictures/tracing/straightening.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/live_form.h"
#include "ui/world_view.h"
#include "vectorops/rounding.h"

namespace {

constexpr int KindSmoothed = 0, KindFine = 1, KindCoarse = 4;

// By the choices of the smoothing dialog. A pixel divided by the last is the tolerance of the finished contour.
constexpr struct { float factor, cornerFactor, divisor; } SmoothingChoices[] = {
    {10, 2, 200}, {4, 1, 150}, {2, 0.7f, 100}, {1.2f, 0.6f, 75}, {0.9f, 0.55f, 60},
    {0.75f, 0.5f, 50}, {0.7f, 0.45f, 40}, {0.65f, 0.4f, 30}, {0.6f, 0.3f, 20}, {0.5f, 0.2f, 10},
};

// --- the run -------------------------------------------------------------------------------------

// A scan has far more pixels than the screen: only points that show are drawn.
void DrawOverPicture(std::span<const TVectorRecord> contour)
{
    HideSoftCursor();
    SetDrawMode(CopyMode, ColorSelected);
    auto drawn = contour.front();
    WorldMoveTo(drawn.x, drawn.y);
    for (const auto& point : contour) {
        if ((std::abs(point.x - drawn.x) + std::abs(point.y - drawn.y)) * ScaleX < 2 && &point != &contour.back()) continue;
        WorldLineTo(point.x, point.y);
        drawn = point;
    }
}

int LeastPoints(bool outlines) { return outlines ? 4 : 2; }

TVectorArray ThinnedTrace(const TVectorArray& records, float pixel, float tolerance, bool outlines)
{
    auto thin = OptimisedPaths(records, {.minRecords = LeastPoints(outlines), .closeElements = outlines, .tolerance = tolerance, .boxSize = tolerance,
                                         .minSize = SamePointDistance, .gridStep = SamePointDistance});
    if (outlines) ReduceContourPoints(thin, pixel, pixel);
    return thin;
}

bool IsSmoothed(const TScanSettings& settings, TVectoriseMode mode) { return mode == VectoriseOutlines && settings.VectoriseKind == KindSmoothed; }

TVectorArray SmoothedOutlines(const TBitRaster& raster, const TScanSettings& settings, TTraceEcho echo)
{
    constexpr float widestArcTolerance = 0.01f;
    const float pixel = ScanPixelSize(settings);
    const TOutlineSmoothing smoothing{settings.SmoothingLevel, SmoothingChoices[settings.FactorChoice - 1].factor,
                                      SmoothingChoices[settings.CornerChoice - 1].cornerFactor};
    const auto traced = TraceScanApproximated(raster, TRasterPlace::AtOrigin(pixel, echo), {smoothing});
    const auto fitted = FitArcsInRecords(traced, {.mode = ArcsAsPoints, .tolerance = std::min(pixel / 4, widestArcTolerance)});
    return ThinnedTrace(fitted, pixel, pixel / SmoothingChoices[settings.ToleranceChoice - 1].divisor, true);
}

TVectorArray StraightenedContours(const TBitRaster& raster, const TScanSettings& settings, bool outlines, TTraceEcho echo)
{
    const int kind = settings.VectoriseKind;
    const float pixel = ScanPixelSize(settings);
    const auto place = TRasterPlace::AtOrigin(pixel, echo);
    const auto rule = kind == KindSmoothed ? KeepMiddleAndEnd : kind == KindCoarse ? KeepBothEnds : KeepFirstStray;
    const TPointReduction reduction{settings.ScanDetailLevel / 4.0, rule};
    auto records = outlines ? RoundedCorners(TraceScanOutlines(raster, place, reduction), {RoundWithThreePoints, pixel})
                            : TraceScanLines(raster, place, reduction);
    if (kind != KindSmoothed) {
        const auto straight = StraightenContours(records, kind - 1, LeastPoints(outlines), pixel);
        if (!straight) Fail(ErrorAborted);
        records = straight.value_or(TVectorArray());
    }
    if (settings.VectoriseArcFit == 'J')
        records = FitArcsInRecords(RoundedCorners(records, {RoundWithThreePoints, pixel / 3}), {.mode = ArcsAsPoints, .tolerance = pixel / 3});
    return ThinnedTrace(records, pixel, pixel / (kind == KindCoarse ? 4 : 12), outlines);
}

// --- the questions -------------------------------------------------------------------------------

enum TLayerAnswer { AnswerAppend = 1, AnswerReplace = 2, AnswerCancel = 3 };

int AskAboutLayer()
{
    if (VectorRecordCount(CurrentLayerFile()) == 0) return AnswerAppend;
    return ShowChoiceBox(GetProgramText(2080), TextLines({2081, 2082}),
                         {{GetProgramText(2083), "OK"}, {GetProgramText(2084), "LOESCHEN"}, {GetProgramText(TextCancel), "Abbruch"}},
                         AnswerReplace, AnswerCancel);
}

int ResolutionPopup(const TFieldPlace& field, int resolution)
{
    constexpr int marked = 49, plain = 18;
    constexpr int usual[] = {50, 100, 150, 200, 300, 600, 1200, 2400, 4800, 9600};
    TPopupMenuRecord menu{.X = field.Column * 8, .Y = field.Row * 16 - 16, .Title = GetProgramText(292)};
    for (const int value : usual) menu.Entries.push_back({IntToText(value, 7), "", value >= 300 && value <= 1200 ? marked : plain});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? usual[chosen - 1] : resolution;
}

std::vector<TLiveField> SettingsFields(TScanSettings& s)
{
    auto resolution = Live::Whole(292, s.ScanResolution, LeastScanResolution, HighestScanResolution, [&](int typed) { s.ScanResolution = typed; });
    resolution.Pick = [&](const TFieldPlace& field) { s.ScanResolution = ResolutionPopup(field, s.ScanResolution); };
    resolution.Caption += " <M,F2>";
    const auto detail = Live::Choice(293, {1902, 1903, 1904, 1905, 1906}, s.ScanDetailLevel, [&](int level) { s.ScanDetailLevel = uint8_t(level); });
    return {
        resolution,
        Live::Choice(294, {1896, 1897, 1898, 1899, 1900}, s.VectoriseKind, [&](int kind) { s.VectoriseKind = uint8_t(kind); }),
        Live::Switch(1908, s.VectoriseArcFit == 'J', [&](bool on) { s.VectoriseArcFit = on ? 'J' : 'N'; }),
        s.VectoriseKind > KindFine ? detail : Live::Shown(293, detail.Text).Dimmed(),
    };
}

bool VectoriseSettingsDialog(TScanSettings& settings)
{
    return RunLiveForm({.Title = GetProgramText(295), .Fields = [&] { return SettingsFields(settings); }, .ValueCells = 20});
}

bool SmoothingDialog(TScanSettings& settings)
{
    using T = TScanSettings;
    const auto choice = Row::Choice({"1(min.)1", "2", "3", "4", "5", "Stand. 6", "7", "8", "9", "(max.)10"});
    return EditSettings(settings, 3441, {
        {3442, &T::SmoothingLevel, Row::Whole(1, 200)},
        {3443, &T::FactorChoice, choice},
        {3444, &T::CornerChoice, choice},
        {3445, &T::ToleranceChoice, choice},
    });
}

}  // namespace

TVectorArray VectoriseScan(const TBitRaster& raster, const TScanSettings& settings, TVectoriseMode mode, bool shown)
{
    const auto echo = shown ? DrawOverPicture : nullptr;
    return IsSmoothed(settings, mode) ? SmoothedOutlines(raster, settings, echo) : StraightenedContours(raster, settings, mode == VectoriseOutlines, echo);
}

bool VectoriseMenu(TVectoriseMode mode)
{
    if (!ScanRasterPresent()) {
        InfoBox(GetProgramText(MessageNothingThere));
        return false;
    }
    const int answer = AskAboutLayer();
    auto settings = LoadScanSettings();
    if ((answer != AnswerAppend && answer != AnswerReplace) || !VectoriseSettingsDialog(settings)) return false;
    if (IsSmoothed(settings, mode) && !SmoothingDialog(settings)) return false;
    SaveScanSettings(settings);

    FitScanToView();
    ErrorCode = 0;                            // an Esc that only closed a list has set it
    const auto records = VectoriseScan(ReadScanRaster(), settings, mode, true);
    ClearProgressBox();
    if (ErrorCode > 0) return false;
    if (records.empty()) {
        InfoBox(GetProgramText(MessageNothingThere));
        return false;
    }
    TakeUndoSnapshot();
    const bool stored = answer == AnswerReplace ? WriteVectorFile(CurrentLayerFile(), records) : AppendVectorFile(CurrentLayerFile(), records);
    UpdateCurrentLayerCount();
    return stored;
}
