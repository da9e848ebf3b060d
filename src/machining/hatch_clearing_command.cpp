#include "machining/hatch_clearing_command.h"

#include <cmath>

#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
#include "paths/contours.h"
#include "paths/hatch_fill.h"
#include "paths/path_check.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"
#include "ui/widgets/window_note.h"
#include "ui/work_area.h"

namespace {

struct THatchJob : THatchSettings, TContourMillingParams {
    bool BothWays = true;
};

bool EditHatching(THatchJob& job)
{
    using T = THatchJob;
    using Rows = TMillingRows<T>;
    return EditSettings(job, WithNote(JobTitle(138), {6106, 6107, 6108}), {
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

void SettleHatching(THatchJob& job)
{
    job.LineMode = !job.BothWays;
    if (!job.BoxFromContours) job.BlockWise = 0;
    if (job.Clearance > job.Spacing / 2 && AskYesNoTwoLines(GetProgramText(84), GetProgramText(85))) job.Clearance = job.Spacing / 2;
}

bool AskHatching(THatchJob& job)
{
    static_cast<THatchSettings&>(job) = GetParam(HatchBlock);
    static_cast<TContourMillingParams&>(job) = GetParam(MillingBlock);
    job.BothWays = !job.LineMode;
    do
        if (!EditHatching(job)) return false;
    while (!TargetLayerExists(job));
    SettleHatching(job);
    PutParam(HatchBlock, static_cast<const THatchSettings&>(job));
    PutParam(MillingBlock, static_cast<const TContourMillingParams&>(job));
    return true;
}

THatchParams HatcherParams(const THatchJob& job)
{
    THatchParams params = job;
    params.XMin = PlateExtents.min.x, params.YMin = PlateExtents.min.y;
    params.XMax = PlateExtents.max.x, params.YMax = PlateExtents.max.y;
    params.Angle = Radians(std::fmod(+params.Angle, 360.0f));
    return params;
}

// The hatcher would take the place where two letters overlap for a hole.
TVectorArray WithoutOverlaps(const TVectorArray& contours)
{
    const auto [closed, open] = ClassifyContours(contours);
    return PolygonsMeet(PolygonsOf(closed)) ? JoinContours({WeldedContours(closed), open}) : contours;
}

TVectorArray HatchLines(const THatchJob& job)
{
    const bool withContours = job.MillContours == 'J';
    const auto contours = WithoutOverlaps(WithoutPathHeads(ContoursToMachine()));
    if (ErrorCode == ErrorAborted) return {};
    auto lines = HatchedLines(contours, HatcherParams(job), LayerColor(job.TargetLayer), withContours ? HatchWithContours : 0);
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
    shapes = AreasOf(shapes).closed;          // an open line has no inside
    const auto lines = params.BlockWise ? HatchBlockwise(shapes, params, pen, blockwiseFlags) : HatchLinesOf(shapes, params, pen);
    if (!lines && ErrorCode != ErrorAborted) {
        ErrorBox(messageFailed);
        ErrorCode = 0;                        // the user was told
    }
    return lines;
}

void HatchClearingCommand()
{
    THatchJob job;
    if (TakeContoursToMachine(EditAsksPaths | EditAsksLines) && AskHatching(job))
        if (const auto tool = ToolOfHeader(job)) {
            job.DeleteOriginals = 'N';
            auto milled = ContoursToMachine();
            if (job.MillContours != 'J') {
                const auto [closed, open] = AreasOf(milled);
                milled = DivideOriginals(closed, open).contours;
            }
            StoreMachinedPath(HatchLines(job), job, {*tool, FamilyLines, milled});
        }
    EndMachining();
}
