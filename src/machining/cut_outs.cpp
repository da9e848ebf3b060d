#include "machining/cut_outs.h"

#include <cmath>

#include "documents/followed_lines.h"
#include "documents/known_paths.h"
#include "documents/made_before.h"
#include "machining/contour_milling.h"
#include "machining/contours_to_machine.h"
#include "machining/hole_commands.h"
#include "machining/hole_jobs.h"
#include "machining/hole_paths.h"
#include "machining/machined_path.h"
#include "machining/made_anew.h"
#include "machining/milling_settings.h"
#include "paths/contours.h"
#include "paths/open_outlines.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "tools/element_classes.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"

namespace {

TDialogPicture Picture(const char* name) { return {name, 160, 128}; }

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
        if (!fits && title != CommandFollowLine && CentresOf(ContoursToMachine()).size() > 1) return InfoBox(GetProgramText(messageOneOnly));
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
        OfHoles(CommandDrill, "Bohrung", points, [] { DrillOperation(); }),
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
