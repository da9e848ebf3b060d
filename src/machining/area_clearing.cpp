#include "machining/area_clearing.h"

#include <algorithm>

#include "machining/machined_path.h"
#include "machining/plate_patterns.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/relief_path_settings.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_sketch.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/work_area.h"
#include "vectorops/cursor_preview.h"

namespace {

using T = TReliefPathSettings;

void StoreInLayer(const TVectorArray& path)
{
    constexpr int messageOutOfRange = 2330;
    if (ErrorCode == ErrorPathTooLong) return;
    if (path.empty()) return InfoBox(GetProgramText(messageOutOfRange));
    TakeUndoSnapshot();
    AppendVectorFile(CurrentLayerFile(), path);
    UpdateCurrentLayerCount();
}

// --- round ----------------------------------------------------------------------------------------

enum TRoundPattern { Spiral, Circles, RadialLines };

TVectorArray RoundPath(TRoundPattern pattern, const T& p)
{
    const float x = p.CircleCentreX, y = p.CircleCentreY, from = p.CircleRadius1, to = p.CircleRadius2, step = Radians(p.SpiralAngleStep);
    TVectorArray path;
    if (pattern == Spiral) {
        AppendSpiral(path, {.circles = p.SpiralFinalCircle == 'J' ? 'K' : 'N', .centreX = x, .centreY = y, .startRadius = from, .endRadius = to,
                            .angleStep = from < to ? step : -step, .radialPitch = p.CircleStep});
    } else if (pattern == Circles) {
        AppendCircleClearing(path, {.mode = TCircleClearing::Joined, .centreX = x, .centreY = y, .startRadius = from, .endRadius = to,
                                    .angleStep = step, .radialStep = p.CircleStep});
    } else {
        AppendRadialClearing(path, {.centreX = x, .centreY = y, .firstRadius = from, .secondRadius = to, .spacing = p.CircleStep});
    }
    return path;
}

void ClearCircle(TRoundPattern pattern, int title, const char* picture)
{
    const auto place = Row::Number(-9999.999f, 9999.999f), length = Row::Number(0, 9999.999f);
    auto params = GetParam(ReliefPathBlock);
    params.SpiralAngleStep = params.SpiralAngleStep == 0 ? 1 : std::clamp(+params.SpiralAngleStep, -10.0f, 10.0f);     // the relief editor allows others
    if (!EditSettings(params, title, {
        {206, &T::CircleCentreX, place},
        {207, &T::CircleCentreY, place},
        {208, &T::CircleRadius1, length},
        {209, &T::CircleRadius2, length},
        {pattern == RadialLines ? 1274 : 210, &T::CircleStep, length},
        {212, &T::SpiralAngleStep, Row::Number(-10, 10), {}, pattern != RadialLines},
        {216, &T::SpiralFinalCircle, Row::YesNo(), {}, pattern == Spiral},
    }, {.Picture = {picture, 125, 64}})) return;
    PutParam(ReliefPathBlock, params);
    StoreInLayer(RoundPath(pattern, params));
}

// --- rectangular ----------------------------------------------------------------------------------

constexpr struct TStrategy { char letter; int name, text; const char* icon; } Strategies[] = {
    {SweepLevel,         274,  1414, "AbrRecht"},
    {SweepUpright,       275,  1415, "AbrVertik"},
    {SweepInwardsLeft,   276,  1416, "AbrRePos"},
    {SweepOutwardsRight, 277,  1417, "AbrReNeg"},
    {SweepInwardsRight,  2474, 2475, "ABRNEGAUSS"},
    {SweepOutwardsLeft,  2473, 2476, "ABRPOSINN"},
};

enum TCorners { SharpCorners, RoundCorners, SmoothCorners };
constexpr struct { int title, firstStrategy, usualStrategy; float largest; } RectDialogs[] = {{236, 0, 0, 400}, {2477, 2, 3, 200}, {2477, 4, 4, 200}};

struct TRectJob : T {
    int Strategy = 0;                         // of those that are offered
};

TRowKind StrategyRow(std::span<const TStrategy> offered, bool showsLetters)
{
    const auto name = [=](int strategy) { return GetProgramText(offered[strategy].name); };
    const auto pick = [=](int strategy) {
        auto menu = MenuAtCursor(1413);
        for (const auto& s : offered)
            menu.Entries.push_back({GetProgramText(s.text) + (showsLetters ? std::string{' ', '[', s.letter, ']'} : ""), s.icon});
        return ShowPopupMenu(menu) > 0 ? menu.Chosen - 1 : strategy;
    };
    auto kind = Row::Picked(name, pick, 16);
    for (const auto& s : offered) kind.Item.Keys += s.letter;
    kind.Item.Min = 0;
    kind.Item.Max = float(offered.size() - 1);
    kind.Item.PickGoesOn = true;
    return kind;
}

std::optional<T> AskRectangle(TCorners corners)
{
    const auto& dialog = RectDialogs[corners];
    TRectJob job{GetParam(ReliefPathBlock)};
    const auto offered = std::span(Strategies).subspan(dialog.firstStrategy);
    const auto stored = std::ranges::find(offered, job.RectStrategy, &TStrategy::letter);
    job.Strategy = stored == offered.end() ? dialog.usualStrategy - dialog.firstStrategy : int(stored - offered.begin());
    if (!EditSettings(job, dialog.title, {
        {237,  &TRectJob::Strategy,  StrategyRow(offered, corners != SmoothCorners)},
        {238,  &T::RectMargin,       Row::Number(0, dialog.largest), {}, corners != SmoothCorners},
        {239,  &T::RectSpacing,      Row::Number(0.01f, dialog.largest)},
        {240,  &T::RectFinishPass,   Row::YesNo(), {}, corners == SharpCorners},
        {2478, &T::RectCornerRadius, Row::Number(0.01f, dialog.largest), {}, corners == RoundCorners},
    })) return {};
    job.RectStrategy = offered[job.Strategy].letter;
    PutParam(ReliefPathBlock, static_cast<const T&>(job));
    return job;
}

void ClearRectangle(TCorners corners)
{
    const auto p = AskRectangle(corners);
    if (!p) return;
    if (corners == SmoothCorners) return StoreInLayer(SmoothSpiralOver(PlateExtents, p->RectStrategy, p->RectSpacing));
    auto box = PlateExtents;
    box.min.x += p->RectMargin, box.min.y += p->RectMargin;
    box.max.x -= p->RectMargin, box.max.y -= p->RectMargin;
    const bool zigzag = p->RectStrategy == SweepLevel || p->RectStrategy == SweepUpright;
    if (zigzag) StoreInLayer(ZigzagOver(box, p->RectStrategy, p->RectSpacing, p->RectFinishPass == 'J'));
    else StoreInLayer(RectSpiralOver(box, p->RectStrategy, p->RectSpacing, corners == RoundCorners ? +p->RectCornerRadius : 0));
}

void AppendPlateOutline()
{
    constexpr int flash = 13, milliseconds = 150;
    StoreInLayer(OutlineOf(PlateExtents));
    for (const int color : {flash, CurrentLayerColor(), flash, CurrentLayerColor()}) {
        DrawVectors(OutlineOf(PlateExtents), color);
        Delay(milliseconds);
    }
    WaitMouseRelease();
}

}  // namespace

void ClearingStrategyCommand()
{
    if (!ReturnSelectionToLayer()) return;
    if (VectorRecordCount(CurrentLayerFile()) > 0 && !AskGoOn(GetProgramText(1253))) return;
    auto menu = MenuAtCursor(1418);
    menu.HintLines = {ToolLabel(ReadToolRecord(CurrentLayer))};        // whose depth the whole plate gets
    RunOperationMenu(menu, {
        {1419, "AbrSpirale", [] { ClearCircle(Spiral, 1410, "Spirale"); }},
        {1420, "AbrKreise",  [] { ClearCircle(Circles, 1411, "Kreise"); }},
        {1421, "AbrRadial",  [] { ClearCircle(RadialLines, 1412, "Radiale"); }},
        {1422, "AbrRecht",   [] { ClearRectangle(SharpCorners); }},
        {2479, "ReSpirRund", [] { ClearRectangle(RoundCorners); }},
        {2606, "ReSpirRund", [] { ClearRectangle(SmoothCorners); }},
        {103,  "RECHTEMD",   AppendPlateOutline},
    });
    EndMachining();
}
