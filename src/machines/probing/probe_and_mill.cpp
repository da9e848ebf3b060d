#include "machines/probing/probe_and_mill.h"

#include <utility>

#include "documents/drawing_file.h"
#include "formats/exported.h"
#include "machines/drivers/lang_mcg.h"
#include "machines/output/output_menu.h"
#include "machines/output/placement.h"
#include "machines/output/tool_change.h"
#include "machines/probing/probing_menu.h"
#include "machines/probing/projection.h"
#include "machines/probing/surface_probing.h"
#include "machines/tool_measuring.h"
#include "relief/work_files.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/relief_path_settings.h"
#include "store/text_store.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr std::string_view StoredFile = "MaschPro.TMP", ProjectedFile = "VekAR10.TMP";
constexpr std::string_view NoteHead = "LANG MCG tasten & fräsen\r\nProjektion erstellt "_t;      // in the file, whatever the language
constexpr size_t NoteLength = 104;            // eight records
constexpr int DefaultProfile = 9999;
constexpr float LargestSinking = 10;

enum TMessage {
    TooManyPoints = 4616, InsertProbe = 4630, BrokenPolyline, PolylineTurnsBack, NoProbeLength, NoProjection, ChangeToolFirst, NoEngraving,
    MenuTitle, FirstHint, FirstEntry = FirstHint + 3, NoteTitle = 5907, NoteDate, NoteSinking,
};

bool IsProfile(const TJobPathEntry& path) { return path.Number >= FirstProfileNumber; }

// --- probing ---

struct TProjectionRun {
    TMachineRecord& machine;
    const TOutputJob& job;
    const TSurfaceProbeSettings settings = GetParam(SurfaceProbeBlock);
    std::map<int, TRadialProfile> profiles = {};              // by their path; each is probed once
    TProjectionGrid lastGrid = {};
};

// Gives each point its depth below the level where the depths of this tool begin.
bool Probe(TProjectionRun& run, TVectorArray& points, const TToolRecord& tool)
{
    auto& machine = run.machine;
    auto placement = PlacementOf(machine, run.job);
    placement.Zero.z -= ToolLength(machine, machine.SpindleTool);
    std::vector<TMachinePoint> onMachine;
    TExtents3D box;
    for (const auto& point : points) {
        onMachine.push_back(ToMachineCoordinates(machine, placement, {point.x, point.y, SurfaceLevel(machine, tool)}));
        WidenExtentsXY(box, {KindPoint, onMachine.back().x, onMachine.back().y});
    }
    if (machine.CheckTravelLimits == 'J') FailMachine(ExceededLimit(machine, box));
    const auto depths = ProbePointList(machine, run.settings, onMachine, [&](size_t i, float depth) {
        MarkProbedPoint(points[i].x, points[i].y);
        PrintStatusLine(-1, "X=" + RealToText(0, 3, points[i].x) + " Y=" + RealToText(0, 3, points[i].y) + " Z=" + RealToText(0, 3, depth));
    });
    for (size_t i = 0; depths && i < points.size(); i++) points[i].z = (*depths)[i];
    return depths.has_value();
}

// The projected path has no infeeds any more: its passes follow each other, each with the feeds of the path's beginning.
TVectorArray ProjectPasses(const TOutputJob& job, int number, float step, const TSurfaceDepth& surface)
{
    const auto path = RecordsOfPath(job, number);
    const auto& tool = job.Tools[number];
    TVectorArray projected;
    for (const auto& pass : DepthPassesOf(job, number)) {
        TVectorArray records;
        if (!projected.empty()) records = {{KindToolPlunge, 0, 0, tool.EVZ}, {KindToolDepths, tool.VXY, tool.FEt, tool.Off}};
        for (auto r : path) {
            if (r.kind == KindLine) r.z = DepthInPass(r, tool.FEt, pass);
            records.push_back(r);
        }
        const auto cut = ProjectPath(records, tool.FEt * pass.Factor, step, surface);
        Append(projected, cut);
    }
    return projected;
}

TVectorArray ProjectPathOnGrid(TProjectionRun& run, int number)
{
    auto& grid = run.lastGrid = MarkPathNodes(RecordsOfPath(run.job, number), run.settings.SpacingX);
    auto points = NodesInProbingOrder(grid);
    if (points.size() > MostProbePoints) {
        ErrorBox(TooManyPoints);
        FailMachine(MachineCancelled);
    }
    if (!Probe(run, points, run.job.Tools[number])) return {};
    FillGridFromProbes(grid, points);
    return ProjectPasses(run.job, number, grid.step, [&](float x, float y) { return SurfaceDepthAt(grid, x, y); });
}

float ProfileStep()
{
    constexpr float finest = 0.01f;
    const auto settings = GetParam(ReliefPathBlock);
    return std::max(finest, (settings.ProfileStepX + settings.ProfileStepY) / 2);
}

TVectorArray ProjectPathOnProfile(TProjectionRun& run, int number, int line)
{
    if (!run.profiles.contains(line) || run.machine.UseZOffset != 'J') {      // without it each tool has a level of its own
        const auto polyline = RecordsOfPath(run.job, line);
        if (CountContours(polyline) > 1) ErrorBox(BrokenPolyline);
        auto points = ResamplePolyline(polyline, run.settings.SpacingX);
        if (!Probe(run, points, run.job.Tools[number])) return {};
        run.profiles[line] = BuildProfile({KindPoint, run.settings.CentreX, run.settings.CentreY}, points);
        if (run.profiles[line].turnedBack) InfoBox(GetProgramText(PolylineTurnsBack));
    }
    return ProjectPasses(run.job, number, ProfileStep(), [&profile = run.profiles[line]](float x, float y) { return ProfileDepthAt(profile, x, y); });
}

void AppendProjectedPath(TProjectionRun& run, int number, TVectorArray& out)
{
    const auto& tool = run.job.Tools[number];
    const auto line = ProfileOfPath(run.job, number);
    const auto projected = line ? ProjectPathOnProfile(run, number, *line) : ProjectPathOnGrid(run, number);
    const size_t start = StartPathHeader(out, number, tool, line ? PathOnProfile : PathOnGrid);
    Append(out, projected);
    FinishPathHeader(out, start);
}

// --- the menu's entries ---

float ProbeLength() { return GetParam(SurfaceProbeBlock).ProbeLength; }

bool RequireProbeLength()
{
    if (ProbeLength() <= 0) ErrorBox(NoProbeLength);
    return ProbeLength() > 0;
}

void UseProbeAsTool(TMachineRecord& machine)
{
    machine.ToolSlots[ProbeTool - 1].Length = ProbeLength();
    machine.CurrentTool = machine.SpindleTool = ProbeTool;
}

void AskForProbe(TMachineRecord& machine)
{
    if (MachineError != 0) return;
    if (AskToInsert(GetProgramText(InsertProbe))) return UseProbeAsTool(machine);
    FailMachine(MachineCancelled);
    ForgetSpindleTool(machine);
}

std::string NoteOf(const TStoredProjection& projection)
{
    auto note = projection.Note;
    if (note.starts_with(NoteHead)) note.replace(0, NoteHead.size(), TextLines({NoteTitle, NoteDate}) + ' ');
    return note + "\r\n" + GetProgramText(NoteSinking) + RealToText(8, 3, projection.Sinking);
}

std::string NoteInOneLine(const TStoredProjection& projection)
{
    auto line = NoteOf(projection);
    for (size_t end; (end = line.find("\r\n")) != std::string::npos;) line.replace(end, 2, " / ");
    return line;
}

void ShowNote()
{
    if (const auto stored = LoadStoredProjection()) PrintStatusLine(-1, NoteInOneLine(*stored));
}

std::optional<TStoredProjection> RequireProjection()
{
    auto stored = LoadStoredProjection();
    if (!stored) InfoBox(GetProgramText(NoProjection));
    return stored;
}

std::optional<TStoredProjection> ConfirmStoredProjection()
{
    auto stored = RequireProjection();
    return stored && AskGoOn(NoteOf(*stored)) ? stored : std::nullopt;
}

// Centred as the job that was probed for: a profile line or a lifted move is no longer among the projected records.
void OutputProjection(TMachineRecord& machine, const TStoredProjection& projection, TOutputTarget target)
{
    auto job = BuildOutputJob(projection.Records);
    job.Sinking = projection.Sinking;
    if (const auto box = BoxAtHead(projection.Records)) job.Extents = job.HeaderExtents = UnionExtents3D(job.Extents, *box);
    StartDirectOutput(machine, job, {}, target);
}

void ProbeAndMill(TMachineRecord& machine, const TOutputJob& job, TOutputTarget target)
{
    auto records = ProjectAllPaths(machine, job);
    if (!records) return;
    const TStoredProjection projection{std::string(NoteHead) + DateTimeText(), 0, std::move(*records)};
    StoreProjection(projection);
    OutputProjection(machine, projection, target);
}

void RepeatMilling(TMachineRecord& machine, const TOutputJob&)
{
    const auto stored = ConfirmStoredProjection();
    if (!stored || (AskYesNoText(ChangeToolFirst) && !ChangeAndMeasureTool(machine, false, true))) return;
    OutputProjection(machine, *stored, ToMachine);
}

void EditSinking(TMachineRecord&, const TOutputJob&)
{
    constexpr int entry = FirstEntry + 2, row = 12;
    auto stored = RequireProjection();
    if (stored && AskRealValue(GetProgramText(entry), row, stored->Sinking, -LargestSinking, LargestSinking, 0.1f) != LeaveCancel) StoreProjection(*stored);
    ShowNote();
}

void SaveProjectionAsDrawing(TMachineRecord&, const TOutputJob&)
{
    constexpr size_t lineLength = 50;
    const auto stored = ConfirmStoredProjection();
    if (!stored || !WriteVectorFile(ProjectedFile, stored->Records)) return;
    const auto ofDrawing = CurrentTextStoreHeader;            // the file takes its note from there
    auto rest = NoteInOneLine(*stored);
    for (auto& line : CurrentTextStoreHeader.note) {
        line = rest.substr(0, lineLength);
        rest.erase(0, lineLength);
    }
    ExportVectorFileAsSld(ProjectedFile, SldVectorsAlone);
    CurrentTextStoreHeader = ofDrawing;
}

void RunProjectionSettings(TMachineRecord&, const TOutputJob&)
{
    using T = TSurfaceProbeSettings;
    auto settings = GetParam(SurfaceProbeBlock);
    const auto place = Row::Number(-9999, 9999, 3, 9), length = Row::Number(0.1f, 99.999f);
    const bool accepted = EditSettings(settings, 3086, {
        {3080, &T::CentreX, place},
        {3081, &T::CentreY, place},
        {3082, &T::SpacingX, Row::Number(0.01f, 99.999f)},
        {3083, &T::TravelMin, length},
        {3084, &T::TravelMax, length},
        {3085, &T::ProbeLength, Row::Number(0, 99.999f)},
    }, {.Picture = {"_Taster2_B", 189, 80}});
    KeepTravelsApart(settings);
    if (accepted) PutParam(SurfaceProbeBlock, settings);
}

void EditClampingForProjection(TMachineRecord& machine, const TOutputJob& job)
{
    if (!RequireProbeLength()) return;
    UseProbeAsTool(machine);
    const auto mode = std::exchange(machine.ToolLengthMode, LengthFromTable);     // a probe isn't measured
    EditClampingDevices(machine, job);
    machine.ToolLengthMode = mode;
    StoreMachineRecord(machine);
}

constexpr struct { const char* icon; void (*run)(TMachineRecord&, const TOutputJob&); } Entries[] = {
    {"Parameter", RunProjectionSettings},
    {"Spannmittel", EditClampingForProjection},
    {"WerkzFEt", EditSinking},
    {"EXPORTFR", [](TMachineRecord& machine, const TOutputJob& job) { ProbeAndMill(machine, job, ToMachine); }},
    {"AnwendungsDaten", RepeatMilling},
    {"ProjNormZoom", [](TMachineRecord& machine, const TOutputJob& job) { ProbeAndMill(machine, job, ToScreen); }},
    {"SPEICHE", SaveProjectionAsDrawing},
};

}  // namespace

std::optional<int> ProfileOfPath(const TOutputJob& job, int path)
{
    const int own = FirstProfileNumber + job.Paths[path].Number / 100;
    std::optional<int> found;
    for (int i = 0; i < std::ssize(job.Paths); i++) {
        if (job.Paths[i].Number == own) return i;
        if (job.Paths[i].Number == DefaultProfile) found = i;
    }
    return found;
}

std::optional<TVectorArray> ProjectAllPaths(TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int ofPaths = 13;
    if (std::ranges::all_of(job.Paths, IsProfile)) {
        ErrorBox(NoEngraving);
        return std::nullopt;
    }
    if (!RequireProbeLength()) return std::nullopt;
    ZoomToExtents(FlatExtents(job.Extents));
    DrawVectors(job.Records, ofPaths);

    TProjectionRun run{machine, job};
    TVectorArray projected{job.Extents.min, job.Extents.max};
    const bool complete = WithOpenMachine(machine, [&] {
        McgPause(machine, false);
        AskForProbe(machine);
        for (int path = 0; path < std::ssize(job.Paths) && MachineError == 0; path++)
            if (!IsProfile(job.Paths[path])) AppendProjectedPath(run, path, projected);
    });
    StoreMachineRecord(machine);
    if (!complete) return std::nullopt;
    auto relief = ReliefOfGrid(run.lastGrid);
    ReplaceRelief(relief);
    return projected;
}

std::optional<TStoredProjection> LoadStoredProjection()
{
    const auto bytes = FileThere(StoredFile) ? ReadWholeFile(StoredFile) : "";
    if (bytes.size() <= NoteLength || bytes.size() % sizeof(TVectorRecord) != 0) return std::nullopt;
    const auto note = TrimTrailingBlanks(bytes.substr(0, NoteLength));
    const size_t star = std::min(note.find("\r\n*"), note.size());
    const auto sinking = TextToReal(TrimLeadingBlanks(CopyString(note, int(star) + 4, 8)));
    TStoredProjection projection{note.substr(0, star), !sinking.error && std::abs(sinking.value) <= LargestSinking ? float(sinking.value) : 0};
    for (TByteReader in{bytes, NoteLength}; Remaining(in) > 0;) projection.Records.push_back(Read<TVectorRecord>(in));
    return projection;
}

bool StoreProjection(const TStoredProjection& projection)
{
    auto bytes = projection.Note + "\r\n*" + RealToText(8, 3, projection.Sinking);
    bytes.resize(NoteLength, ' ');
    for (const auto& record : projection.Records) AddBytes(bytes, record);
    return WriteExportFile(StoredFile, bytes);
}

void RunProbeAndMillMenu(TMachineRecord& machine, const TOutputJob& job)
{
    if (!RequireProbingMachine(machine) || !RequireToolMeasuring(machine)) return;      // it counts on the lengths of probe and cutter
    auto menu = MenuAtCursor(MenuTitle);
    for (int text = FirstEntry; const auto& entry : Entries) menu.Entries.push_back({GetProgramText(text++), entry.icon});
    for (int text = FirstHint; text < FirstEntry; text++) menu.HintLines.push_back(GetProgramText(text));
    SetPopupPicture("_TASTENFRAES", 140, 100, menu);
    ShowNote();
    while (ShowPopupMenu(menu) > 0) {
        ErrorCode = 0;
        Entries[menu.Chosen - 1].run(machine, job);
    }
}
