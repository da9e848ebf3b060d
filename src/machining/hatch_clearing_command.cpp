#include "machining/hatch_clearing_command.h"

#include <algorithm>
#include <cmath>

#include "documents/texts_in_parts.h"
#include "edit/hatch_fill.h"
#include "machining/contours_to_machine.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "machining/milling_settings.h"
#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/narrow_places.h"
#include "paths/offset_clearing.h"
#include "paths/path_check.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/required_tools.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

struct THatchJob : THatchSettings, TContourMillingParams {
    bool BothWays = true;
};

bool EditHatching(THatchJob& job)
{
    using T = THatchJob;
    using Rows = TMillingRows<T>;
    return EditSettings(job, JobTitle(138), {
        Rows::tool(), Rows::targetLayer(),
        {1929, &T::LinkPaths,       Row::YesNo(), {"CAM_AbrVerb", 162, 144}},
        {2090, &T::BoxFromContours, Row::YesNo(), {"CAM_aussen-innen", 200, 94}},
        {139,  &T::Spacing,         Row::Number(0.01f, 99.999f), {"CAM_Linienab", 185, 144}},
        {140,  &T::Clearance,       Row::Number(0.001f, 9.999f), {"CAM_Sicherheit", 200, 134}},
        {141,  &T::Angle,           Row::Number(-180, 360), {"CAM_SchraffWink", 200, 142}},
        {142,  &T::BlockWise,       Row::YesNo(), {"CAM_Blockw", 200, 103}},
        {2222, &T::BothWays,        Row::YesNo(), {"CAM_Bidirekt", 200, 98}},
        {2091, &T::MillContours,    Row::YesNo(), {"CAM_MitKontur", 158, 142}},
        Rows::storeWithTool(),
    });
}

// As they come from the factory, the lines would leave strips between them. Others were chosen.
void TakeUsualLines(THatchJob& job)
{
    constexpr THatchSettings factory;
    auto tool = ReadToolRecord(job.ToolNumber);
    const float radius = CuttingWidthAtDepth(tool);
    if (tool.FWi > 0 || radius <= 0 || job.Spacing != factory.Spacing) return;
    job.Spacing = std::min(+factory.Spacing, 2 * radius * (1 - job.Overlap / 100));
    job.Clearance = std::min(+job.Clearance, std::max(job.Spacing / 2, radius));
}

void SettleHatching(THatchJob& job)
{
    job.LineMode = !job.BothWays;
    if (!job.BoxFromContours) job.BlockWise = 0;
    auto tool = ReadToolRecord(job.ToolNumber);
    const float usual = std::max(job.Spacing / 2, CuttingWidthAtDepth(tool));          // the cutter's edge then runs along the contour
    if (job.Clearance > usual && AskYesNoTwoLines(GetProgramText(84), GetProgramText(85))) job.Clearance = job.Spacing / 2;
}

bool AskHatching(THatchJob& job)
{
    static_cast<THatchSettings&>(job) = GetParam(HatchBlock);
    const auto proposed = ProposedToFollow();
    const auto contours = ContoursToMachine();
    const auto use = AreTexts(contours) || ClassifyContours(contours).closed.empty() ? ToolForLines : ToolForParts;
    if (proposed.StoreWithTool == 'J' && !RequireTool(proposed.ToolNumber, NeedsEverything, use)) return false;
    static_cast<TContourMillingParams&>(job) = proposed;
    job.BothWays = !job.LineMode;
    const THatchSettings last = job;
    TakeUsualLines(job);
    const float spacing = job.Spacing, clearance = job.Clearance;
    do
        if (!EditHatching(job)) return false;
    while (!TargetLayerExists(job));
    const bool areAsProposed = job.Spacing == spacing && job.Clearance == clearance;
    if (areAsProposed) job.Spacing = last.Spacing, job.Clearance = last.Clearance, TakeUsualLines(job);    // for the tool that was chosen
    SettleHatching(job);
    THatchSettings kept = job;
    if (areAsProposed) kept.Spacing = last.Spacing, kept.Clearance = last.Clearance;
    PutParam(HatchBlock, kept);
    KeepMilling(job, proposed);
    return true;
}

// Around the contours the plate is hatched. A cutter that keeps away from those at its edge needs as much room beyond.
THatchParams HatcherParams(const THatchJob& job, const TVectorArray& contours, float radius)
{
    constexpr float rounding = 0.001f;
    const auto& [low, high] = PlateExtents;
    const auto box = VectorArrayExtents(contours);
    const float room = radius + rounding;
    THatchParams params = job;
    params.XMin = std::clamp(+box.min.x, low.x - room, +low.x), params.YMin = std::clamp(+box.min.y, low.y - room, +low.y);
    params.XMax = std::clamp(+box.max.x, +high.x, high.x + room), params.YMax = std::clamp(+box.max.y, +high.y, high.y + room);
    params.Angle = Radians(std::fmod(+params.Angle, 360.0f));
    return params;
}

// The hatcher would take the place where two letters overlap for a hole.
TVectorArray WithoutOverlaps(const TVectorArray& contours)
{
    const auto [closed, open] = ClassifyContours(contours);
    return PolygonsMeet(PolygonsOf(closed)) ? JoinContours({WeldedContours(closed), open}) : contours;
}

// Where the middle of a cutter may go, so that it clears up to the contours.
TVectorArray KeptAwayFrom(const TVectorArray& contours, float radius, bool within)
{
    const auto [closed, open] = ClassifyContours(contours);
    if (closed.empty()) return open;
    ForgetMarks();
    const auto edges = OffsetBy(WeldedContours(closed), within ? radius : -radius, GetParam(CorrectionBlock).RoundingAngle);
    if (!edges.empty()) TellNarrowPlaces(radius);
    return JoinContours({edges, open});
}

// A point follows the contours themselves.
TVectorArray HatchLines(THatchJob job, TToolRecord tool)
{
    const bool withContours = job.MillContours == 'J';
    const float radius = tool.FWi == 0 ? CuttingWidthAtDepth(tool) : 0;
    auto contours = WithoutOverlaps(WithoutPathHeads(ContoursToMachine()));
    if (ErrorCode == ErrorAborted) return {};
    if (radius > 0) {
        contours = KeptAwayFrom(contours, radius, job.BoxFromContours);
        job.Clearance = std::max(job.Clearance - radius, 0.0f);
        if (ErrorCode > 0) return {};
    }
    auto lines = HatchedLines(contours, HatcherParams(job, contours, radius), LayerColor(job.TargetLayer), withContours ? HatchWithContours : 0);
    if (!lines) return {};
    if (withContours && !job.BlockWise) lines->insert(lines->end(), contours.begin(), contours.end());
    if (lines->empty()) Fail(ErrorNoData);
    return *lines;
}

}  // namespace

std::optional<TVectorArray> HatchedLines(const TVectorArray& contours, THatchParams params, int pen, int blockwiseFlags)
{
    constexpr int messageFailed = 57;
    auto shapes = contours;
    PenUpPointsToStarts(shapes);
    shapes = ClassifyContours(shapes).closed; // an open line has no inside
    TVectorArray lines;
    const int error = params.BlockWise ? HatchBlockwise(shapes, lines, pen, blockwiseFlags, params) : HatchContours(shapes, lines, pen, params);
    if (error > HatchStopped) ErrorBox(messageFailed);
    return error == HatchDone ? std::optional(lines) : std::nullopt;
}

void HatchClearingCommand()
{
    THatchJob job;
    if (TakeContoursToFill(EditAsksPaths | EditAsksLines) && AskHatching(job))
        if (const auto tool = ToolOfHeader(job); tool && (tool->FWi == 0 || MayFollowLines(*tool, job.MillContours == 'J'))) {
            job.DeleteOriginals = 'N', job.MachiningSide = TContourMillingParams{}.MachiningSide;      // it has no such choice
            StoreMachinedPath(HatchLines(job, *tool), job, {*tool, FamilyLines});
        }
    EndMachining();
}
