#include "formats/import_export.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <ranges>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "documents/collected_job.h"
#include "documents/drawing_file.h"
#include "documents/known_contours.h"
#include "documents/layer_collection.h"
#include "documents/lg1_export.h"
#include "formats/apt.h"
#include "formats/ascii_points.h"
#include "formats/cadd.h"
#include "formats/datron.h"
#include "formats/din_iso_import.h"
#include "formats/dxf/dxf_export.h"
#include "formats/dxf/dxf_import.h"
#include "formats/eps/eps_export.h"
#include "formats/eps/eps_import.h"
#include "formats/excellon_gerber.h"
#include "formats/exported.h"
#include "formats/hpgl/hpgl_export.h"
#include "formats/hpgl/hpgl_import.h"
#include "formats/isel_adi.h"
#include "formats/laser/baublys.h"
#include "formats/laser/laser_output.h"
#include "formats/laser/ldp_project.h"
#include "formats/log/log_export.h"
#include "formats/log/log_import.h"
#include "formats/mastercam/nci_export.h"
#include "formats/mastercam/point_files.h"
#include "formats/pdf/pdf_window.h"
#include "formats/printing.h"
#include "formats/sor/sor_export.h"
#include "formats/sor/sor_import.h"
#include "formats/wmf.h"
#include "formats/zei_drawing.h"
#include "machines/machine_module.h"
#include "paths/arc_fitting.h"
#include "paths/contours.h"
#include "paths/path_connection.h"
#include "paths/path_optimisation.h"
#include "post/dialects.h"
#include "post/writer.h"
#include "relief/relief_to_picture.h"
#include "screen/menus.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/export_settings.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "ui/forms/file_dialog.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/plate.h"

namespace {

constexpr int ToDxf = 3104, ExportAids = 3193, ToControlProgram = 3113, ToPrinter = 3134, ToMachine = 3200, LaserCutter = 3115;

// --- the drawing, collected for its format --------------------------------------------------------

enum TReceiver {                              // of a format
    ForNobody,                                // yet: the list of formats comes back
    ForPaper,
    ForDrawing,                               // that is opened again: the paths and what they were made from have to be there
    ForPen,                                   // knives and other programs, too: it follows lines, and needs no tool
    ForBeam,                                  // follows lines, too
    ForCutter,
    ForMachine,                               // with a cutter. It gets tool paths also where the drawing is exported
    ForDialect,                               // does, too, and tells itself what the machine holds
};

struct TOutput {
    int mode;
    TOutputLayerList layers, stored;          // these hold what is left out for others who get the drawing, too
    TJobQuestions questions;
    std::vector<std::function<void(std::string_view file)>> aids = {};
};
std::optional<TOutput> Output;                // nothing: what goes out was collected before its format was chosen

bool CollectFor(TReceiver receiver, std::string_view file)
{
    if (!Output) return true;
    const auto& [mode, layers, stored, questions, aids] = *Output;
    if (receiver == ForDrawing) return WriteLayersForExport(file, stored, false);
    const bool isJob = mode == OutputPaths || receiver >= ForMachine;
    const auto tools = receiver >= ForBeam ? ToolsAreAsked : ToolsArentNeeded;
    if (!WriteLayersForExport(file, isJob ? stored : layers, isJob, receiver == ForNobody ? AskNothing : questions, tools)) return false;
    for (const auto& aid : aids) aid(file);
    return true;
}

// --- what only some formats need -----------------------------------------------------------------

void ExportH2r(std::string_view file)
{
    const auto name = AskExportFile(".H2R");
    if (!name.empty() && MarkOwnLayers(file) && StripLayerMarkers(file)) CopyVectorFile(file, name, CopyAnew | CopyWithoutPathHeads);
}

void ExportNcProgram(std::string_view file, bool repeat)
{
    if (!LimitFeeds(file)) return;
    if (repeat) ExportDinIsoLastDialect(file);
    else ExportDinIsoChosen(file);
}

void OrderByTools(std::string_view file)
{
    const int key = ChooseToolOrderAndSort(file);
    if (key > 0 && Output) Output->aids.push_back([=](std::string_view job) { OrderPathsByTool(job, key); });
}

void SmoothPaths(std::string_view file)
{
    auto settings = GetParam(OptimiseBlock);
    float distance = settings.SmoothDistance;
    if (AskRealValue(GetProgramText(4259), 3, distance, 0.001f, 10, 0.01f) == LeaveCancel) return;
    settings.SmoothDistance = distance;
    PutParam(OptimiseBlock, settings);
    SmoothShortSegments(file, distance);
    if (Output) Output->aids.push_back([=](std::string_view job) { SmoothShortSegments(job, distance); });
}

void RunExportAids(std::string_view file)
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Entries = {
        {GetProgramText(4258), "Werkzeug"},
        {GetProgramText(4259), "BAHNGLAE"},
        {GetProgramText(3343), "GRENZEN"},
    }};
    switch (ShowPopupMenu(menu)) {
    case 1: OrderByTools(file); break;
    case 2: SmoothPaths(file); break;
    case 3: WorkFrameMenu(); break;
    }
}

// --- the formats ---------------------------------------------------------------------------------

// The text is a name and, behind the colon, its files. A word of a language is a program text and stands in front.
struct TImport { int code; std::string_view text; void (*run)(); int words = 0; };
constexpr TImport Imports[] = {
    {3002, ":*.ZEI", ImportZeiCharacter, 4266},
    {3003, ":*.ZEI", ImportZeiProject, 4267},
    {3006, "Illustrator, EPS:*.AI", ImportIllustratorEps},
    {3007, "PDF:*.PDF", RunPdfImportWindow},
    {3008, "HP-GL", ImportHpgl},
    {3009, "GerberNC:*.NCD", ImportGerberDrill},
    {3014, "SLD:*.SLD", [] { OpenDrawing(true); }},
    {3016, "ASCII:*.TXT", ImportAsciiPoints},
    {3017, "Generic:*.MCR", ImportGenericCaddMacro},
    {3018, "Windows:*.WMF", ImportWmf},
    {3019, "Mastercam:*.NCI", RunMastercamImportMenu},
    {3021, "Baublys:*.DIG", ImportBaublysDig},
    {3022, "SOR:*.SOR", ImportSorProgram},
    {3023, "EXCELLON:*.NCD", ImportExcellonDrill},
    {3024, "Baublys:*.MW3", ImportBaublysMw3},
    {3026, "DXF:*.DXF", ImportDxf},
    {3027, "DIN/ISO:*.*", ImportDinIsoProgram},
    {3028, "APT:*.APT", ImportApt},
    {3029, "LOG:*.LOG", ImportLogFile},
};

template <void (*Export)(std::string_view file)>           // has no way to repeat the last output
void AlwaysAsks(std::string_view file, bool) { Export(file); }

enum TLosses {                                // that the user has to know of; .LG1 tells them itself
    LosesNothing = 0,
    LosesDepths = 1,                          // of single lines, such as tabs and ramps
    LosesProperties = 2,                      // of elements that aren't machined yet
};
struct TExport {
    int code;
    TReceiver receiver;
    std::string_view text;
    void (*run)(std::string_view file, bool repeat);
    int words = 0, losses = LosesProperties;
};
constexpr TExport Exports[] = {
    {3101, ForCutter, "ZEI:*.ZEI", AlwaysAsks<ExportZei>},
    {3102, ForPen, "EPS:*.EPS", AlwaysAsks<ExportEps>, 0, LosesDepths | LosesProperties},
    {3103, ForPen, "HP-GL", AlwaysAsks<ExportHpgl>, 0, LosesDepths | LosesProperties},
    {ToDxf, ForPen, "DXF:*.DXF", AlwaysAsks<ExportDxf>, 0, LosesDepths | LosesProperties},
    {3105, ForCutter, "ASCII:*.TXT", AlwaysAsks<ExportAsciiPoints>, 0, LosesNothing},
    {3106, ForCutter, "LG1:*.LG1", AlwaysAsks<ExportLg1>, 0, LosesNothing},
    {3107, ForDialect, "DIN/ISO:G-Code", ExportNcProgram},
    {3108, ForMachine, "isel-ADI:*.OUT", AlwaysAsks<ExportIselAdi>, 0, LosesDepths | LosesProperties},
    {3109, ForPen, "Plotter", AlwaysAsks<RunPlotterMenu>},
    {3111, ForCutter, "H2R:*.H2R", AlwaysAsks<ExportH2r>, 0, LosesDepths | LosesProperties},
    {3112, ForDialect, "", [](std::string_view file, bool) { if (LimitFeeds(file)) ExportDinIsoToStoredFile(file); }, 4264},
    {ToControlProgram, ForDialect, "", AlwaysAsks<ExportToControlProgram>},
    {LaserCutter, ForBeam, "Laser", [](std::string_view file, bool repeat) { repeat ? ExportLaser(file) : RunLaserExportDialog(file); }},
    {3117, ForMachine, "DATRON:*.MCR", AlwaysAsks<ExportDatronMacro>},
    {3118, ForMachine, "SOR:*.SOR", AlwaysAsks<ExportSorProgram>},
    {3119, ForCutter, "Roland", AlwaysAsks<PlotOnRolandPrinter>},
    {3122, ForBeam, "Baublys:*.DIG", AlwaysAsks<ExportBaublysDig>, 0, LosesDepths | LosesProperties},
    {3124, ForCutter, "Generic:*.MCR", AlwaysAsks<ExportGenericCaddMacro>, 0, LosesDepths | LosesProperties},
    {3125, ForMachine, "Mastercam:*.NCI", AlwaysAsks<ExportMastercamNci>},
    {3126, ForBeam, "Baublys:*.MW3", AlwaysAsks<ExportBaublysMw3>},
    {3127, ForCutter, ":*.ZEI", AlwaysAsks<ExportZeiProject>, 4267},
    {3128, ForBeam, "Baublys:*.3", AlwaysAsks<ExportBaublys3>, 0, LosesDepths | LosesProperties},
    {3129, ForCutter, "LOG:*.LOG", AlwaysAsks<ExportLogFile>},
    {3130, ForBeam, "LDriver:*.LDP", AlwaysAsks<ExportLdpProject>},
    {3131, ForDrawing, "  :*.SLD", [](std::string_view file, bool) { ExportVectorFileAsSld(file, SldVectorsAlone); }, 4265, LosesNothing},
    {3132, ForDrawing, "SLD:*.SLD", [](std::string_view file, bool) { ExportVectorFileAsSld(file, SldVectorsWithSettings); }, 0, LosesNothing},
    {3133, ForPaper, "", AlwaysAsks<ExportPicture>, 4261, LosesNothing},
    {ToPrinter, ForPaper, "", PrintFilePlain, 4262},
    {ExportAids, ForNobody, "", AlwaysAsks<RunExportAids>, 4260},
    {ToMachine, ForMachine, "", AlwaysAsks<RunMachineModule>, 4263},
};

bool MayGoTo(const TExport& format)
{
    if (format.receiver == ForPen || format.receiver == ForBeam) return MayBeBurnt(format.code == LaserCutter);          // the others mark
    return (format.receiver != ForCutter && format.receiver != ForMachine) || MayBeCut();
}

template <class TFormats>
auto* FindFormat(const TFormats& formats, int code)
{
    const auto* found = std::ranges::find(formats, code, [](const auto& format) { return format.code; });
    return found == std::end(formats) ? nullptr : found;
}

template <class TFormat>
std::string TextOf(const TFormat& format) { return (format.words ? GetProgramText(format.words) : "") + std::string(format.text); }

void RememberFormat(TRecentFormats TExportSettings::* list, int code)
{
    auto settings = GetParam(ExportSettingsBlock);
    const TRecentFormats old = settings.*list;
    if (code != old.Last) settings.*list = {int16_t(code), old.Last, code == old.Second ? old.Third : old.Second};
    PutParam(ExportSettingsBlock, settings);
}

// It was marked from the job before: the list then begins with the format before it.
void MarkOtherFormat(int refused)
{
    auto settings = GetParam(ExportSettingsBlock);
    const TRecentFormats old = settings.Exports;
    if (old.Last != refused) return;
    settings.Exports = {old.Second, old.Third, old.Last};
    PutParam(ExportSettingsBlock, settings);
}

bool IsDrawingExported() { return Output && Output->mode == OutputDrawing; }

// Whoever gets the drawing wants another format than the machine.
void NoteExportFormat(int code, TReceiver receiver)
{
    if (!IsDrawingExported() || receiver >= ForMachine) RememberFormat(&TExportSettings::Exports, code);
    if (!IsDrawingExported()) return;
    auto settings = GetParam(ExportSettingsBlock);
    settings.DrawingFormat = int16_t(code);
    PutParam(ExportSettingsBlock, settings);
}

bool WentOut(int code)                                     // and wasn't cancelled on the way
{
    constexpr int askForNoFile[] = {3103, 3109, 3112, LaserCutter, 3119, 3130, ToPrinter, ToMachine};
    if (code == ExportAids || code == ToControlProgram || ErrorCode > 0) return false;
    return LastFileAnswer == FileChosen || (LastFileAnswer == FileNotAsked && std::ranges::count(askForNoFile, code));
}

TVectorArray Outlines()
{
    TVectorArray outlines;
    for (int layer = 0; layer <= HighestLayer; layer++)
        for (const auto& contour : SplitContours(ChainPathEnds(LinesOfLayer(layer), {}).records))
            if (RoundOf(contour)) outlines.insert(outlines.end(), contour.begin(), contour.end());
    return outlines;
}

bool HoldsPaths()
{
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (FileHasPathRecords(LayerFileName(layer))) return true;
    return false;
}

void NoteMoveOntoPlate(float x, float y)
{
    auto settings = GetParam(ExportSettingsBlock);
    settings.MovedX = x, settings.MovedY = y;
    PutParam(ExportSettingsBlock, settings);
}

// Many draw about the origin, or in the middle of a page. A program of a machine has its place, and so has what is drawn for another zero point.
bool OfferMoveOntoPlate(const TVectorRecord2D& corner)
{
    constexpr int isBeside = 8490, moveIt = 4704;
    const auto& low = PlateExtents.min;
    if (low.x != 0 || low.y != 0 || HoldsPaths() || !AskYesNo(TextLines({isBeside, moveIt}))) return false;
    if (!TransformLayout(ScopeAllLayers, {MovePoints, -corner.x, -corner.y})) return false;
    NoteMoveOntoPlate(-corner.x, -corner.y);
    return true;
}

// The last job's plate says nothing about a customer's drawing. Centre lines and dimensions stay uncut, and may lie beside it.
void FitDrawingAndPlate()
{
    constexpr float near = 0.01f;
    const auto outlines = Outlines();
    const auto from = outlines.empty() ? LayoutBox(ScopeAllLayers).min : VectorArrayExtents(outlines).min;
    const auto& [low, high] = PlateExtents;
    const bool beginsOnPlate = from.x > low.x - near && from.y > low.y - near && from.x < high.x && from.y < high.y;
    if (!beginsOnPlate && !OfferMoveOntoPlate(from)) return;
    const auto end = LayoutBox(ScopeAllLayers).max;
    const bool grows = end.x > high.x || end.y > high.y;
    if (grows) SetPlate({low, {high.kind, std::max(+high.x, +end.x), std::max(+high.y, +end.y)}});
    if (grows || !beginsOnPlate) ZoomToDataSet("", ModeDrawing);
    if (grows) TellPlateSize();
}

bool RunImport(int code)
{
    const auto* format = FindFormat(Imports, code);
    if (!format) return false;
    if (!ReturnSelectionToLayer()) return true;
    TakeUndoSnapshot(UndoTexts | UndoPlate);
    LastFileAnswer = FileNotAsked;
    const bool wasEmpty = TotalLayerRecords() == 0 && !TextStorePresent();
    if (wasEmpty) NoteMoveOntoPlate(0, 0);
    format->run();
    if (wasEmpty) FitDrawingAndPlate();
    if (LastFileAnswer == FileChosen) RememberFormat(&TExportSettings::Imports, code);
    return true;
}

// Where a part could come loose before its holes are cut.
void PutInnerFirst(int code, TReceiver receiver, std::string_view file)
{
    constexpr int flatOutputs[] = {3103, 3109, 3119};      // a knife's, mostly
    if (receiver == ForBeam || std::ranges::count(flatOutputs, code) > 0) WriteVectorFile(file, PathsWithInnerFirst(ReadVectorFile(file)));
}

int LossesOf(std::string_view file)           // in a file that holds nothing but points
{
    return (FileHasLines(file) ? LosesDepths : 0) | (FileHasProperties(file) && !FileHasPathRecords(file) ? LosesProperties : 0);
}

void TellLosses(int losses)
{
    constexpr int depths = 2485, properties = 6593, notInFile = 6587;
    if (losses & LosesDepths) InfoBox(GetProgramText(depths));
    if (losses & LosesProperties) InfoBox(TextLines({properties, notInFile, notInFile + 1}));
}

bool RunExport(int code, std::string_view file, bool repeat)
{
    const auto* format = FindFormat(Exports, code);
    if (!format) return false;
    ErrorCode = 0;                                         // of a dialog that was cancelled on the way here
    const bool runsStoredFormat = code == ToControlProgram && ControlProgramNotSet();      // which collects for itself
    if (!runsStoredFormat && !CollectFor(format->receiver, file)) return true;
    if (!runsStoredFormat && !MayGoTo(*format)) {
        if (format->receiver == ForPen) MarkOtherFormat(code);           // it follows lines, and this job has cutter paths
        return true;
    }
    const auto text = TextOf(*format);
    PrintStatusLine(-1, GetProgramText(193) + ' ' + text.substr(0, text.find(':')));
    LastFileAnswer = FileNotAsked;
    const int losses = format->losses & LossesOf(file);
    PutInnerFirst(code, format->receiver, file);
    format->run(file, repeat);
    RefreshStatusLine();
    if (!WentOut(code)) {
        if (ErrorCode == 0 && code != ExportAids && code != ToControlProgram) ErrorCode = ErrorAborted;      // in one of the format's own dialogs
        return true;
    }
    const int kept = code == ToDxf && DxfKeepsDepths() ? LosesDepths : 0;
    if (LastFileAnswer == FileChosen) {
        TellLosses(losses & ~kept);
        TellOutputFile(LastChosenFile);
    }
    NoteExportFormat(code, format->receiver);
    if (code != ToPrinter && code != ToMachine) NoteExportWentOut();     // a proof on paper uses up no number, and the machine says itself what it has cut
    return true;
}

template <class TFormats>
int ChooseFormat(const TFormats& formats, std::string title, int marked = 0)
{
    constexpr size_t perPage = 25;
    std::vector<int> codes;
    for (const auto& format : formats)
        if (!TextOf(format).empty()) codes.push_back(format.code);

    auto menu = MenuAtCursor(std::move(title));
    for (size_t first = 0;; first = first + perPage < codes.size() ? first + perPage : 0) {
        const auto page = std::span(codes).subspan(first, std::min(perPage, codes.size() - first));
        menu.Entries.clear();
        for (const int code : page) {
            const auto icon = CommandNameOf(code);
            menu.Entries.push_back({TextOf(*FindFormat(formats, code)), std::string(icon.empty() ? "SPEICHE" : icon)});
        }
        if (codes.size() > perPage) menu.Entries.push_back({GetProgramText(5361), first ? "_BUPFEILAUF" : "_BUPFEILAB"});
        const auto found = std::ranges::find(page, marked);
        menu.Marked = found == page.end() ? 0 : int(found - page.begin()) + 1;
        const int chosen = ShowPopupMenu(menu);
        if (chosen <= int(page.size())) return chosen > 0 ? page[chosen - 1] : 0;
    }
}

// False: the menu was closed without a format.
bool ChooseAndExport(std::string_view file)
{
    for (;;) {
        const THelpAbout help(3198);
        const int ofDrawing = IsDrawingExported() ? +GetParam(ExportSettingsBlock).DrawingFormat : 0;
        const int code = ChooseFormat(Exports, GetProgramText(193), ofDrawing > 0 ? ofDrawing : StoredExportFormat());
        RunFormat(code, file);
        if (code != ExportAids) return code != 0;
    }
}

}  // namespace

bool LimitFeeds(std::string_view file)
{
    if (!GetParam(FeedTableBlock).Limited || VectorRecordCount(file) == 0) return true;
    return CleanAndFitArcsInVectorFile(file, file, {.mode = ArcsLimitFeeds, .tolerance = 0.1f});
}

bool RunFormat(int code, std::string_view file, bool repeat)
{
    const THelpAbout help(code);
    return RunImport(code) || RunExport(code, file, repeat);
}

void DispatchImportExport(std::string_view file, bool repeat) { RunFormat(CurrentCommand, file, repeat); }

void RunImportMenu()
{
    RunFormat(ChooseFormat(Imports, MenuTextOfCommand(9925)), "");
}

bool RunExportMenu(std::string_view file) { return ChooseAndExport(file); }

// --- outputs of the drawing ----------------------------------------------------------------------

namespace {

TLayerFlags ChosenLayers(int mode)
{
    auto flags = GetParam(OutputLayersBlock);
    for (auto& flag : flags) flag = mode == OutputPaths ? flag & IsMilled : !(flag & StaysOutOfDrawing);
    return flags;
}

void StoreChosenLayers(int mode, const TLayerFlags& chosen)
{
    auto flags = GetParam(OutputLayersBlock);
    for (size_t i = 0; i < flags.size(); i++)
        flags[i] = mode == OutputPaths ? uint8_t((flags[i] & StaysOutOfDrawing) | (chosen[i] ? IsMilled : 0))
                                       : uint8_t((flags[i] & IsMilled) | (chosen[i] ? 0 : StaysOutOfDrawing));
    PutParam(OutputLayersBlock, flags);
}

// The layers that the user named go first, in his order.
TOutputLayerList InOrder(const TLayerFlags& chosen)
{
    const auto text = GetParam(ExportSettingsBlock).LayerOrder;
    TOutputLayerList layers;
    const auto add = [&](int layer) {
        if (layer <= HighestLayer && chosen[layer] && std::ranges::find(layers, layer) == layers.end()) layers.push_back(layer);
    };
    int number = -1;
    for (const char c : text.str() + ' ') {
        if (c >= '0' && c <= '9') number = std::min(std::max(number, 0) * 10 + c - '0', LayerCount);
        else if (number >= 0) add(std::exchange(number, -1));
    }
    for (int layer = 0; layer < LayerCount; layer++) add(layer);
    return layers;
}

TOutputLayerList StoredOutputLayers(int mode) { return InOrder(ChosenLayers(mode)); }

// Whoever gets the drawing would find each line twice, one of them the cutter's radius beside it.
TLayerFlags WithoutMilledLines(const TLayerFlags& chosen, bool forBeam = false)
{
    auto flags = chosen;
    for (const int layer : LayersOfMilledLines(forBeam)) flags[layer] = 0;
    const auto holdsWork = [&](int layer) { return flags[layer] && LayerHoldsWork(layer); };
    return std::ranges::any_of(std::views::iota(0, HighestLayer + 1), holdsWork) ? flags : chosen;
}

TOutputLayerList ShownLayers()
{
    TOutputLayerList layers;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (LayerActive[layer]) layers.push_back(layer);
    return layers;
}

bool HaveOutput(int mode, const TOutputLayerList& layers, TJobQuestions questions)      // false: there is nothing to put out
{
    Output = {mode, layers, StoredOutputLayers(mode), questions};
    return std::ranges::any_of(layers, LayerHoldsWork) || FailWithoutData(layers);
}

}  // namespace

TOutputLayerList ChooseOutputLayers(int mode)
{
    const auto stored = ChosenLayers(mode), proposed = mode == OutputDrawing ? WithoutMilledLines(stored) : stored;
    auto flags = proposed;
    if (!RunLayerChoice(mode | WithLayerOrder, flags)) return {};
    auto layers = InOrder(flags);
    for (size_t i = 0; i < flags.size(); i++)
        if (flags[i] == proposed[i]) flags[i] = stored[i];
    StoreChosenLayers(mode, flags);
    if (layers.empty()) FailWithoutData(layers);
    return layers;
}

TOutputScreen::TOutputScreen() : pageBefore(SideMenuPage), menusBefore(MenuState)
{
    BeginOutput();
    CursorZoomAllowed = false;
    SetMenuState(0);
    LoadSideMenu(OutputPage);
}

TOutputScreen::~TOutputScreen()
{
    EndOutput();
    Output.reset();
    ClearSelection();                                      // the collected file
    CursorZoomAllowed = true;
    SetMenuState(menusBefore);
    LoadSideMenu(pageBefore);
    RedrawView("", ModeDrawing);
}

bool ExportCollected()
{
    constexpr int throughControlProgram = 2;
    const bool chosen = PathOutputMode() == throughControlProgram ? RunFormat(ToControlProgram, SelectionFile) : RunExportMenu(SelectionFile);
    return chosen && ErrorCode <= 0;
}

void RunOutputCommand(int mode)
{
    const bool prints = mode == OutputPrints;
    if (!ReturnSelectionToLayer()) return;
    const auto layers = prints ? ShownLayers() : ChooseOutputLayers(mode);
    if (layers.empty() && !prints) return;
    const TOutputScreen screen;
    if (!prints && HaveOutput(mode, layers, AskAll)) ExportCollected();
    if (prints && WriteLayersForExport(SelectionFile, layers, false)) PrintDrawing();
}

int StoredExportFormat()
{
    constexpr int ncProgram = 3107;
    const int code = GetParam(ExportSettingsBlock).Exports.Last;
    return code == ToControlProgram ? ncProgram : code;    // which would ask for the stored format again
}

void ExportWithStoredFormat()
{
    if (!ReturnSelectionToLayer()) return;
    const TOutputScreen screen;
    if (HaveOutput(OutputPaths, StoredOutputLayers(OutputPaths), AskNews)) RunFormat(StoredExportFormat(), SelectionFile, true);
}

void OutputMachiningProgram(int command)
{
    constexpr int kineticLaser = 117, winPcNcLaser = 107;
    if (!ReturnSelectionToLayer()) return;
    const TOutputScreen screen;
    const auto layers = InOrder(WithoutMilledLines(ChosenLayers(OutputPaths), true));
    if (!WriteLayersForExport(SelectionFile, layers, true, AskNews) || !LimitFeeds(SelectionFile)) return;
    LastFileAnswer = FileNotAsked;
    ExportDinIso(SelectionFile, command == 3184 ? kineticLaser : winPcNcLaser);
    if (LastFileAnswer == FileChosen && ErrorCode <= 0) NoteExportWentOut();
}

void OutputToMachineModule()
{
    const auto layers = ReturnSelectionToLayer() ? ChooseOutputLayers(OutputPaths) : TOutputLayerList{};
    if (layers.empty()) return;
    const TOutputScreen screen;
    if (HaveOutput(OutputPaths, layers, AskAll)) RunExport(ToMachine, SelectionFile, false);
}

void RunMultipleExport()
{
    if (!ReturnSelectionToLayer()) return;
    const TOutputScreen screen;
    if (!HaveOutput(OutputPaths, StoredOutputLayers(OutputPaths), AskNews)) return;
    while (ChooseAndExport(SelectionFile)) {}
}

void OpenCommandLineFile(std::string_view name)
{
    const auto extension = UpperCaseGerman(ExtractFilePart(name, 'E'));
    if (extension != ".SLD" && extension != ".LG1" && extension != ".H2R") return;
    if (FileThere(name) && OfferSaveDrawing()) LoadDrawingFile(name);
}
