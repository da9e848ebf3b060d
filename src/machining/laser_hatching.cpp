#include "machining/laser_hatching.h"

#include <algorithm>

#include "machining/hatch_clearing_command.h"
#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
#include "paths/contour_paths.h"
#include "paths/welding.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"
#include "ui/widgets/window_note.h"
#include "ui/work_area.h"

namespace {

constexpr int MostDirections = 6;
constexpr float SmallestAllowance = 0.001f, LargestAllowance = 0.1f;

struct TLaserJob : THatchSettings, TContourMillingParams {};

bool AskLaserHatching(TLaserJob& job)
{
    using T = TLaserJob;
    using Rows = TMillingRows<T>;
    job = {GetParam(HatchBlock), GetParam(MillingBlock)};
    job.Allowance = std::clamp(+job.Allowance, 0.0f, LargestAllowance);        // "Mill contour" allows more
    job.LaserDirections = uint8_t(std::clamp<int>(job.LaserDirections, 1, MostDirections));
    const auto directions = Row::Choice({"0°"_t, "0°/90°"_t, "0°/60°/120"_t, "0°/45°/90°"_t, "0°/36°/72°"_t, "0°/30°/60°"_t}, 10);
    if (!EditSettings(job, WithNote(JobTitle(2393), {6907}), {
        {3273, &T::LaserValue,      Row::Whole(1, 16), {"CAM_LaserParam", 180, 100}},
        Rows::targetLayer(),
        {3274, &T::Allowance,       Row::Number(0, LargestAllowance), {"CAM_KontOffs", 159, 142}},
        Rows::side(), Rows::deleteOriginals(),
        {3272, &T::LaserSpacing,    Row::Number(0.01f, 0.5f), {"CAM_Linienab", 185, 144}},
        {2091, &T::MillContours,    Row::YesNo(), {"CAM_MitKontur", 158, 142}},
        {2394, &T::LaserDirections, directions, {"CAM_Richtungen", 200, 114}},
    }) || !TargetLayerExists(job)) return false;
    PutParam(HatchBlock, static_cast<const THatchSettings&>(job));
    PutParam(MillingBlock, static_cast<const TContourMillingParams&>(job));
    job.StoreWithTool = 'J';                               // this and the rest for the laser's run alone
    job.Spacing = job.LaserSpacing, job.Clearance = job.LaserSpacing / 4, job.Angle = 0;
    job.BoxFromContours = job.MachiningSide == SideRecessed;
    job.LinkPaths = job.BlockWise = job.LineMode = 0;
    return true;
}

TToolRecord LaserOf(const TLaserJob& job)
{
    auto tool = MakeLaserTool(job.TargetLayer, 2 * job.LaserSpacing);
    tool.FrText = "Laser " + std::to_string(job.LaserDirections) + ' ' + GetProgramText(6136);
    tool.WSt = uint16_t(job.LaserValue);
    return tool;
}

TVectorArray OutlinesOf(const TVectorArray& closed, const TLaserJob& job)
{
    const auto contours = WeldedContours(closed);
    if (job.Allowance <= SmallestAllowance) return contours;
    return GenerateContourPaths(contours, PlainOffsetParams(job, job.Allowance), LaserOf(job)).records;
}

TVectorArray LaserPath(const TVectorArray& closed, const TLaserJob& job)
{
    const auto outlines = OutlinesOf(closed, job);
    if (outlines.empty()) return {};
    const auto box = UnionExtents(PlateExtents, VectorArrayExtents(outlines));
    THatchParams hatch = job;
    hatch.XMin = box.min.x, hatch.YMin = box.min.y;
    hatch.XMax = box.max.x, hatch.YMax = box.max.y;
    TVectorArray path;
    for (int direction = 0; direction < job.LaserDirections; direction++) {
        hatch.Angle = float(direction * Pi / job.LaserDirections);
        const auto lines = HatchedLines(outlines, hatch, LayerColor(job.TargetLayer));
        if (!lines) return {};
        Append(path, *lines);
    }
    if (job.MillContours == 'J') Append(path, outlines);
    return path;
}

}  // namespace

void LaserHatchCommand()
{
    TLaserJob job;
    const auto areas = TakeAreasToMachine(EditAsksPaths | EditAsksLines);
    if (areas && AskLaserHatching(job)) {
        const auto& [closed, open] = *areas;
        const auto originals = DivideOriginals(closed, open);
        StoreMachinedPath(LaserPath(closed, job), job, {LaserOf(job), FamilyLines, originals.contours}, originals.staying);
    }
    EndMachining();
}
