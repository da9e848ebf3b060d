#include "formats/import_export.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "documents/drawing_file.h"
#include "documents/lg1_export.h"
#include "formats/apt.h"
#include "formats/ascii_points.h"
#include "formats/cadd.h"
#include "formats/control_program_output.h"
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
#include "paths/path_optimisation.h"
#include "platform/character_set.h"
#include "post/output_files.h"
#include "post/writer.h"
#include "relief/relief_to_picture.h"
#include "screen/menus.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/export_settings.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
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
#include "ui/world_view.h"

namespace {

constexpr int ToDxf = 3104, ToLastProgram = 3112, ExportAids = 3193, ToControlProgram = 3113, ToPrinter = 3134, ToMachine = 3200;

// --- what only some formats need -----------------------------------------------------------------

void ExportH2r(std::string_view file)
{
    const auto name = AskExportFile(".H2R");
    if (!name.empty() && MarkOwnLayers(file) && StripLayerMarkers(file)) CopyVectorFile(file, name, CopyAnew | CopyWithoutPathHeads);
}

TOutputLayerList MilledLayers;                // of the drawing, while their paths go out
bool DrawingGoesOut = false;                  // as it is drawn

// A drawing is opened again: what the paths were made from has to be there, too.
void ExportSld(std::string_view file, TSldContents contents)
{
    if (MilledLayers.empty() || WriteDrawingOfJob(file, MilledLayers)) ExportVectorFileAsSld(file, contents);
}

void ExportNcProgram(std::string_view file, bool repeat)
{
    if (!LimitFeeds(file)) return;
    if (repeat) ExportDinIsoLastDialect(file);
    else ExportDinIsoChosen(file);
}

void SmoothPaths(std::string_view file)
{
    auto settings = GetParam(OptimiseBlock);
    float distance = settings.SmoothDistance;
    if (AskRealValue(GetProgramText(4259), 3, distance, 0.001f, 10, 0.01f) == LeaveCancel) return;
    settings.SmoothDistance = distance;
    PutParam(OptimiseBlock, settings);
    SmoothShortSegments(file, distance);
}

void RunExportAids(std::string_view file)
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Entries = {
        {GetProgramText(4258), "Werkzeug"},
        {GetProgramText(4259), "BAHNGLAE"},
        {GetProgramText(3343), "GRENZEN"},
    }};
    switch (ShowPopupMenu(menu)) {
    case 1: ChooseToolOrderAndSort(file); break;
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
struct TExport { int code; std::string_view text; void (*run)(std::string_view file, bool repeat); int words = 0, losses = LosesProperties; };
constexpr TExport Exports[] = {
    {3101, "ZEI:*.ZEI", AlwaysAsks<ExportZei>},
    {3102, "EPS:*.EPS", AlwaysAsks<ExportEps>, 0, LosesDepths | LosesProperties},
    {3103, "HP-GL", AlwaysAsks<ExportHpgl>, 0, LosesDepths | LosesProperties},
    {ToDxf, "DXF:*.DXF", AlwaysAsks<ExportDxf>, 0, LosesDepths | LosesProperties},
    {3105, "ASCII:*.TXT", AlwaysAsks<ExportAsciiPoints>, 0, LosesNothing},
    {3106, "LG1:*.LG1", AlwaysAsks<ExportLg1>, 0, LosesNothing},
    {3107, "DIN/ISO:G-Code", ExportNcProgram},
    {3108, "isel-ADI:*.OUT", AlwaysAsks<ExportIselAdi>, 0, LosesDepths | LosesProperties},
    {3109, "Plotter", AlwaysAsks<RunPlotterMenu>},
    {3111, "H2R:*.H2R", AlwaysAsks<ExportH2r>, 0, LosesDepths | LosesProperties},
    {ToLastProgram, "", [](std::string_view file, bool) { if (LimitFeeds(file)) ExportDinIsoToStoredFile(file); }, 4264},
    {ToControlProgram, "", AlwaysAsks<ExportToControlProgram>},
    {3115, "Laser", [](std::string_view file, bool repeat) { repeat ? ExportLaser(file) : RunLaserExportDialog(file); }},
    {3117, "DATRON:*.MCR", AlwaysAsks<ExportDatronMacro>},
    {3118, "SOR:*.SOR", AlwaysAsks<ExportSorProgram>},
    {3119, "Roland", AlwaysAsks<PlotOnRolandPrinter>},
    {3122, "Baublys:*.DIG", AlwaysAsks<ExportBaublysDig>, 0, LosesDepths | LosesProperties},
    {3124, "Generic:*.MCR", AlwaysAsks<ExportGenericCaddMacro>, 0, LosesDepths | LosesProperties},
    {3125, "Mastercam:*.NCI", AlwaysAsks<ExportMastercamNci>},
    {3126, "Baublys:*.MW3", AlwaysAsks<ExportBaublysMw3>},
    {3127, ":*.ZEI", AlwaysAsks<ExportZeiProject>, 4267},
    {3128, "Baublys:*.3", AlwaysAsks<ExportBaublys3>, 0, LosesDepths | LosesProperties},
    {3129, "LOG:*.LOG", AlwaysAsks<ExportLogFile>},
    {3130, "LDriver:*.LDP", AlwaysAsks<ExportLdpProject>},
    {3131, "  :*.SLD", [](std::string_view file, bool) { ExportSld(file, SldVectorsAlone); }, 4265, LosesNothing},
    {3132, "SLD:*.SLD", [](std::string_view file, bool) { ExportSld(file, SldVectorsWithSettings); }, 0, LosesNothing},
    {3133, "", AlwaysAsks<ExportPicture>, 4261, LosesNothing},
    {ToPrinter, "", PrintFilePlain, 4262},
    {ExportAids, "", AlwaysAsks<RunExportAids>, 4260},
    {ToMachine, "", AlwaysAsks<RunMachineModule>, 4263},
};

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

bool WentOut(int code)                                     // and wasn't cancelled on the way
{
    constexpr int askForNoFile[] = {3103, 3109, ToLastProgram, 3115, 3119, 3130, ToPrinter, ToMachine};
    if (code == ExportAids || code == ToControlProgram || ErrorCode > 0) return false;
    return LastFileAnswer == FileChosen || (LastFileAnswer == FileNotAsked && std::ranges::count(askForNoFile, code));
}

bool RunImport(int code)
{
    const auto* format = FindFormat(Imports, code);
    if (!format) return false;
    if (!ReturnSelectionToLayer()) return true;
    TakeUndoSnapshot(UndoTexts);
    LastFileAnswer = FileNotAsked;
    format->run();
    if (LastFileAnswer == FileChosen) RememberFormat(&TExportSettings::Imports, code);
    return true;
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

std::string FileOfOutput(int code)            // empty: it went to a port or a printer
{
    if (LastFileAnswer == FileChosen) return LastChosenFile;
    const auto program = code == ToLastProgram ? LastProgramOfWork() : std::nullopt;
    return program ? program->file : "";
}

void RememberWhatWentOut(int code)
{
    RememberFormat(&TExportSettings::Exports, code);
    auto settings = GetParam(ExportSettingsBlock);
    settings.DrawingWentOut = DrawingGoesOut;
    PutParam(ExportSettingsBlock, settings);
}

bool RunExport(int code, std::string_view file, bool repeat)
{
    const auto* format = FindFormat(Exports, code);
    if (!format) return false;
    const auto text = TextOf(*format);
    PrintStatusLine(-1, GetProgramText(193) + ' ' + text.substr(0, text.find(':')));
    ErrorCode = 0;                                         // of a dialog that was cancelled on the way here
    LastFileAnswer = FileNotAsked;
    const int losses = format->losses & LossesOf(file);
    format->run(file, repeat);
    RefreshStatusLine();
    if (!WentOut(code)) {
        if (ErrorCode == 0 && code != ExportAids && code != ToControlProgram) ErrorCode = ErrorAborted;      // in one of the format's own dialogs
        return true;
    }
    const int kept = code == ToDxf && DxfKeepsDepths() ? LosesDepths : 0;
    if (LastFileAnswer == FileChosen) TellLosses(losses & ~kept);
    TellOutputFile(FileOfOutput(code));
    RememberWhatWentOut(code);
    if (code != ToPrinter && code != ToMachine) NoteExportWentOut();     // a proof on paper uses up no number, and the machine says itself what it has cut
    return true;
}

template <class TFormats>
int ChooseFormat(const TFormats& formats, std::string title)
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
        const int chosen = ShowPopupMenu(menu);
        if (chosen <= int(page.size())) return chosen > 0 ? page[chosen - 1] : 0;
    }
}

// False: the menu was closed without a format.
bool ChooseAndExport(std::string_view file)
{
    for (;;) {
        const THelpAbout help(3198);
        const int code = ChooseFormat(Exports, GetProgramText(193));
        RunFormat(code, file);
        if (code != ExportAids) return code != 0;
    }
}

}  // namespace

void TellOutputFile(std::string_view name)
{
    constexpr int written = 7660;
    if (!name.empty()) ShowOutputMessage(GetProgramText(written) + ' ' + ShownPath(name));
}

bool LimitFeeds(std::string_view file)
{
    if (!GetParam(FeedTableBlock).Limited || VectorRecordCount(file) == 0) return true;
    auto records = ReadVectors(file);
    const auto slowed = records ? CleanAndFitArcs(std::move(*records), {.mode = ArcsLimitFeeds, .tolerance = 0.1f}) : std::nullopt;
    return slowed && WriteVectorFile(file, *slowed);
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
TOutputLayerList StoredOutputLayers(int mode)
{
    const auto chosen = ChosenLayers(mode);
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

}  // namespace

TOutputLayerList ChooseOutputLayers(int mode)
{
    auto flags = ChosenLayers(mode);
    if (!RunLayerChoice(mode | WithLayerOrder, flags)) return {};
    StoreChosenLayers(mode, flags);
    auto layers = StoredOutputLayers(mode);
    if (layers.empty()) FailWithoutData(layers);
    return layers;
}

TOutputScreen::TOutputScreen() : pageBefore(SideMenuPage), menusBefore(MenuState)
{
    CursorZoomAllowed = false;
    SetMenuState(0);
    LoadSideMenu(OutputPage);
}

TOutputScreen::~TOutputScreen()
{
    CountSerialNumbersOn();
    MilledLayers.clear();
    DrawingGoesOut = false;
    ClearSelection();                                      // the collected file
    CursorZoomAllowed = true;
    SetMenuState(menusBefore);
    LoadSideMenu(pageBefore);
    RedrawView("", ModeDrawing);
}

bool ExportCollected()
{
    const bool chosen = PathOutputMode() == OutputAtOnce ? RunFormat(ToControlProgram, SelectionFile) : RunExportMenu(SelectionFile);
    return chosen && ErrorCode <= 0;
}

static bool CollectLayers(std::string_view target, const TOutputLayerList& layers, int mode)
{
    const bool withPaths = mode == OutputPaths;
    if (!WriteLayersForExport(target, layers, withPaths)) return false;
    if (withPaths) MilledLayers = layers;
    else DrawingGoesOut = true;
    return true;
}

void RunOutputCommand(TOutputMode mode)
{
    const bool prints = mode == OutputPrints;
    if (!ReturnSelectionToLayer()) return;
    const auto layers = prints ? StoredOutputLayers(OutputDrawing) : ChooseOutputLayers(mode);
    if (layers.empty() && !prints) return;
    const TOutputScreen screen;
    if (!CollectLayers(SelectionFile, layers, mode)) return;
    if (prints) PrintDrawing();
    else ExportCollected();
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
    const int mode = GetParam(ExportSettingsBlock).DrawingWentOut == 1 ? OutputDrawing : OutputPaths;
    if (CollectLayers(SelectionFile, StoredOutputLayers(mode), mode)) RunFormat(StoredExportFormat(), SelectionFile, true);
}

void OutputMachiningProgram(int command)
{
    constexpr int kineticLaser = 117, winPcNcLaser = 107;
    if (!ReturnSelectionToLayer()) return;
    const TOutputScreen screen;
    if (!WriteLayersForExport(SelectionFile, StoredOutputLayers(OutputPaths), true) || !LimitFeeds(SelectionFile)) return;
    LastFileAnswer = FileNotAsked;
    ExportDinIso(SelectionFile, command == 3184 ? kineticLaser : winPcNcLaser);
    if (LastFileAnswer != FileChosen || ErrorCode > 0) return;
    TellOutputFile(LastChosenFile);
    NoteExportWentOut();
}

void OutputToMachineModule()
{
    const auto layers = ReturnSelectionToLayer() ? ChooseOutputLayers(OutputPaths) : TOutputLayerList{};
    if (layers.empty()) return;
    const TOutputScreen screen;
    if (WriteLayersForExport(SelectionFile, layers, true)) RunExport(ToMachine, SelectionFile, false);
}

void RunMultipleExport()
{
    constexpr std::string_view source = "VekMehr.TMP";     // exports change the file that they get
    if (!ReturnSelectionToLayer()) return;
    const TOutputScreen screen;
    if (!CollectLayers(source, StoredOutputLayers(OutputPaths), OutputPaths)) return;
    while (CopyFileBytes(source, SelectionFile) && ChooseAndExport(SelectionFile)) {}
    DeleteFileIfThere(source);
}

void OpenCommandLineFile(std::string_view name)
{
    const auto extension = UpperCaseGerman(ExtractFilePart(name, 'E'));
    if (extension != ".SLD" && extension != ".LG1" && extension != ".H2R") return;
    if (FileThere(name) && OfferSaveDrawing()) LoadDrawingFile(name);
}
