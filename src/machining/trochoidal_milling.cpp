#include "machining/trochoidal_milling.h"

#include <algorithm>

#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "machining/spiral_pockets.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/cut_out_settings.h"
#include "paths/narrow_places.h"
#include "paths/offset_clearing.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/element_classes.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"

namespace {

struct TSettings : TContourMillingParams, TCutOutParams {};
using T = TSettings;
using Rows = TMillingRows<T>;

// --- the paths; none comes back when one of its parts fails ---------------------------------------

struct TLoopJob {
    TSettings settings;
    TToolRecord tool;

    float ofRadius(float percent) const { return tool.FrS * percent / 100; }
    float loopRadius() const { return tool.FrS * settings.LoopRadius; }
    float loopDistance() const { return tool.FrS + loopRadius() + ofRadius(settings.LoopAllowance); }      // of their centres from the wall
    float plungePitch() const { return settings.HelicalPlunge == 'J' ? ofRadius(settings.PlungePitch) : 0; }
    float ringPitch() const { return ofRadius(100 - settings.Overlap); }

    TVectorArray beside(int side, float distance) const
    {
        const auto [path, offsets] = PathBeside(WeldedContours(ContoursToMachine()), side == SideRecessed ? distance : -distance, settings.RoundingAngle);
        if (distance <= tool.FrS && !path.empty()) TellNarrowPlaces(offsets, distance);
        return settings.MillingDirection == side ? ReversedContours(path) : path;
    }
    TVectorArray loopsAlong(const TVectorArray& contours) const
    {
        const TTrochoid loops{loopRadius(), ofRadius(settings.LoopAdvance), settings.Direction == ClimbMilling, tool.FEt, plungePitch()};
        return TrochoidAlongContours(contours, loops).value_or(TVectorArray{});
    }
};

// What the loops leave: the core within their groove, and arms and corners that are too narrow for them. The tool's centre may go all over it.
TVectorArray AreaLeft(const TLoopJob& job)
{
    constexpr float fineAngle = 5;
    const float radius = job.tool.FrS, reach = job.loopRadius() + radius / 2, angle = job.settings.RoundingAngle;
    const auto pocket = WeldedContours(ContoursToMachine());
    auto centres = SplitContours(OffsetBy(pocket, job.loopDistance(), angle));
    std::erase_if(centres, [&](const TVectorArray& contour) {       // its loops all go round one pin
        const auto box = VectorArrayExtents(contour);
        return std::max(box.max.x - box.min.x, box.max.y - box.min.y) < 2 * job.loopRadius();
    });
    const auto wide = centres.empty() ? TVectorArray{} : OffsetBy(JoinContours(centres), -reach, fineAngle);
    const float fromWall = job.settings.Finishing == 'J' ? 2 * radius : radius + job.ofRadius(job.settings.LoopAllowance);
    const auto narrow = AreaWithout(OrNothing(OffsetBy(pocket, fromWall, angle)), wide);
    const float groove = std::min((job.settings.ClearingMethod == ClearingOffsets ? 1 : 2) * job.ringPitch(), reach);
    const auto core = OrNothing(OffsetBy(pocket, job.loopDistance() + groove, angle));
    return JoinContours({AreaWithout(core, narrow), narrow});
}

TVectorArray CoreClearing(const TLoopJob& job)
{
    constexpr float within = 0.011f;          // rings need a first offset to begin at
    TContourMillingParams params = job.settings;
    if (params.ClearingMethod == ClearingNone) return {};
    params.MachiningSide = SideRecessed;
    params.CorrectionMethod = Correction2D;
    params.ExplicitOffset = within;
    const auto area = AreaLeft(job);
    if (ErrorCode > 0 || area.empty() || OrNothing(OffsetBy(area, within, params.RoundingAngle)).empty()) return {};
    const auto clearing = GenerateContourPaths(area, params, job.tool);
    if (clearing.error != 0) Fail(ErrorAborted);            // the user was told
    return clearing.records;
}

TVectorArray TrochoidalCutOut(const TLoopJob& job, int side, bool clears)
{
    std::vector<TVectorArray> parts{job.loopsAlong(job.beside(side, job.loopDistance()))};
    if (ErrorCode <= 0 && clears) parts.push_back(CoreClearing(job));
    if (ErrorCode <= 0 && job.settings.Finishing == 'J') parts.push_back(job.beside(side, job.tool.FrS));
    return JoinContours(parts);
}

TVectorArray SpiralPocket(const TLoopJob& job)
{
    const bool helix = job.plungePitch() > 0;
    const TContourSpiral spiral{.pitch = job.ringPitch(), .finishing = job.settings.Finishing == 'J', .seededAtEnd = !helix, .startRadius = job.tool.FrS};
    return SpiralPocketPaths(job.beside(SideRecessed, job.tool.FrS), spiral, job.tool.FEt, job.plungePitch()).value_or(TVectorArray{});
}

// --- the menu -------------------------------------------------------------------------------------

enum TStrategyTraits { NeedsOneContour = 1, Clears = 2 };
constexpr struct TStrategy {
    int text;
    const char* icon;
    int traits;
    TVectorArray (*path)(const TLoopJob& job);
} Strategies[] = {
    {4128, "_WIRBELFRAESEN", 0,                        [](const TLoopJob& job) { return job.loopsAlong(ContoursToMachine()); }},
    {4129, "AusbrIn",        NeedsOneContour,          [](const TLoopJob& job) { return TrochoidalCutOut(job, SideRecessed, false); }},
    {4130, "AusbrAu",        NeedsOneContour,          [](const TLoopJob& job) { return TrochoidalCutOut(job, SideRaised, false); }},
    {4131, "Tasche",         NeedsOneContour | Clears, [](const TLoopJob& job) { return TrochoidalCutOut(job, SideRecessed, true); }},
    {4132, "_Spiraltasche",  NeedsOneContour,          SpiralPocket},
};

std::optional<TSettings> Ask(int title, const std::vector<TSettingsRow<T>>& rows, std::string (*noteOf)(const T&) = nullptr)
{
    TSettings settings{GetParam(MillingBlock), GetParam(CutOutBlock)};
    do
        if (!EditSettings(settings, MachiningTitle(title), rows, {}, noteOf)) return {};
    while (!TargetLayerExists(settings));
    PutParam(MillingBlock, static_cast<const TContourMillingParams&>(settings));
    PutParam(CutOutBlock, static_cast<const TCutOutParams&>(settings));
    return settings;
}

void EditLoopSettings()
{
    Ask(4133, {
        {2988, &T::Direction,     Row::Choice({1472, 1473}), {"CAM_MitlGegenl", 200, 93}},
        Rows::roundingAngle(true), Rows::storeWithTool(), Rows::overlap(true), Rows::hatchAngle(true),
        {4122, &T::LoopAllowance, Row::Number(0, 100), {"CAM_SchlichtOffset", 200, 142}},
        {4123, &T::LoopRadius,    Row::Number(0.5f, 100), {"CAM_SpiralRadius", 217, 140}},
        {4124, &T::LoopAdvance,   Row::Number(5, 100), {"CAM_HorizSteigung", 217, 140}},
        {4125, &T::PlungePitch,   Row::Number(5, 100), {"CAM_VerSteigung", 200, 140}},
    });
}

std::string WhatIsCleared(const T& settings)
{
    constexpr int deep = 7051, middleStays = 7681, cleared = 7682;
    return RealToText(0, 3, ReadToolRecord(settings.ToolNumber).FEt) + ' ' +
           GetProgramText(deep) + ' ' + GetProgramText(settings.ClearingMethod == ClearingNone ? middleStays : cleared);
}

// False: its dialog was cancelled.
bool RunStrategy(const TStrategy& strategy)
{
    constexpr float smallestTip = 0.001f;
    const auto stored = GetParam(MillingBlock);
    const auto shown = LinesToShow(stored, false);
    const bool clears = (strategy.traits & Clears) != 0;
    auto settings = Ask(strategy.text, {
        Rows::tool(), Rows::targetLayer(),
        Rows::direction(shown(&TContourMillingParams::MillingDirection)), Rows::storeWithTool(shown(&TContourMillingParams::StoreWithTool)),
        {4115, &T::HelicalPlunge,  Row::YesNo(), {"CAM_StartSpirale", 200, 140}},
        {4116, &T::Finishing,      Row::YesNo(), {"CAM_KontOffs", 159, 142}, (strategy.traits & NeedsOneContour) != 0},
        {4117, &T::ClearingMethod, Row::Choice({529, 2897, 530, 531}), {"CAM_Abraeumverf", 200, 142}, clears},
    }, clears ? WhatIsCleared : nullptr);
    if (!settings) return false;
    settings->DeleteOriginals = 'N';
    const auto tool = ToolToMill(*settings);
    if (tool && (tool->FrS > smallestTip || Fail(ErrorOfTip(tool->FrK)))) {
        ForgetMarks();
        const auto path = strategy.path({*settings, *tool});
        if (ErrorCode <= 0) StoreMachinedPath(path, *settings, {*tool});
    }
    return true;
}

}  // namespace

void TrochoidalMenuCommand()
{
    if (!RequireSelection()) return;
    const bool oneContour = SelectionIsOneClosedContour();
    const bool lines = (ClassifyPathElements(SelectionFile, LinesAreUnsuitable).Classes & (ClosedContours | OpenPaths)) != 0;
    bool ran = false;
    std::vector<TOperation> operations;
    for (const auto& strategy : Strategies) {
        const bool fits = strategy.traits & NeedsOneContour ? oneContour : lines;
        operations.push_back({strategy.text, strategy.icon, [&] { ran = RunStrategy(strategy); }, fits ? EntryBlack : MenuUnavailable});
    }
    operations.push_back({4133, "Parameter", EditLoopSettings});

    auto menu = MenuAtCursor(4126);
    menu.HintLines = {GetProgramText(2203), GetProgramText(4127)};
    menu.PictureName = "WirbelTeil";
    menu.PictureWidth = 102;
    menu.PictureHeight = 111;
    while (RunOperationMenu(menu, operations) > 0 && !ran) {}
    if (ran) EndMachining();
    EnableSearchMarks();
}
