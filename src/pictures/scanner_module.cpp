#include "pictures/scanner_module.h"

#include <algorithm>

#include "pictures/raster_passes.h"
#include "pictures/scan_files.h"
#include "pictures/scan_retouching.h"
#include "pictures/scan_view.h"
#include "pictures/tracing/vectorise.h"
#include "platform/clipboard.h"
#include "platform/files.h"
#include "platform/picture.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "screen/settings_menu.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr std::string_view ScannedFiles[] = {"Scanned.PCX", "Scanned.BMP", "Scanned.TIF"};      // where that program may leave its picture

void ShowScanInfo()
{
    constexpr int size = 4753, noPicture = 279, resolution = 292, layer = 136;
    const auto settings = LoadScanSettings();
    ShowInfoPairs({
        {GetProgramText(size), ScanRasterPresent() ? IntToText(settings.ScanWidth) + " x " + IntToText(settings.ScanHeight) : GetProgramText(noPicture)},
        {GetProgramText(resolution), IntToText(settings.ScanResolution)},
        {GetProgramText(layer), IntToText(CurrentLayer)},
    });
}

// --- the scanner's own program -------------------------------------------------------------------

// A picture that was on the clipboard before isn't the scan.
bool Scan(const std::string& program)
{
    constexpr int textNothingCame = 7700;
    for (const auto file : ScannedFiles) DeleteFileIfThere(file);
    const auto pasted = PictureOf(ClipboardPicture()).pixels;
    if (!RunProgram({SystemPath(program)}, true)) return false;
    if (PictureOf(ClipboardPicture()).pixels != pasted && ClipboardBitmapToScan()) return true;
    const auto* file = std::ranges::find_if(ScannedFiles, FileThere);
    if (file != std::end(ScannedFiles)) return LoadScanPicture(*file);
    InfoBox(GetProgramText(textNothingCame));
    return false;
}

bool ChooseScannerProgram()
{
    constexpr int anyFile = 10;
    const auto program = RunFileDialog(GetParam(ScannerProgramBlock).str(), "", anyFile, OpenExisting);
    if (!program.empty()) PutParam(ScannerProgramBlock, TText<255>(program));
    return false;
}

void ScannerMenu()
{
    constexpr int paste = 1919, choose = 6450;
    constexpr size_t longestPath = 49;
    if (!FileThere(GetParam(ScannerProgramBlock).str())) PutParam(ScannerProgramBlock, TText<255>());
    const auto program = GetParam(ScannerProgramBlock).str();

    auto menu = MenuAtCursor("Scanner");
    menu.HintLines = {GetProgramText(2218), GetProgramText(2219)};
    SetPopupPicture("ScannerLogo", 50, 38, menu);
    std::vector<std::function<bool()>> actions;           // true: there is a new picture
    const auto add = [&](const std::string& text, const char* icon, std::function<bool()> action) {
        menu.Entries.push_back({text, icon});
        actions.push_back(std::move(action));
    };
    if (!ClipboardPicture().Empty()) add(GetProgramText(paste), "Einfuegen", ClipboardBitmapToScan);
    if (!program.empty()) add(program.substr(program.size() - std::min(program.size(), longestPath)), "SCANNER", [&] { return Scan(program); });
    add(GetProgramText(choose), "SPEICHE", ChooseScannerProgram);
    const int chosen = ShowPopupMenu(menu);
    if (chosen > 0 && actions[chosen - 1]()) FitScanToView();
}

// --- the commands --------------------------------------------------------------------------------

constexpr bool NeedsPicture = true;
constexpr struct TCommand { int number; void (*run)(); bool needsPicture = false; } Commands[] = {
    {1092, [] { ColorSettingsMenu(); }},
    {1102, RedrawScanView},
    {1105, FitScanToView},
    {1106, [] { ZoomOut("", ModeScan); }},
    {1107, [] { ZoomWindow("", ModeScan); }},
    {1111, FitScanToView},
    {7926, [] { ChooseLayers(false); RedrawToExtents(CurrentLayerFile(), PlateExtents, ModeFile); }},
    {7927, [] { SelectLayerInBar(); RedrawScanView(); }},
    {8002, [] { if (VectoriseMenu(VectoriseOutlines)) CurrentCommand = CommandLeaveModule; }},
    {8003, [] { if (VectoriseMenu(VectoriseLines)) CurrentCommand = CommandLeaveModule; }},
    {8201, [] { if (LoadScanPictureCommand()) FitScanToView(); }},
    {8202, ScannerMenu},
    {8203, SaveScanAsPcxCommand, NeedsPicture},
    {8205, [] { ScanPassCommand(ErodeScanRaster); }, NeedsPicture},
    {8206, [] { ScanPassCommand(ThinScanRasterPass); }, NeedsPicture},
    {8207, [] { ScanPassCommand(MarkScanEdgePixels); }, NeedsPicture},
    {8210, ScanPixelPen, NeedsPicture},
    {8211, [] { ScanRectangleCommand(InkSet); }, NeedsPicture},
    {8212, [] { ScanRectangleCommand(InkClear); }, NeedsPicture},
    {8213, ScanCrop, NeedsPicture},
    {8214, ScanInvertCommand, NeedsPicture},
    {8215, [] { ScanPassCommand(DilateScanRaster); }, NeedsPicture},
    {8217, ScanSmoothingMenu, NeedsPicture},
    {8218, [] { ScanPolygonMaskCommand(InkClear); }, NeedsPicture},
    {8219, [] { ScanPolygonMaskCommand(InkSet); }, NeedsPicture},
    {8220, [] { ScanPolygonMaskCommand(InkInvert); }, NeedsPicture},
    {8221, SkeletonizeScanCommand, NeedsPicture},
};

void RunScannerCommand(int number)
{
    const auto* command = std::ranges::find(Commands, number, &TCommand::number);
    if (command == std::end(Commands)) return;
    if (command->needsPicture && !ScanRasterPresent()) return InfoBox(GetProgramText(MessageNothingThere));
    if (command->needsPicture && GraphicMode != ModeScan) FitScanToView();        // a layer was looked at
    command->run();
}

}  // namespace

void RunScannerModule()
{
    const TModuleScreen screen(ModuleScanner, ViewButtons);
    RestoreMainScreenPicture(ScannerPage, "M6-Scanner.gif");
    FitScanToView();
    ShowScanInfo();
    const auto prepare = [] {
        HideSoftCursor();
        CursorKind = DefaultCursorKind = CursorCross;
    };
    RunModuleLoop({.prepare = prepare, .run = RunScannerCommand});
    LastZoomExtents = UnionExtents(ScanWorldBox(), PlateExtents);         // for the drawing, which shows next
}
