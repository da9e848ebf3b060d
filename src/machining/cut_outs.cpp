#include "machining/cut_outs.h"

#include <cmath>

#include "machining/hole_jobs.h"
#include "machining/machined_path.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/cut_out_paths.h"
#include "paths/holes.h"
#include "paths/narrow_places.h"
#include "paths/spirals.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/helix_preview.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "tools/element_classes.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"

namespace {

using T = TCutOutParams;

constexpr int MessageToolTooWide = 1425;
constexpr float HelixStep = Radians(2);

TDialogPicture Picture(const char* name) { return {name, 160, 128}; }

// --- along contours -------------------------------------------------------------------------------

// Tells why there is no path beside the contour. Nothing comes back when it failed or was stopped.
TVectorArray Told(const TPathBeside& beside, const THoleJob& job)
{
    ForgetMarks();
    if (ErrorCode <= 0 && job.radius > SamePointDistance) TellNarrowPlaces(beside.offsets, job.radius);
    if (ErrorCode <= 0) return beside.path;
    ReportMachiningError();
    ErrorCode = ErrorAborted;
    return {};
}

TVectorArray CutOut(const THoleJob& job, bool inside)
{
    TCutOutJob cut{.settings = job.settings, .tool = job.tool, .radius = job.radius, .withApproach = inside};
    cut.settings.TabAngle += 90;
    auto path = Told(CutOutPath(ContoursToMachine(), inside, cut), job);
    ReduceFeedAtContourEnd(path, inside ? cut.radius : 0, job.tool);
    return path;
}

TVectorArray Pocket(const THoleJob& job)
{
    return Told(PocketPath(ContoursToMachine(), {job.settings, job.tool, job.radius, LayerColor(job.settings.Layer)}), job);
}

TVectorArray PathAlongElements(const THoleJob& job)
{
    TVectorArray path;
    for (const auto& element : SplitContours(ContoursToMachine()))
        if (element.size() > 1 && !AppendDepthPasses(path, element, {}, PassesOf(job.tool, job.settings))) return {};
    return path;
}

// --- holes ----------------------------------------------------------------------------------------

TVectorArray CentresOfSelection() { return HoleCentres(ContoursToMachine()); }

T WithDiameterOfSelection(float T::* field)
{
    auto settings = GetParam(CutOutBlock);
    if (const float diameter = DrawnDiameter(ContoursToMachine()); diameter > 0) SetFieldOf(settings, field, diameter);
    return settings;
}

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

TVectorArray HelicalHoles(const THoleJob& job, THelixBuilder build)
{
    const float radius = job.settings.HoleDiameter / 2 - job.radius;
    const bool isThread = build != HelixToCentre && build != HelixWithCircle;
    const int helices = isThread ? 1 : HelicesInHole(radius, job.radius);
    TVectorArray path;
    for (const auto& centre : CentresOfSelection())
        for (int i = 1; i <= helices; i++) {
            if (!RoomForPoints(double(path.size()))) return {};
            const float around = radius * float(i) / float(helices);
            if (build(path, {centre.x, centre.y, around, 0, HelixStep, job.settings.HelixPitch, job.tool.FEt})) continue;
            ErrorBox(MessageBeyondLimits);
            return {};
        }
    return path;
}

// Asks until what is wanted can be done.
std::optional<THoleJob> AskForHoles(int title, const TDialogPicture& picture, T settings, const std::vector<THoleSize>& sizes, int (*lack)(const THoleJob& job))
{
    for (;;) {
        const auto job = AskHoleJob(GetProgramText(title), picture, settings, sizes);
        const int message = job ? lack(*job) : 0;
        if (message == 0) return job;
        ErrorBox(message);
        settings = job->settings;
    }
}

void HelicalHoleOperation(int title, const TDialogPicture& picture, THelixBuilder build)
{
    const auto lack = [](const THoleJob& job) { return job.settings.HoleDiameter / 2 - job.radius <= SamePointDistance ? MessageToolTooWide : 0; };
    auto job = AskForHoles(title, picture, WithDiameterOfSelection(&T::HoleDiameter), {{1427, &T::HelixPitch, 0.01f}, HoleDiameterLine}, lack);
    if (!job) return;
    job->goesDownInTurns = title;
    StoreHolePath(HelicalHoles(*job, build), *job);
}

void DrillOperation()
{
    const auto nothingLacks = [](const THoleJob&) { return 0; };
    const auto job = AskForHoles(1397, Picture("BohrungBild"), WithDiameterOfSelection(&T::HoleDiameter), {HoleDiameterLine}, nothingLacks);
    if (job) StoreHolePath(DrillAtPoints(CentresOfSelection(), *job), *job);
}

TCountersink SinkOf(const T& settings)
{
    return {settings.BoreDepth, settings.SinkDiameter / 2, settings.SinkAngle / 2, settings.HoleDiameter / 2, settings.FirstPlungePercent};
}

void CountersinkOperation()
{
    const std::vector<THoleSize> sizes{{1424, &T::HoleDiameter, 0.1f}, {1430, &T::SinkAngle, 0, 180}, {1429, &T::SinkDiameter, 0.1f}, {1428, &T::BoreDepth}};
    const auto lack = [](const THoleJob& asked) {
        constexpr int messageSinkTooSmall = 1558;
        return asked.settings.SinkDiameter < asked.settings.HoleDiameter ? messageSinkTooSmall : ObstacleToSink(asked.tool, SinkOf(asked.settings));
    };
    const auto job = AskForHoles(1403, Picture("SenkungBild"), WithDiameterOfSelection(&T::SinkDiameter), sizes, lack);
    if (!job) return;
    TVectorArray path;
    for (const auto& centre : CentresOfSelection())
        if (!AppendCountersinkAtPoint(path, centre, job->tool, SinkOf(job->settings))) return;
    StoreHolePath(path, *job);
}

// --- the menu -------------------------------------------------------------------------------------

enum TTabsLine { WithoutTabs, WithTabs };     // the finished path takes none

void RunOperation(int title, const TDialogPicture& picture, TTabsLine line, TVectorArray (*makePath)(const THoleJob&))
{
    const auto settings = GetParam(CutOutBlock);
    float tabs = settings.TabsOfPath > 0 ? settings.TabsOfPath - 1 : settings.TabCount;
    std::vector<THoleValue> lines;
    if (line == WithTabs) lines.push_back({GetProgramText(3388), tabs, 0, 4, true});
    auto job = AskHoleJob(GetProgramText(title), picture, settings, {}, lines);
    if (!job) return;
    if (line == WithTabs) {
        job->settings.TabsOfPath = uint8_t(std::lround(tabs) + 1);
        PutParam(CutOutBlock, job->settings);
        job->settings.TabCount = int16_t(std::lround(tabs));               // for this path alone: the drawing's properties keep theirs
    }
    StoreHolePath(makePath(*job), *job);
}

TOperation AlongContours(int title, const char* icon, const char* picture, bool fits, TTabsLine tabs, TVectorArray (*makePath)(const THoleJob&))
{
    const auto run = [=] {
        constexpr int messageOneOnly = 3924;
        if (!fits && makePath != PathAlongElements && HolesAmong(ContoursToMachine()).size() > 1) return InfoBox(GetProgramText(messageOneOnly));
        if (!fits) return TellUnsuitable();
        RunOperation(title, Picture(picture), tabs, makePath);
    };
    return {title, icon, run, fits ? EntryBlack : EntryGrey};
}

std::vector<TOperation> OperationsOfSelection()
{
    const int classes = ClassifyPathElements(SelectionFile, LinesAreUnsuitable).Classes;
    const bool oneContour = SelectionIsOneClosedContour(), lines = (classes & (ClosedContours | OpenPaths)) != 0;
    const int holes = classes & SinglePoints ? EntryBlack : EntryBlue;
    const auto helix = Picture("SpBohrBild"), thread = Picture("_GEWINDEVORRUECK");
    return {
        AlongContours(1406, "AusbrIn", "AusbruchBild", oneContour, WithTabs, [](const THoleJob& job) { return CutOut(job, true); }),
        AlongContours(1407, "AusbrAu", "_UmfraesungBild", oneContour, WithTabs, [](const THoleJob& job) { return CutOut(job, false); }),
        AlongContours(1408, "Tasche", "TascheBild", oneContour, WithoutTabs, Pocket),
        AlongContours(6179, "STUETZPNKT", "StreckeBild", lines, WithoutTabs, PathAlongElements),
        {1397, "Bohrung",    DrillOperation, holes},
        {1432, "Spiralbohr", [=] { HelicalHoleOperation(1426, helix, HelixToCentre); }, holes},
        {4075, "Spiralbohr", [=] { HelicalHoleOperation(4169, thread, GenerateHelixDownAndUp); }, holes},
        {4167, "Spiralbohr", [=] { HelicalHoleOperation(4168, thread, GenerateHelixUp); }, holes},
        {1399, "Spiralbohr", [=] { HelicalHoleOperation(1399, helix, HelixWithCircle); }, holes},
        {1403, "Senkung",    CountersinkOperation, holes},
        {1456, "Parameter",  EditCutOutSettings},
    };
}

}  // namespace

void MachiningMenuCommand()
{
    if (!RequireSelection()) return;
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
