#include "machining/cut_outs.h"

#include <functional>

#include "machining/hole_jobs.h"
#include "machining/machined_path.h"
#include "paths/contours.h"
#include "paths/cut_out_paths.h"
#include "paths/holes.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/helix_preview.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "tools/element_classes.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"

namespace {

using T = TCutOutParams;

constexpr int MessageOutOfRange = 27, MessageToolTooWide = 1425;
constexpr float HelixStep = float(2 * Pi / 180);

TDialogPicture Picture(const char* name) { return {name, 160, 128}; }

void RunOperation(int title, const TDialogPicture& picture, const T& settings, const std::vector<THoleSize>& sizes,
                  const std::function<TVectorArray(const THoleJob&)>& makePath)
{
    if (const auto job = AskHoleJob(GetProgramText(title), picture, settings, sizes)) StoreHolePath(makePath(*job), *job);
}

// --- along contours -------------------------------------------------------------------------------

// Nothing comes back when it fails or is stopped; the user was told.
TVectorArray Told(TVectorArray path)
{
    if (ErrorCode <= 0) return path;
    ReportCutOutError();
    ErrorCode = ErrorAborted;
    return {};
}

TVectorArray CutOut(const THoleJob& job, bool inside)
{
    TCutOutJob cut{.settings = job.settings, .tool = job.tool, .radius = job.radius, .withApproach = inside};
    cut.settings.TabAngle += 90;
    auto path = Told(CutOutPath(ContoursToMachine(), inside, cut));
    ReduceFeedAtContourEnd(path, inside ? cut.radius : 0, job.tool);
    return path;
}

TVectorArray Pocket(const THoleJob& job)
{
    return Told(PocketPath(ContoursToMachine(), {job.settings, job.tool, job.radius, LayerColor(job.settings.Layer)}));
}

TVectorArray PathAlongElements(const THoleJob& job)
{
    TVectorArray path;
    for (const auto& element : SplitContours(ContoursToMachine()))
        if (element.size() > 1 && !AppendDepthPasses(path, element, {}, PassesOf(job.tool, job.settings))) return {};
    return path;
}

// --- holes ----------------------------------------------------------------------------------------

TVectorArray CentresOfSelection()
{
    TVectorArray centres;
    for (const auto& element : SplitContours(ContoursToMachine())) {
        if (element.size() < 2) continue;     // a mark that an older drawing has kept
        const auto box = VectorArrayExtents(element);
        centres.push_back({KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0});
    }
    return centres;
}

// A single contour is taken for a circle, and its size is offered.
T WithDiameterOfSelection(float T::* field)
{
    auto settings = GetParam(CutOutBlock);
    const auto box = VectorArrayExtents(ContoursToMachine());
    const float diameter = (box.max.x - box.min.x + box.max.y - box.min.y) / 2;
    if (CentresOfSelection().size() == 1 && diameter > SamePointDistance) SetFieldOf(settings, field, diameter);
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

bool HelixToCentre(TVectorArray& path, const THelix& helix)
{
    if (!GenerateHelixDown(path, helix)) return false;
    path.push_back({KindLine, helix.x, helix.y, helix.depth});
    return true;
}

TVectorArray Refused(int message)
{
    ErrorBox(message);
    return {};
}

TVectorArray HelicalHoles(const THoleJob& job, THelixBuilder build)
{
    const float radius = job.settings.HoleDiameter / 2 - job.radius;
    if (radius <= SamePointDistance) return Refused(MessageToolTooWide);
    TVectorArray path;
    for (const auto& centre : CentresOfSelection())
        if (!build(path, {centre.x, centre.y, radius, 0, HelixStep, job.settings.HelixPitch, job.tool.FEt})) return Refused(MessageOutOfRange);
    return path;
}

void HelicalHoleOperation(int title, const TDialogPicture& picture, THelixBuilder build)
{
    RunOperation(title, picture, GetParam(CutOutBlock), {{1427, &T::HelixPitch, 0.01f}, HoleDiameterLine},
                 [&](const THoleJob& job) { return HelicalHoles(job, build); });
}

void DrillOperation()
{
    RunOperation(1397, Picture("BohrungBild"), WithDiameterOfSelection(&T::HoleDiameter), {HoleDiameterLine},
                 [](const THoleJob& job) { return DrillAtPoints(CentresOfSelection(), job); });
}

void CountersinkOperation()
{
    constexpr int messageSinkTooSmall = 1558;
    const std::vector<THoleSize> sizes{{1424, &T::HoleDiameter, 0.1f}, {1430, &T::SinkAngle, 0, 180}, {1429, &T::SinkDiameter, 0.1f}, {1428, &T::BoreDepth}};
    const auto ask = [&](const T& settings) { return AskHoleJob(GetProgramText(1403), Picture("SenkungBild"), settings, sizes); };
    auto job = ask(WithDiameterOfSelection(&T::SinkDiameter));
    for (; job && job->settings.SinkDiameter < job->settings.HoleDiameter; job = ask(job->settings)) ErrorBox(messageSinkTooSmall);
    if (!job) return;
    const auto& settings = job->settings;
    const float flank = job->radius - job->tool.FrS;          // a tapered tool at the bottom of the hole widens the sink
    if (settings.HoleDiameter / 2 + flank > settings.SinkDiameter / 2 + SamePointDistance) return ErrorBox(MessageToolTooWide);
    const TCountersink sink{settings.BoreDepth, settings.SinkDiameter / 2, settings.SinkAngle / 2, settings.HoleDiameter / 2, settings.FirstPlungePercent};
    TVectorArray path;
    for (const auto& centre : CentresOfSelection())
        if (!AppendCountersinkAtPoint(path, centre, job->tool, sink, job->tool.FrS)) return;
    StoreHolePath(path, *job);
}

// --- the menu -------------------------------------------------------------------------------------

TOperation AlongContours(int title, const char* icon, const char* picture, bool fits, TVectorArray (*makePath)(const THoleJob&))
{
    const auto run = [=] {
        if (!fits) return TellUnsuitable();
        RunOperation(title, Picture(picture), GetParam(CutOutBlock), {}, makePath);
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
        AlongContours(1406, "AusbrIn", "AusbruchBild", oneContour, [](const THoleJob& job) { return CutOut(job, true); }),
        AlongContours(1407, "AusbrAu", "_UmfraesungBild", oneContour, [](const THoleJob& job) { return CutOut(job, false); }),
        AlongContours(1408, "Tasche", "TascheBild", oneContour, Pocket),
        AlongContours(6179, "STUETZPNKT", "StreckeBild", lines, PathAlongElements),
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
