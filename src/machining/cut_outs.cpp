#include "machining/cut_outs.h"

#include <cmath>
#include <numeric>
#include <span>

#include "documents/followed_lines.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/made_before.h"
#include "machining/contour_milling.h"
#include "machining/contours_to_machine.h"
#include "machining/hole_jobs.h"
#include "machining/machined_path.h"
#include "machining/made_anew.h"
#include "machining/milling_settings.h"
#include "machining/shape_choice.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/cut_out_paths.h"
#include "paths/holes.h"
#include "paths/narrow_places.h"
#include "paths/open_outlines.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/helix_preview.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/element_classes.h"
#include "tools/tool_library.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"

namespace {

using T = TCutOutParams;

constexpr int MessageOutOfRange = 27, MessageToolTooWide = 1425;
constexpr float HelixStep = Radians(2);

TDialogPicture Picture(const char* name) { return {name, 160, 128}; }

// --- along contours -------------------------------------------------------------------------------

// Of the path beside a contour. Nothing comes back when it fails or is stopped; the user was told.
TVectorArray Told(TVectorArray path, const THoleJob& job)
{
    ForgetMarks();
    if (ErrorCode <= 0 && job.radius > SamePointDistance) TellNarrowPlaces(TightDistance(job.radius));
    if (ErrorCode <= 0) return path;
    ReportMachiningError();
    ErrorCode = ErrorAborted;
    return {};
}

template <bool inside>
TVectorArray CutOut(const THoleJob& job)
{
    TCutOutJob cut{.settings = job.settings, .tool = job.tool, .radius = job.radius, .withApproach = inside};
    cut.settings.TabAngle += 90;
    const auto contour = ContoursToMachine();
    auto path = Told(CutOutPath(inside ? WithRunOut(contour, job.tool) : contour, inside, cut), job);
    ReduceFeedAtContourEnd(path, inside ? cut.radius : 0, job.tool);
    return path;
}

TVectorArray Pocket(const THoleJob& job)
{
    return Told(PocketPath(WithRunOut(ContoursToMachine(), job.tool), {job.settings, job.tool, job.radius, LayerColor(job.settings.Layer)}), job);
}

TVectorArray PathAlongElements(const THoleJob& job)
{
    if (!MayFollowLines(job.tool)) return {};
    TVectorArray path;
    for (const auto& element : SplitContours(ContoursToMachine()))
        if (element.size() > 1 && !AppendDepthPasses(path, element, {}, PassesOf(job.tool, job.settings))) return {};
    return path;
}

// --- holes ----------------------------------------------------------------------------------------

TVectorArray CentresOf(const TVectorArray& drawn)
{
    TVectorArray centres;
    for (const auto& element : SplitContours(drawn)) {
        if (element.size() < 2) continue;     // a mark that an older drawing has kept
        const auto box = VectorArrayExtents(element);
        centres.push_back({KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0});
    }
    return centres;
}

TVectorArray CentresOfSelection() { return CentresOf(ContoursToMachine()); }

T WithDiameterOfSelection(float T::* field)
{
    auto settings = GetParam(CutOutBlock);
    if (const float diameter = DrawnDiameter(ContoursToMachine()); diameter > 0) SetFieldOf(settings, field, diameter);
    return settings;
}

// A screw's head and its hole are often drawn as two circles.
struct TScrewHoles { TVectorArray outer, inner; };
TScrewHoles ScrewHolesIn(const TVectorArray& drawn)
{
    const auto contours = SplitContours(drawn);
    const auto goesRound = [](const TVectorArray& outer, const TVectorArray& inner) {
        constexpr float near = 0.1f;
        const auto [low, high] = VectorArrayExtents(outer);
        const auto hole = VectorArrayExtents(inner);
        return hole.min.x > low.x && hole.max.x < high.x && std::abs(low.x + high.x - hole.min.x - hole.max.x) < near &&
               std::abs(low.y + high.y - hole.min.y - hole.max.y) < near;
    };
    TScrewHoles holes;
    for (const auto& contour : contours) {
        const bool isInner = std::ranges::any_of(contours, [&](const TVectorArray& other) { return goesRound(other, contour); });
        std::ranges::copy(contour, std::back_inserter(isInner ? holes.inner : holes.outer));
    }
    return holes;
}

TVectorArray DrilledHoles(const THoleJob& job) { return DrillAtPoints(CentresOf(ScrewHolesIn(ContoursToMachine()).outer), job); }

using THelixBuilder = bool (*)(TVectorArray& path, const THelix& helix);

bool HelixWithCircle(TVectorArray& path, const THelix& helix)
{
    return AppendSpiral(path, {
        .circles = 'J', .centreX = helix.x, .centreY = helix.y, .startRadius = helix.radius, .endRadius = helix.radius,
        .angleStep = helix.step, .depthPitch = helix.pitch, .finalDepth = helix.depth,
    });
}

// Without a last round at full depth a crescent would stay at the wall.
bool HelixToCentre(TVectorArray& path, const THelix& helix)
{
    if (!GenerateHelixDown(path, helix)) return false;
    const double end = std::atan2(double(path.back().y) - helix.y, double(path.back().x) - helix.x);
    for (double turned = 0; turned < 2 * Pi + helix.step; turned += helix.step)
        path.push_back({KindLine, float(helix.x + helix.radius * std::cos(end - turned)), float(helix.y + helix.radius * std::sin(end - turned)), helix.depth});
    path.push_back({KindLine, helix.x, helix.y, helix.depth});
    return true;
}

float WayAround(const THoleJob& job) { return job.settings.HoleDiameter / 2 - job.radius; }

TVectorArray HelicalHoles(const THoleJob& job, THelixBuilder build, int helices = 1)
{
    const float radius = WayAround(job);
    TVectorArray path;
    for (const auto& centre : CentresOfSelection())
        for (int i = 1; i <= helices; i++) {  // from the middle out
            const float around = radius * float(i) / float(helices);
            if (build(path, {centre.x, centre.y, around, 0, HelixStep, job.settings.HelixPitch, job.tool.FEt})) continue;
            ErrorBox(MessageOutOfRange);
            return {};
        }
    return path;
}

template <THelixBuilder build>
TVectorArray BoredHoles(const THoleJob& job)
{
    const float way = WayAround(job);
    if (way <= SamePointDistance) return DrillAtPoints(CentresOfSelection(), job);         // as wide as its cutter, which goes straight down
    return HelicalHoles(job, build, build == HelixToCentre ? HelicesInHole(way, job.radius) : 1);
}

template <THelixBuilder build>
TVectorArray Threads(const THoleJob& job) { return HelicalHoles(job, build); }

TVectorArray Cones(const THoleJob& job)
{
    const auto& settings = job.settings;
    const TCountersink sink{settings.BoreDepth, settings.SinkDiameter / 2, settings.SinkAngle / 2, settings.HoleDiameter / 2, settings.FirstPlungePercent};
    TVectorArray cones;
    for (const auto& centre : CentresOf(ScrewHolesIn(ContoursToMachine()).outer))
        if (!AppendCountersinkAtPoint(cones, centre, job.tool, sink)) return {};
    return cones;
}

constexpr struct { TPathCommand line; TVectorArray (*makePath)(const THoleJob& job); } Makers[] = {
    {CommandCutInside, CutOut<true>},
    {CommandCutOutside, CutOut<false>},
    {CommandPocket, Pocket},
    {CommandFollowLine, PathAlongElements},
    {CommandDrill, DrilledHoles},
    {CommandHelix, BoredHoles<HelixToCentre>},
    {CommandHelixWithCircle, BoredHoles<HelixWithCircle>},
    {CommandThreadDownAndUp, Threads<GenerateHelixDownAndUp>},
    {CommandThreadUp, Threads<GenerateHelixUp>},
    {CommandCountersink, Cones},
};

}  // namespace

TVectorArray PathOfHoles(const THoleJob& job)
{
    const auto maker = std::ranges::find(Makers, job.menuLine, [](const auto& row) { return int(row.line); });
    return maker == std::end(Makers) ? TVectorArray{} : maker->makePath(job);
}

namespace {

// Asks until what is wanted can be done.
std::optional<THoleJob> AskForHoles(int title, const TDialogPicture& picture, T settings, int tool, float T::* size, const std::vector<THoleSize>& sizes,
                                    int (*lack)(const THoleJob& job), const TVectorArray& drawn = ContoursToMachine())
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

void HelicalHoleOperation(int title)
{
    constexpr float leastTurn = 0.1f;
    const auto settings = WithDiameterOfSelection(&T::HoleDiameter);
    const int tool = ToolToCutOut(*OfferedTools(), LastHoleTool(settings), settings.HoleDiameter - leastTurn);
    const std::vector<THoleSize> sizes{{1427, &T::HelixPitch, 0.01f}, HoleDiameterLine};
    const auto job = AskForHoles(title, Picture("SpBohrBild"), settings, tool, &T::HoleDiameter, sizes, LackOfHelix);
    if (job) StoreHolePath(PathOfHoles(*job), *job);
}

// A circle is drawn as wide as its screw, or as the hole that is drilled for it. Once it is milled, it is that hole.
void TakeMetricThread(T& settings)
{
    constexpr struct { float diameter, pitch; } threads[] = {
        {3, 0.5f}, {4, 0.7f}, {5, 0.8f}, {6, 1}, {8, 1.25f}, {10, 1.5f}, {12, 1.75f}, {16, 2}, {20, 2.5f},
    };
    const auto isAsWide = [&](float diameter) { return std::abs(settings.HoleDiameter - diameter) < 0.06f; };
    const auto isCoreHole = [&](const auto& t) { return isAsWide(t.diameter - t.pitch); };
    const auto* thread = AreMilled(ContoursToMachine()) ? std::ranges::find_if(threads, isCoreHole) : std::end(threads);
    if (thread == std::end(threads)) thread = std::ranges::find_if(threads, [&](const auto& t) { return isAsWide(t.diameter) || isCoreHole(t); });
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
    for (const auto& [first, last] : ElementsOf(records)) {
        const auto circle = std::span(records).subspan(first, last - first);
        const auto [low, high] = VectorArrayExtents({circle.begin(), circle.end()});
        const float x = std::midpoint(+low.x, +high.x), y = std::midpoint(+low.y, +high.y);
        for (auto& r : circle)
            if (!ChangesFeed(r.kind)) r.x = std::lerp(x, +r.x, core / drawn), r.y = std::lerp(y, +r.y, core / drawn);
    }
    TakeUndoSnapshot();
    WriteVectorFile(SelectionFile, records);
}

void ThreadOperation(int title)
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

void DrillOperation()
{
    auto settings = WithDiameterOfSelection(&T::HoleDiameter);
    const int tool = ToolToDrill(settings, DrawnDiameter(ContoursToMachine()));
    const auto job = AskForHoles(CommandDrill, Picture("BohrungBild"), settings, tool, &T::HoleDiameter, {HoleDiameterLine}, [](const THoleJob&) { return 0; });
    if (job) StoreHolePath(PathOfHoles(*job), *job);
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

// --- the menu -------------------------------------------------------------------------------------

enum TTabsLine { WithoutTabs, WithTabs };     // the finished path takes none

// Another depth would need other passes, so a pocket that was given one is made with it.
void TakeOwnTool(THoleJob& job, const TMadePath& before)
{
    if (before.hasToolOfList() || !IsSameCutter(before.tool, job.tool)) return;
    job.tool = before.tool, job.tool.DepthPassMark = 0;
    job.radius = CuttingWidthAtDepth(job.tool);
}

// What is drawn in a pocket would be milled away with it. False: the user doesn't go on.
bool TakeIslands()
{
    const auto pocket = ContoursToMachine(), shapes = FreeShapesWithin(pocket);
    const auto answer = shapes.empty() ? AreHoles : AskAboutShapesInPocket(shapes);
    if (answer != AreIslands) return answer == AreHoles;
    return ReturnSelectionToLayer() && WriteVectorFile(SelectionFile, JoinContours({pocket, shapes}));
}

void RunOperation(TPathCommand title, const TDialogPicture& picture, TTabsLine line)
{
    const bool isPocket = title == CommandPocket;
    if (isPocket && !TakeIslands()) return;
    auto settings = GetParam(CutOutBlock);
    float tabs = settings.TabCount;
    std::vector<THoleValue> lines;
    if (line == WithTabs) lines.push_back({GetProgramText(3388), tabs, 0, 4, true});
    const auto tools = OfferedTools();
    const bool isInside = title == CommandCutInside || isPocket;
    int tool = LastHoleTool(settings);
    const auto before = LastPathOf(ContoursToMachine(), title);
    if (before && before->settings().ToolNumber >= 0) tool = before->settings().ToolNumber, settings.Layer = int16_t(before->layer);
    const float room = isInside ? RoomForCutter(ContoursToMachine(), {.ToolNumber = int16_t(tool), .MachiningSide = SideRecessed}) : AnyRoom;
    if (title != CommandFollowLine) tool = ToolToCutOut(*tools, tool, room);           // after a countersink, too
    else if (IsTooThick((*tools)[tool], ContoursToMachine())) tool = ToolToFollow(int16_t(tool));
    auto job = AskHoleJob(GetProgramText(title), picture, settings, tool, {}, lines);
    if (!job) return;
    job->menuLine = title;
    if (isPocket && before && job->settings.Tool == tool) TakeOwnTool(*job, *before);
    auto kept = GetParam(CutOutBlock);
    kept.TabCount = job->settings.TabCount = int16_t(std::lround(tabs));
    PutParam(CutOutBlock, kept);
    const auto points = PathOfHoles(*job);
    std::optional<TPartsAnew> along;
    if (title == CommandCutOutside && !points.empty()) along.emplace();
    if (StoreHolePath(points, *job, {}, isPocket ? ClearingOffsets : ClearingNone) && along) along->stay();
}

TOperation AlongContours(TPathCommand title, const char* icon, const char* picture, bool fits, TTabsLine tabs)
{
    const auto run = [=] {
        constexpr int messageOneOnly = 3924;
        if (!fits && title != CommandFollowLine && CentresOfSelection().size() > 1) return InfoBox(GetProgramText(messageOneOnly));
        if (!fits) return TellUnsuitable();
        RunOperation(title, Picture(picture), tabs);
    };
    return {title, icon, run, fits ? EntryBlack : EntryGrey};
}

TOperation OfHoles(int title, const char* icon, bool arePoints, void (*operation)())
{
    return {title, icon, [=] { if (LeaveOutlinesOfHoles()) operation(); }, arePoints ? EntryBlack : EntryBlue};
}

std::vector<TOperation> OperationsOfSelection()
{
    const int classes = ClassifyPathElements(SelectionFile, LinesAreUnsuitable).Classes;
    const bool oneContour = SelectionIsOneClosedContour(), lines = (classes & (ClosedContours | OpenPaths)) != 0;
    const bool points = (classes & SinglePoints) != 0;
    return {
        AlongContours(CommandCutInside, "AusbrIn", "AusbruchBild", oneContour, WithTabs),
        AlongContours(CommandCutOutside, "AusbrAu", "_UmfraesungBild", oneContour, WithTabs),
        AlongContours(CommandPocket, "Tasche", "TascheBild", oneContour, WithoutTabs),
        AlongContours(CommandFollowLine, "STUETZPNKT", "StreckeBild", lines, WithoutTabs),
        OfHoles(CommandDrill, "Bohrung", points, DrillOperation),
        OfHoles(1432, "Spiralbohr", points, [] { HelicalHoleOperation(CommandHelix); }),
        OfHoles(4075, "Spiralbohr", points, [] { ThreadOperation(CommandThreadDownAndUp); }),
        OfHoles(4167, "Spiralbohr", points, [] { ThreadOperation(CommandThreadUp); }),
        OfHoles(CommandHelixWithCircle, "Spiralbohr", points, [] { HelicalHoleOperation(CommandHelixWithCircle); }),
        OfHoles(CommandCountersink, "Senkung", points, CountersinkOperation),
        {1456, "Parameter",  EditCutOutSettings},
    };
}

}  // namespace

void MachiningMenuCommand()
{
    if (!RequireShapes()) return;
    auto menu = MenuAtCursor(1431);
    menu.HintLines = {GetProgramText(2203), GetProgramText(2204)};
    menu.PictureName = "FraesEigenschaft";
    menu.PictureWidth = menu.PictureHeight = 60;
    const auto operations = OperationsOfSelection();
    const int settingsEntry = int(operations.size());
    while (RunOperationMenu(menu, operations) == settingsEntry) {}
    if (menu.Chosen <= 0) return EnableSearchMarks();
    EndMachining();
}
