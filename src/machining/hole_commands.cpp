#include "machining/hole_commands.h"

#include <cmath>
#include <numeric>
#include <span>

#include "documents/left_to_mill.h"
#include "documents/made_before.h"
#include "machining/contours_to_machine.h"
#include "machining/hole_jobs.h"
#include "machining/hole_paths.h"
#include "machining/machined_path.h"
#include "machining/milling_settings.h"
#include "paths/contours.h"
#include "paths/holes.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"

namespace {

using T = TCutOutParams;

constexpr int MessageToolTooWide = 1425;

TDialogPicture Picture(const char* name) { return {name, 160, 128}; }

T WithDiameterOfSelection(float T::* field)
{
    auto settings = GetParam(CutOutBlock);
    if (const float diameter = DrawnDiameter(ContoursToMachine()); diameter > 0) SetFieldOf(settings, field, diameter);
    return settings;
}

// Asks until what is wanted can be done.
std::optional<THoleJob> AskForHoles(TPathCommand title, const TDialogPicture& picture, T settings, int tool, float T::* size,
                                    const std::vector<THoleSize>& sizes, int (*lack)(const THoleJob& job), const TVectorArray& drawn = ContoursToMachine())
{
    for (const float proposed = FieldOf(settings, size);;) {
        auto job = AskHoleJob(GetProgramText(title), picture, settings, tool, sizes);
        if (job) job->menuLine = title;
        const int message = job ? lack(*job) : 0;
        if (message == 0) return job && MayGetOneSize(drawn, proposed, FieldOf(job->settings, size)) ? job : std::nullopt;
        ErrorBox(message);
        settings = job->settings, tool = settings.Tool;
    }
}

int LackOfThread(const THoleJob& job) { return WayAround(job) <= SamePointDistance ? MessageToolTooWide : 0; }
int LackOfHelix(const THoleJob& job) { return WayAround(job) < -SamePointDistance ? MessageToolTooWide : 0; }

// A circle is drawn as wide as its screw, or as the hole that is drilled for it. Once it is milled, it is that hole.
void TakeMetricThread(T& settings)
{
    const auto& threads = MetricThreads;
    const auto isAsWide = [&](float diameter) { return std::abs(settings.HoleDiameter - diameter) < 0.06f; };
    const auto isCoreHole = [&](const TMetricThread& t) { return isAsWide(t.core()); };
    const auto* thread = AreMilled(ContoursToMachine()) ? std::ranges::find_if(threads, isCoreHole) : std::end(threads);
    if (thread == std::end(threads)) thread = std::ranges::find_if(threads, [&](const TMetricThread& t) { return isAsWide(t.diameter) || isCoreHole(t); });
    if (thread != std::end(threads)) settings.HoleDiameter = thread->diameter, settings.HelixPitch = thread->pitch;
}

// Milled as wide as its screw, a drawn circle leaves nothing for the thread.
void NarrowToCoreHole(const T& settings)
{
    constexpr int toCoreHole = 7751;
    const float drawn = DrawnDiameter(ContoursToMachine()), core = settings.HoleDiameter - settings.HelixPitch;
    if (core <= 0 || drawn < settings.HoleDiameter - settings.HelixPitch / 2) return;
    if (!AskYesNo(GetProgramText(toCoreHole) + ' ' + RealToText(0, 2, core) + " mm?")) return;
    auto records = ReadVectorFile(SelectionFile);
    for (size_t first = 0, last; first < records.size(); first = last) {                  // also of a group
        last = first + 1;
        while (last < records.size() && !StartsElement(records[last].kind) && !StartsGroupShape(records[last])) last++;
        const auto circle = std::span(records).subspan(first, last - first);
        const auto [low, high] = VectorArrayExtents({circle.begin(), circle.end()});
        const float x = std::midpoint(+low.x, +high.x), y = std::midpoint(+low.y, +high.y);
        for (auto& r : circle)
            if (!ChangesFeed(r.kind)) r.x = std::lerp(x, +r.x, core / drawn), r.y = std::lerp(y, +r.y, core / drawn);
    }
    TakeUndoSnapshot();
    WriteVectorFile(SelectionFile, records);
}

void TakeHolesOfHeads()                        // whoever picks a head means its hole, too
{
    if (FileHasPathRecords(CurrentLayerFile())) return;
    for (const auto& circle : SplitContours(ContoursToMachine())) {
        const auto box = VectorArrayExtents(circle);
        const auto within = PickElementsInBox(ReadVectorFile(CurrentLayerFile()), box, 0).taken;
        const bool isHole = SplitContours(within).size() == 1 && DrawnDiameter(within) > 0 && !ScrewHolesIn(JoinContours({circle, within})).inner.empty();
        if (isHole && DrawnDiameter(circle) > 0) TakeElementsInBox(CurrentLayerFile(), box, 0);
    }
}

// A pointed tool makes the cone alone. Below it the hole takes a cutter, or the cone is as deep as that goes.
TVectorArray DrillBelowCones(THoleJob& job, const TVectorArray& centres, float coneDepth)
{
    constexpr int nothingDrills = 8040;
    const auto tools = OfferedTools();
    job.settings.Tool = int16_t(ToolForHole(*tools, LastHoleTool(job.settings), job.settings.HoleDiameter));
    auto tool = job.tool = (*tools)[job.settings.Tool];
    job.radius = CuttingWidthAtDepth(tool);
    job.menuLine = CommandDrill;
    const bool canDrill = tool.FWi == 0 || UseOf(tool) == ToolForDrilling;
    if (canDrill && coneDepth >= tool.FEt) return {};
    const auto holes = canDrill ? DrillAtPoints(centres, job) : TVectorArray{};
    if (holes.empty()) InfoBox(GetProgramText(nothingDrills));           // also where it is too thick
    return holes;
}

struct TSinkProposal {
    T settings;
    float T::* drawn;                         // of these: what the circles are
    int tool;
};
TSinkProposal ProposeSink(const TScrewHoles& circles)
{
    auto settings = GetParam(CutOutBlock);
    const float diameter = DrawnDiameter(circles.outer), inner = DrawnDiameter(circles.inner);
    const auto before = LastPathOf(circles.outer, CommandCountersink);
    const bool isSunkHead = before && before->settings().ClearingMethod != ClearingNone;
    const bool isHole = inner <= 0 && diameter > 0 && (diameter < settings.HoleDiameter * NarrowestSink || (AreMilled(circles.outer) && !isSunkHead));
    const auto drawn = isHole ? &T::HoleDiameter : &T::SinkDiameter;
    if (diameter > 0) SetFieldOf(settings, drawn, diameter);
    if (inner > 0) settings.HoleDiameter = inner;
    if (isHole) settings.SinkDiameter = settings.HoleDiameter * UsualSink;
    const auto tools = OfferedTools();
    const int tool = ToolForSink(*tools, LastHoleTool(settings), settings.SinkAngle / 2, settings.HoleDiameter);
    if ((*tools)[tool].FWi > 0) settings.BoreDepth = 0;        // its flank makes no straight wall
    return {settings, drawn, tool};
}

}  // namespace

void HelicalHoleOperation(TPathCommand title)
{
    constexpr float leastTurn = 0.1f;
    const auto settings = WithDiameterOfSelection(&T::HoleDiameter);
    const int tool = ToolToCutOut(*OfferedTools(), LastHoleTool(settings), settings.HoleDiameter - leastTurn);
    const std::vector<THoleSize> sizes{{1427, &T::HelixPitch, 0.01f}, HoleDiameterLine};
    const auto job = AskForHoles(title, Picture("SpBohrBild"), settings, tool, &T::HoleDiameter, sizes, LackOfHelix);
    if (job) StoreHolePath(PathOfHoles(*job), *job);
}

void ThreadOperation(TPathCommand title)
{
    constexpr int threadDiameter = 7660, noThreadMill = 7661, smoothHole = 7662, goOn = 15;
    auto settings = WithDiameterOfSelection(&T::HoleDiameter);
    const auto tools = OfferedTools();
    const int tool = ToolForThread(*tools, LastHoleTool(settings), settings.HoleDiameter);
    if (UseOf((*tools)[tool]) == ToolForThreads) TakeMetricThread(settings);
    const std::vector<THoleSize> sizes{{1427, &T::HelixPitch, 0.01f}, {threadDiameter, &T::HoleDiameter}};
    const auto job = AskForHoles(title, Picture("_GEWINDEVORRUECK"), settings, tool, &T::HoleDiameter, sizes, LackOfThread);
    const bool cutsThreads = job && UseOf(job->tool) == ToolForThreads;
    if (!job || (!cutsThreads && !AskYesNo(TextLines({noThreadMill, smoothHole, goOn})))) return;
    if (cutsThreads) NarrowToCoreHole(job->settings);
    StoreHolePath(PathOfHoles(*job), *job);
}

void DrillOperation(float part)
{
    auto settings = WithDiameterOfSelection(&T::HoleDiameter);
    int tool = ToolToDrill(settings, DrawnDiameter(ContoursToMachine()));
    const auto lacksNothing = [](const THoleJob&) { return 0; };
    while (auto job = AskForHoles(CommandDrill, Picture("BohrungBild"), settings, tool, &T::HoleDiameter, {HoleDiameterLine}, lacksNothing)) {
        const bool goesDeeper = job->tool.FEt < part;
        if (goesDeeper) job->tool.FEt = part, job->tool.DepthOrigin = DepthTyped;
        const auto holes = PathOfHoles(*job);
        if (goesDeeper && !holes.empty()) StoreToolRecord(job->settings.Tool, job->tool);
        if (!holes.empty() || ErrorCode > 0) return void(StoreHolePath(holes, *job));
        settings = job->settings, tool = settings.Tool;        // the user doesn't want them with that tool
    }
}

void CountersinkOperation()
{
    const std::vector<THoleSize> sizes{{1424, &T::HoleDiameter, 0.1f}, {1430, &T::SinkAngle, 0, 180}, {1429, &T::SinkDiameter, 0.1f}, {1428, &T::BoreDepth}};
    const auto lack = [](const THoleJob& asked) {
        constexpr int messageSinkTooSmall = 1558, messageFlatterThanSink = 3220;
        const auto& [wanted, tool, radius, menuLine] = asked;
        if (wanted.SinkDiameter < wanted.HoleDiameter) return messageSinkTooSmall;
        if (tool.FWi > wanted.SinkAngle / 2) return messageFlatterThanSink;
        return wanted.HoleDiameter / 2 < TipRadius(tool) - SamePointDistance ? MessageToolTooWide : 0;
    };
    TakeHolesOfHeads();
    const auto circles = ScrewHolesIn(ContoursToMachine());
    const auto proposal = ProposeSink(circles);
    const auto job = AskForHoles(CommandCountersink, Picture("SenkungBild"), proposal.settings, proposal.tool, proposal.drawn, sizes, lack, circles.outer);
    if (!job) return;
    const auto cones = PathOfHoles(*job);
    if (cones.empty() || ErrorCode == ErrorPathTooLong) return;
    float depth = 0;
    for (const auto& r : cones) depth = std::max(depth, +r.z);
    const bool isHead = DrawnDiameter(circles.outer) > job->settings.SinkDiameter - SamePointDistance;     // of the screw: the circle is no hole to be cut out
    std::vector<TLayerPaths> paths{HolePath(cones, *job, {}, isHead ? ClearingOffsets : ClearingNone)};
    auto below = *job;
    const bool isDrilled = AreMilled(proposal.drawn == &T::HoleDiameter ? circles.outer : circles.inner);
    const auto holes = job->tool.FWi > 0 && !isDrilled ? DrillBelowCones(below, CentresOf(circles.outer), depth) : TVectorArray{};
    if (!holes.empty()) paths.push_back(HolePath(holes, below));
    if (ErrorCode != ErrorPathTooLong) StoreLayerPaths(paths, false);
}
