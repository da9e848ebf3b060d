#include "shell/program.h"

#include <string>

#include "documents/incoming_drawing.h"
#include "documents/projects.h"
#include "documents/save_or_discard.h"
#include "fonts/font_list.h"
#include "fonts/hze_font.h"
#include "formats/import_export.h"
#include "formats/sor/sor_import.h"
#include "machines/serial_port.h"
#include "paths/path_check.h"
#include "pictures/scan_view.h"
#include "relief/relief_drawing.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/stl_import.h"
#include "reliefobjects/object_model.h"
#include "screen/apply_settings.h"
#include "screen/language.h"
#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "services/sounds.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "shell/welcome.h"
#include "store/correction_parameters.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/missing_fonts.h"
#include "text/text_objects.h"
#include "tools/tool_dialog.h"
#include "tools/tool_sketch.h"
#include "ui/about.h"
#include "ui/drawing.h"
#include "ui/forms/text_editor.h"
#include "ui/help_texts.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/thumbnails.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/selection_handles.h"

namespace {

const std::string LineBreak = "\r\n";

TDiskFile RunLock;                                    // held for the whole run: two of them would write the same work files

std::string StartFolder;                              // where the user was, for the file named on the command line
std::string NamedFile;

// --- may the program run here? -------------------------------------------------------------------

bool HoldDataFolder()                                  // a folder that takes no file fails the next test
{
    return OpenFile(RunLock, DataFolder + "Voxa.LCK", TFileAccess::Create) != StatusDone || HoldFile(RunLock);
}

bool CheckDataFolderWritable()
{
    constexpr std::string_view name = "VX-TestNam.bak", text = "TestStringMRW:0123456789!\"§$%&/()=?"_t;
    const bool writable = WriteWholeFile(name, text) && ReadWholeFile(name) == text && DeleteFileIfThere(name);
    ErrorCode = 0;
    return writable;
}

void ShowFolderWarning()
{
    std::string text = TextFromUtf8(SystemPath(DataFolder));
    for (const int line : {4021, 4022, 4079, 4080}) (text += LineBreak) += GetProgramText(line);
    InfoBox(text);
}

bool MayRunHere()
{
    if (!HoldDataFolder()) {
        InfoBox(GetProgramText(3131));
        return false;
    }
    if (CheckDataFolderWritable()) return true;
    if (CheckDiskSpace(1) == 0) ShowFolderWarning();  // else the disk is full, and that was told
    return false;
}

// --- what the modules need of each other -----------------------------------------------------------

void SetHooks()
{
    ShowIoStatusProc = [](std::string_view text) {
        if (text.empty()) return RestoreButtonBar();
        SetDrawMode(CopyMode, 12);
        DrawTextXY(8, 20, text);
        SetCopyMode();
    };
    CommandTextProc = MenuTextOfCommand;
    ApplySettingsProc = ApplyParamSettings;
    RepaintProc = RefreshWorkData;
    PaintNotifyProc = PrepareRepaint;
    RedrawProc = RedrawCurrentGraphic;
    HelpKeyProc = ShowCurrentCommandHelp;
    ToolChooserHook = PickToolOfDialog;
    ToolSketchHook = DrawToolOfIndex;
    ConnectDrawingTexts();
    ConnectLayerWindow();
    ThumbnailSources.sorProgram = WriteSorThumbnailVectors;
    ConnectSelectionHandles();
    MovedPropertiesProc = MovedPropertyLine;
    ViewContents.pathCheckMarks = DrawPathCheckMarks;
    ViewContents.scanPicture = DrawScanPicture;
    ViewContents.scanPictureBox = ScanWorldBox;
    InstallReliefViews();
    InstallSolidViews();
    CloseProc = [] {                                  // a command may be moving elements between files: it ends first
        CloseRequested = true;
        UiInterrupt = InterruptLeaves;
    };
}

// --- work files ----------------------------------------------------------------------------------

void ClearWriteProtection(const std::string& folder)
{
    for (const auto& file : FindEntries(folder + "*.*", AttributeArchive))
        if (file.attributes & AttributeReadOnly) SetFileAttrLogged(folder + file.name, AttributeArchive);
}

void EnsureWorkFiles()
{
    constexpr std::string_view names[] = {SelectionFile, ShownPathsFile, "RELAR0.TMR", PropertyFile, WorkFrameFile, TextStoreFile, "HS07.TMP"};
    for (const auto name : names) EnsureFile(name);
    CreateMissingLayerFiles();
}

void CreateProjectFolder()
{
    const auto folder = DataFolder + "PROJECT";
    if (DirectoryThere(folder)) return;
    ForceFolders(folder);
    if (!DirectoryThere(folder)) return;
    PrintStatusLine(1, "Create " + TextFromUtf8(SystemPath(folder)));
    WaitForInputTimeout(2000);                        // long enough to read it
}

void CheckWorkData()                                  // reports only: the user decides what becomes of the drawing
{
    const int layers = CountLayerDamage(), texts = CheckTextStoreHeader();
    if (layers + texts == 0) return;
    LogError(0, "Layerdatenfehler= " + std::to_string(layers) + " Textdatenfehler= " + std::to_string(texts));
    InfoBox(GetProgramText(1234) + LineBreak + std::to_string(layers + texts) + ' ' + GetProgramText(278, -29));
}

// --- start ---------------------------------------------------------------------------------------

void OpenScreen()
{
    GraphicMode = ModeBeforeStart;
    ButtonBarMode = MainButtons;
    PaletteSize = 245;
    ShadeOffset = 42;
    SelectPalette(GetParam(ViewBlock).PaletteKind);
    LoadColorScheme();
    ComputeScreenLayout();
    ZoomToExtents(PlateExtents);
    UpdateMainCaption();
}

void PrepareDrawing()
{
    ClearWriteProtection(DataFolder);
    ClearWriteProtection(DataFolder + "PROJECT\\");
    DeleteUnfinishedFiles(DataFolder);
    DeleteUnfinishedFiles(DataFolder + "PROJECT\\");
    ClearAfterOldDrawing();
    RecoverSelection();
    FollowMovedProject();
    RestoreRelief();                                  // a crash during a preview left that in its place
    if (!FileThere(ReliefFileName)) RevertReliefFromUndo();       // one just before a new relief came left none
    DeleteReliefUndoFiles();
    ShowAllUsedLayers();
    EnsureWorkFiles();
    LoadTextStoreHeader();
    PrepareScanRaster();
    WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
    PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
}

void PrepareFonts()
{
    if (!FileThere("VoxaHZE.PAR")) RebuildFontList(true);
    SetDefaultFontHeader();
    CheckFontFilesPresent();
}

void OpenMenus()
{
    MainScreenActive = true;
    SetMenuState(MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt);
    InitMenus();
    CursorKind = CursorArrow;
    ClearKeyBuffer();
}

void BeginSessionLog()
{
    StartSessionLog(VersionText());
    LogCorrectionParameters();
    LogTextSettings();
    LogSystemFacts();
    LogError(0, "Comp: " + ComputerName() + ";  User: " + UserName() + ";  Mail: -;");       // no mail program is registered here
}

void TakeCommandLine(int argc, char** argv)
{
    const auto name = argc < 2 ? "" : NameOfPath(argv[1]);
    NamedFile = name.empty() || name[0] == '\\' ? name : StartFolder + name;
}

void ShowDrawing()
{
    RebuildMainScreen();
    UpdateMainCaption();
    ActiveModule = ModuleMain;
    RestoreButtonBar();
    CurrentTextLineNumber = 1;
    CurrentTextLine = ReadTextLine(1);
    CountAllLayers();
    HideSoftCursor();
    GraphicMode = ModeAfterEnd;
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    UiInterrupt = 0;
    ErrorCode = 0;
    RestoreMainScreen(FilesPage);
}

// --- exit ----------------------------------------------------------------------------------------

void StoreSettings()
{
    auto view = GetParam(ViewBlock);
    view.Plate = PlateExtents;
    PutParam(ViewBlock, view);
    auto general = GetParam(GeneralBlock);
    general.WorkSeconds = int32_t(int64_t(general.WorkSeconds) + general.WorkMilliseconds / 1000);
    general.WorkMilliseconds = 0;
    PutParam(GeneralBlock, general);
    SaveParamFile();
}

bool MayExit()                                        // "Cancel" leads back into the program
{
    if (GetParam(ViewBlock).ExitWithoutQuestion) return true;
    CloseRequested = false;
    UiInterrupt = 0;
    if (SelectionParked) RestoreParkedSelection();
    if (QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) != QueryCancelled) return true;
    RedrawInMode(ModeDrawing);
    CurrentCommand = 0;
    return false;
}

void DeleteReliefCopies()
{
    for (const char* name : {"RELAR0.BAK", "RELAR1.TMR", "RELAR1.BAK", "RELAR2.TMR", "RELAR2.BAK"}) DeleteFileIfThere(name);
}

}  // namespace

void SetProgramFolder()
{
    StartFolder = ExpandPath("");
    ChangeFolder(ExtractFileFolder(ProgramFileName()));
    ProgramFolder = DataFolder = ExpandPath("");
}

bool StartProgram(int& argc, char** argv)
{
    SetHooks();
    CreateMainWindow(argc, argv);
    LoadProgramTexts(ProgramFolder + "Voxa.TX0");
    LoadMenuTexts(ProgramFolder + "Voxa.TXT");
    if (!MayRunHere()) return false;

    FinishInterruptedChanges();                       // the settings may be among them
    OpenParameterStore();
    const bool settingsFailed = ErrorCode > 0;
    TakeInstalledLanguage();
    BeginSessionLog();
    OpenScreen();
    PlaySoundEvent(SoundStart);
    PrepareDrawing();
    PrepareFonts();
    OpenMenus();
    CreateProjectFolder();
    CheckWorkData();
    if (settingsFailed) InfoBox("F: 04" + LineBreak + TextLines({4021, 4022}));
    TakeCommandLine(argc, argv);
    return true;
}

void RunSession()
{
    ShowDrawing();
    if (FileThere(NamedFile)) {                       // who names a file needs no advice where to begin
        OpenCommandLineFile(NamedFile);
        ShowDrawing();
    } else {
        constexpr int notFound = 49;
        if (!NamedFile.empty()) InfoBox(TextFromUtf8(SystemPath(NamedFile)) + LineBreak + GetProgramText(notFound));
        ReplaceMissingFontsOfDrawing();
        RunStartDialog();
    }
    ClearVectorClipboard();
    CheckInstallation();
    do RunMainLoop();
    while (!MayExit());
}

void ConfirmExit()
{
    WaitMouseRelease();
    ClearKeyBuffer();
    HideSoftCursor();
    CurrentCommand = CloseRequested || AskYesNoText(10) ? CommandExit : 0;
}

void ProgramExitProc()
{
    if (PlaySoundEvent(SoundEnd)) Delay(600);
    DeleteReliefCopies();
    if (SelectionParked) RestoreParkedSelection();    // else VekArZw.TMP holds scratch
    ReturnSelectionToLayer();
    LoadTextDefaults();
    StoreSettings();
    CloseComPort();
    CreateEmptyFile("RELAR0.BAK");
    DeletePLayersFrom(0);
    LogWithDateTime("Ende: ");
}

void CheckInstallation()
{
    constexpr struct { std::string_view file, label; } components[] = {
        {"*.HZE", "Font(s)"},
        {"Q7Help.TXT", "Hilfetexte"},
        {"Voxa.TX0", "Meldungen"},
        {"Voxa.TXT", "Menütexte"_t},
        {"Icons.txt", "ICONs"},
    };
    std::string list;
    bool complete = true;
    for (const auto& component : components) {
        const bool there = FileByteSize(ProgramFolder + std::string(component.file)) > 10;
        complete = complete && there;
        list += PadRight(PadRight('"' + std::string(component.file) + '"', 20) + ' ' + std::string(component.label), 40);
        list += there ? " :  1 = vorhanden\r\n" : " :  0 = fehlt\r\n";
    }
    if (complete) return;
    AlertSound();
    InfoBox(GetProgramText(5451).empty() ? "Files of the installation are missing." : TextLines({5451, 5452, 5453, 5454}));       // the texts may be one
    if (WriteWholeFile("FehlerDatei.TXT", TextToAnsi(list))) EditTextFile("FehlerDatei.TXT");
}
