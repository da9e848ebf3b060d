#include "pictures/photo/photo_cut_module.h"

#include <utility>

#include "documents/output_judge.h"
#include "edit/path_collection.h"
#include "formats/import_export.h"
#include "machining/zero_point.h"
#include "pictures/photo/hatch_cut.h"
#include "pictures/photo/line_cut.h"
#include "pictures/photo/photo_hatching.h"
#include "pictures/photo/photo_page.h"
#include "pictures/photo/raster_cut.h"
#include "pictures/photo/stone_blasting.h"
#include "post/control_programs.h"
#include "post/dialects.h"
#include "post/output_files.h"
#include "post/writer.h"
#include "relief/filters.h"
#include "relief/heights_and_boxes.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "relief/size_commands.h"
#include "relief/work_files.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/relief_wizard.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/correction_parameters.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/size_in_proportion.h"

namespace {

using T = TPhotoCutParams;
constexpr int PhotoPalette = GreyPalette, OtherResultPalette = GreyReversedPalette;
constexpr int CommandPhotoWizard = 1753, CommandHatchWizard = 1754, CommandHatchCut = 1790;

enum TPhotoResultKind { NoResult, RasterResult, DitherResult, HatchResult };
constinit TPhotoResultKind PhotoResultKind = NoResult;     // of the last way that succeeded

// --- the screen ---

// These set a kind and return the one before.
int SetPaletteKind(int kind)
{
    auto view = GetParam(ViewBlock);
    const int before = view.PaletteKind;
    view.PaletteKind = uint16_t(kind);
    PutParam(ViewBlock, view);
    return before;
}

int SetShadePalette(int kind)
{
    const int before = SetPaletteKind(kind);
    ApplyPaletteSetting();
    return before;
}

uint8_t SetReliefDisplay(uint8_t kind)
{
    auto settings = GetParam(NewReliefBlock);
    const auto before = std::exchange(settings.DisplayKind, kind);
    PutParam(NewReliefBlock, settings);
    return before;
}

void ShowPhotoScreen()
{
    RestoreMainScreenPicture(PhotoPage, "M5-RasterPhoto.gif");
    ZoomToRelief();
}

class TPhotoScreen {
public:
    explicit TPhotoScreen(int command = 0) : help(command)
    {
        PhotoResultKind = NoResult;
        EnterGraphicsSubMode();
        SetProjectionFlag(false);
        ClearWLayerFiles();
        CheckReliefFileSanity();
        EnsureFile(ReliefFileName);
        ErrorCode = IoErrorCode = 0;
        ShowPhotoScreen();
    }
    ~TPhotoScreen()
    {
        ClearProgressBox();
        CreateEmptyFile(SelectionFile);
        WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
        SetReliefDisplay(displayBefore);
        SetShadePalette(paletteBefore);
        LeaveGraphicsSubMode(-1);
    }

    void keepSettings() const                 // with the user's own display: a crash would leave this one in its place
    {
        const auto display = SetReliefDisplay(displayBefore);
        const int palette = SetPaletteKind(paletteBefore);
        KeepParams();
        SetReliefDisplay(display);
        SetPaletteKind(palette);
    }

private:
    const THelpAbout help;
    const TModuleScreen screen{ModuleRasterPhoto, ZoomButtons};
    const uint8_t displayBefore = SetReliefDisplay(ShownByHeight);
    const int paletteBefore = SetShadePalette(PhotoPalette);
};

enum TResultDisplay { ResultAsLines, ResultAsSurface, ResultLit };

bool HasPaths() { return ReliefFileHasData(ReliefFileName) && AnyLayerFileUsed(PathLayers3D); }

bool RequirePaths()
{
    if (!HasPaths()) ErrorBox(MessageNothingThere);
    return HasPaths();
}

void ShowPhotoResult(int display, int palette, bool byLaser = false)
{
    if (display == ResultAsLines) return RedrawView("", ModeStampTracks);
    ZoomToRelief();
    SetShadePalette(palette == OtherResultPalette ? palette : PhotoPalette);
    ShowPathsAsRelief(ReadVectorFile(WLayerFileName(0)), display == ResultLit, byLaser);
    SetShadePalette(PhotoPalette);
}

void ShowPhotoResultAgain()
{
    auto params = ReadPhotoParams();
    if (params.ResultDisplay != ResultLit) params.ResultDisplay = ResultAsSurface;
    StorePhotoParams(params);
    if (RequirePaths()) ShowPhotoResult(params.ResultDisplay, params.ResultPalette);
}

// Dots show as small squares: as wide as the tool they would run into each other.
void PhotoViewNavigation()
{
    constexpr int pathsFromThePlate = 36;
    if (!RequirePaths()) return;
    const auto setTrackFlags = [](uint8_t flags) {
        auto correction = GetParam(CorrectionBlock);
        const auto before = std::exchange(correction.LayerChoice1, flags);
        PutParam(CorrectionBlock, correction);
        return before;
    };
    TrackAsPointMarks = PhotoResultKind == RasterResult || PhotoResultKind == DitherResult;
    const auto trackFlags = setTrackFlags(0);
    RunViewNavigation("", pathsFromThePlate);
    setTrackFlags(trackFlags);
    TrackAsPointMarks = false;
}

// --- the steps from the picture to the machine ---

void KeepPathsWithFormerPhoto()               // undo brings back both
{
    if (AnyLayerFileUsed(PathLayers3D)) TakeUndoSnapshot(UndoPhotoPaths);
}

bool ImportPhoto()
{
    const auto picture = AskPictureFile();
    const TOneUndoStep step;
    if (!ImportPictureAsRelief(picture, ImportShallow)) return false;
    KeepPathsWithFormerPhoto();
    ClearWLayerFiles();                       // they would pass for those of this one
    auto params = ReadPhotoParams();
    const auto h = ReadCurrentReliefHeader();
    params.ProgramPicture = picture;
    params.ProgramWidth = float(h.Columns - 1) * h.SpacingX;
    params.ProgramHeight = float(h.Rows - 1) * h.SpacingY;
    StorePhotoParams(params);
    return true;
}

bool Machine(TPhotoResultKind kind, bool (*strategy)())
{
    ZoomToRelief();
    const bool done = strategy();
    RestoreButtonBar();
    ClearProgressBox();
    const auto params = ReadPhotoParams();
    if (!done) {
        ZoomToRelief();                       // without the preview of what didn't come about
        return false;
    }
    PhotoResultKind = kind;
    ShowPhotoResult(params.ResultDisplay, params.ResultPalette);
    return true;
}

bool MachineWithTool(TPhotoResultKind kind, bool (*strategy)())
{
    PreparePhotoTool();
    return Machine(kind, strategy);
}

bool CutRaster() { return Machine(RasterResult, [] { return RasterCutCommand(false); }); }
bool CutDither() { return Machine(DitherResult, [] { return RasterCutCommand(true); }); }
bool CutHatch() { return MachineWithTool(HatchResult, [] { return HatchCutCommand(HatchMilled); }); }
bool CutLayers() { return Machine(HatchResult, PhotoLayerHatching); }

bool CollectPaths()
{
    WriteLayersToVectorFile(SelectionFile, CollectPathLayers | CollectKeepsWorkArea);
    return ErrorCode == 0;
}

bool OutputPhotoPaths(bool withMenu)
{
    if (!RequirePaths() || !CollectPaths()) return false;
    const TWorkGoingOut work("photo " + ReliefChecksum());
    if (MayGoOut(SelectionFile)) withMenu ? RunExportMenu(SelectionFile) : RunFormat(CommandSave, SelectionFile);
    ShowPhotoScreen();
    return ErrorCode == 0;
}

void OutputAsSet()
{
    OutputPhotoPaths(PathOutputMode() != OutputAtOnce);
}

// --- the stored photo program: the last raster, of what the picture's file holds now. Only its first output asks for a name ---

void RunStoredPhotoProgram()
{
    constexpr int textNoPicture = 2357, textTooSmall = 2359;
    const auto params = ReadPhotoParams();
    if (params.ProgramPicture.str().empty()) return ErrorBox(textNoPicture);
    auto photo = PictureAsWorkGrid(params.ProgramPicture.str());
    if (photo.empty()) return;
    if (photo.columns() < 2 || photo.rows() < 2 || photo.header.RawMax - photo.header.RawMin < 2) return ErrorBox(textTooSmall);
    ScaleReliefHeader(photo.header, ScaleToSize, {params.ProgramWidth, params.ProgramHeight, 1});
    if (IsYes(params.ProgramInverts)) MirrorGrid(photo, InvertRelief);
    const TOneUndoStep step;
    if (!StorePictureRelief(std::move(photo), ReliefFileName)) return;
    KeepPathsWithFormerPhoto();
    DeleteTmrFilesWithRO();
    if (IsYes(params.ProgramFilters)) ApplyReliefFilter(FilterSmooth);
    SetPlateToRelief();
    ZoomToRelief();
    const bool done = ErrorCode == 0 && GenerateRasterCut(LoadPhoto(), params);
    ClearProgressBox();
    if (!done) return ZoomToRelief();
    PhotoResultKind = RasterResult;
    const TWorkGoingOut work("photo program " + params.ProgramPicture.str());
    if (CollectPaths()) ExportDinIsoToStoredFile(SelectionFile);
    ShowPhotoResult(params.ResultDisplay, params.ResultPalette);
}

void PhotoProgramOptionsDialog()
{
    auto params = ReadPhotoParams();
    if (EditSettings(params, 1976, {{3929, &T::ProgramInverts}, {1350, &T::ProgramFilters}})) StorePhotoParams(params);
}

// --- the wizards ---

bool ChoosePhotoStrategy()
{
    constexpr bool (*strategies[])() = {CutHatch, CutRaster, CutDither, CutLayers};
    constexpr int help = int(std::size(strategies)) + 1, helpTopic = 1766;
    TPopupMenuRecord menu{.X = WorkRight, .Y = WorkTop + 128, .Title = MenuTextOfCommand(9923), .DimBackground = false};
    menu.Entries = {{GetProgramText(3941), "_KREUZSCHRAFFUR"}, {MenuTextOfCommand(1763), "RasterCut"}, {MenuTextOfCommand(1764), "RasterCut"},
                    {MenuTextOfCommand(1765), "_PHOTOCUTSCHRAFF"}, {GetProgramText(1154), "HILFE_W", EntryBlue}};
    while (ShowPopupMenu(menu) == help) ShowHelpTopic(helpTopic);
    const THelpAbout about(menu.Chosen == 1 ? CommandHatchCut : THelpAbout::Now());
    return menu.Chosen > 0 && strategies[menu.Chosen - 1]();
}

TWizardStep RunPhotoStep(TWizardStep step, bool hatches)
{
    const int commandsOfSteps[] = {1755, 1741, 1738, hatches ? CommandHatchCut : 1763, 9926};
    const THelpAbout help(commandsOfSteps[step]);
    if (step == StepLoad) return ImportPhoto() ? StepFilter : StepLoad;
    if (step == StepOutput) return OutputPhotoPaths(true) ? StepLoad : HasPaths() ? StepOutput : StepMachine;
    if (!ReliefFileHasData(ReliefFileName)) return StepLoad;
    if (step == StepMachine) return (hatches ? CutHatch() : ChoosePhotoStrategy()) ? StepOutput : StepMachine;
    if (step == StepFilter) ReliefFilterMenu();
    else ReliefMirrorRotateMenu();
    return TWizardStep(step + 1);
}

void RunPhotoWizard(int command)
{
    constexpr int textEnd = 601, textEndNavigator = 1687;
    const bool hatches = command == CommandHatchWizard;
    TPopupMenuRecord menu{.Title = hatches ? MenuTextOfCommand(command) : ProductName(), .PictureName = "RasterCut0", .PictureWidth = 86, .PictureHeight = 111};
    menu.Entries = {{MenuTextOfCommand(1755), "IMPORT"}, {MenuTextOfCommand(1741), "RelFiltern"}, {MenuTextOfCommand(1738), "Spiegeln"},
                    hatches ? TPopupMenuEntry{GetProgramText(3941), "_KREUZSCHRAFFUR"} : TPopupMenuEntry{MenuTextOfCommand(9923), "RasterCut"},
                    {MenuTextOfCommand(9926), "ExportFr"}};
    RunNavigator(menu, command, [=](TWizardStep step) { return RunPhotoStep(step, hatches); }, hatches ? textEnd : textEndNavigator);
}

// --- the module ---

constexpr struct TCommand { int number; void (*run)(); } Commands[] = {
    {632, UndoRelief},
    {636, [] { StepInReliefHistory(true); }},
    {944, [] { OpenToolLibrary(CurrentLayer, ToolPagePlain); }},
    {945, [] { OpenToolLibrary(CurrentLayer, ToolPagePlain); }},
    {1091, [] { RunCommand(1091); }},
    {1092, [] { RunCommand(CommandSettings); ShowPhotoScreen(); }},
    {1101, [] { RunViewNavigation("", ModeRelief); }},
    {1102, RedrawRelief},
    {1104, PhotoViewNavigation},
    {1105, ShowPlateWithRelief},
    {1106, [] { ZoomOut("", ModeRelief); }},
    {1107, [] { ZoomWindow("", ModeRelief); }},
    {1111, ZoomToRelief},
    {1114, [] { ZoomChoiceMenu("", ModeRelief); }},
    {1702, UndoRelief},
    {1703, RunStoredPhotoProgram},
    {1704, PhotoProgramOptionsDialog},
    {1705, ShowPhotoResultAgain},
    {1738, [] { ReliefMirrorRotateMenu(); ZoomToRelief(); }},
    {1740, [] { ReliefScaleMenu(); ZoomToRelief(); }},
    {1741, ReliefFilterMenu},
    {1750, ShowReliefInfoWindow},
    {CommandPhotoWizard, [] { RunPhotoWizard(CommandPhotoWizard); }},
    {CommandHatchWizard, [] { RunPhotoWizard(CommandHatchWizard); }},
    {1755, [] { ImportPhoto(); }},
    {1762, ReliefLimitsMenu},
    {1763, [] { CutRaster(); }},
    {1764, [] { CutDither(); }},
    {1765, [] { CutLayers(); }},
    {CommandHatchCut, [] { CutHatch(); }},
    {1793, [] { MachineWithTool(DitherResult, DitherPictureCommand); }},
    {1798, [] { MachineWithTool(HatchResult, LineCutCommand); }},
    {3095, SaveToolLibrary},
    {3096, [] { LoadToolLibrary(); }},
    {3123, [] { if (RequirePaths()) CopyLayerInto(PathLayers3D); ShowPhotoScreen(); }},
    {3191, ChooseControlProgram},
    {7901, [] { RunCommand(CommandProgramHelp); }},
    {7940, OpenEditionHelp},
    {9926, OutputAsSet},
    {9927, OutputAsSet},
};

void RunPhotoCommand(int number)
{
    RestoreButtonBar();
    const auto* command = std::ranges::find(Commands, number, &TCommand::number);
    if (command != std::end(Commands)) command->run();
}

// --- the jobs ---

// As the current relief, 1 mm high.
bool LoadPhotoPicture()
{
    const auto picture = AskPictureFile();
    auto photo = picture.empty() ? TReliefGrid{} : PictureAsWorkGrid(picture);
    if (photo.empty()) return false;
    const auto box = ReliefHeaderBox(photo.header, false);
    TReliefSize size{box.max.x - box.min.x, box.max.y - box.min.y, 1};
    RedrawToExtents("", FlatExtents(box), ModeEmpty);
    DrawWorkGrid(photo);                      // the relief at hand stays until the size is confirmed
    if (!AskSizeInProportion(size.x, size.y)) return false;
    ScaleReliefHeader(photo.header, ScaleToSize, size);
    if (!StorePictureRelief(std::move(photo), ReliefFileName)) return false;
    DeleteTmrFilesWithRO();
    ZoomToRelief();
    return true;
}

bool AskForProgram()
{
    ClearProgressBox();
    const bool wanted = AskYesNoTwoLines(GetProgramText(2214), GetProgramText(3926));
    ErrorCode = 0;                            // an Esc that only closed a form before has set it
    return wanted;
}

}  // namespace

void RunPhotoCutModule(bool withHatchWizard)
{
    if (withHatchWizard && !SelectionParked) CreateEmptyFile(ParkedFile);      // the relief's boundary belongs to another job
    const TPhotoScreen screen;
    if (withHatchWizard) RunPhotoWizard(CommandHatchWizard);
    RunModuleLoop({
        .prepare = [] { CursorKind = DefaultCursorKind = CursorArrow | CursorTemporary; },
        .run = RunPhotoCommand,
        .keepSettings = [&] { screen.keepSettings(); },
    });
}

void RunPhotoHatchJob(int command)
{
    constexpr struct TJob { int command; THatchMode mode; int dialect; } jobs[] = {
        {1791, HatchEngraved, 107}, {1794, HatchEngraved, 111}, {1795, HatchLasered, 107}, {1796, HatchEngraved, 117}, {1797, HatchLasered, 117},
    };
    const auto* job = std::ranges::find(jobs, command, &TJob::command);
    if (job == std::end(jobs)) return;
    const TPhotoScreen screen(command);
    if (!LoadPhotoPicture() || !HatchCutCommand(job->mode) || !CollectPaths()) return;
    ShowPhotoResult(ResultAsSurface, OtherResultPalette, true);
    ChooseMachiningZeroPoint(SelectionFile);
    if (AskForProgram()) ExportDinIso(SelectionFile, job->dialect);
}

void RunStoneBlastingJob()
{
    constexpr int command = 1792, blasterDialect = 58;
    constexpr float atFirstPoint = -9999.999f;
    const TPhotoScreen screen(command);
    if (!LoadPhotoPicture() || !StoneBlastingCommand() || !CollectPaths() || !AskForProgram()) return;
    const auto setStart = [](float x, float y) {
        auto settings = ReadDinIsoSettings();
        settings.StartX = x;
        settings.StartY = y;
        StoreDinIsoSettings(settings);
    };
    const auto before = ReadDinIsoSettings();
    setStart(atFirstPoint, atFirstPoint);
    ExportDinIso(SelectionFile, blasterDialect);
    setStart(before.StartX, before.StartY);   // other controllers would travel there
}
