#include "relief/background_picture.h"

#include <cmath>
#include <string>

#include "relief/heights_and_boxes.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_formats.h"
#include "relief/scaling_and_cropping.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/relief_header.h"
#include "services/whole_files.h"
#include "store/extents.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/packed_relief.h"
#include "ui/palettes.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr std::string_view PictureFile = "Hintergr.TMH", NewPictureFile = "HgNeu.TMR";      // kept as a relief

bool HoldsRelief(std::string_view file) { return FileByteSize(file) > int64_t(sizeof(TReliefHeader)); }

struct TBackground { uint8_t flag; int text; const char* icon; bool there; };

bool IsReliefName(std::string_view extension) { return extension == ".HRL" || extension == ".HRP"; }

bool ConvertPicture(const std::string& file, const std::string& extension)
{
    DeleteFileIfThere(NewPictureFile);
    if (IsReliefName(extension) && ReadReliefOrComplain(file).empty()) return false;
    const bool converted = extension == ".HRL" ? CopyFileBytes(file, NewPictureFile)
                         : extension == ".HRP" ? ReadHrpRelief(file, NewPictureFile)
                                               : PictureToRelief(file, NewPictureFile);
    if (converted && HoldsRelief(NewPictureFile)) return true;
    DeleteFileIfThere(NewPictureFile);
    return false;
}

// A GIF knows only its pixels, so the user says how large the picture is.
void AskSize(std::string_view file)
{
    const auto size = AskReliefSize(ScaleToSize, ReliefFileExtents(file, false));
    if (!size) return;
    auto header = ReadReliefHeader(file);
    ScaleReliefHeader(header, ScaleToSize, *size);
    WriteReliefHeaderTo(file, header);
}

void StoreBackground()
{
    auto settings = GetParam(ViewBlock);
    settings.DisplayFlags = DisplayFlags;
    settings.PictureContrast = int16_t(PictureContrast);
    PutParam(ViewBlock, settings);
}

void ShowBackground(int flag)          // one of them, or 0
{
    constexpr int backgrounds = DisplayRelief | DisplayScan | DisplayPicture;
    DisplayFlags = uint8_t((DisplayFlags & ~backgrounds) | flag);
    StoreBackground();
}

}  // namespace

bool LoadBackgroundPicture()
{
    constexpr int pictures = 16;
    auto folder = GetParam(PictureFolderBlock);
    const auto file = RunFileDialog(std::string_view(folder), "", pictures, OpenExisting);
    if (file.empty()) return false;
    folder = ExtractFileFolder(file);
    PutParam(PictureFolderBlock, folder);

    const auto extension = ExtractFilePart(file, 'E');
    if (!ConvertPicture(file, extension)) return false;
    if (extension == ".GIF") AskSize(NewPictureFile);
    if (!RenameFileLogged(NewPictureFile, PictureFile)) return false;
    if (!IsReliefName(extension)) ZoomToExtents(FlatExtents(ReliefFileExtents(PictureFile, false)));
    ShowBackground(DisplayPicture);
    return true;
}

void BackgroundSettingsDialog()
{
    struct TShading { int Contrast; bool Inverted; } shading{std::abs(PictureContrast), PictureContrast < 0};
    if (!EditSettings(shading, 2028, {{3889, &TShading::Contrast, Row::Whole(1, 10, 2)}, {3890, &TShading::Inverted}})) return;
    PictureContrast = shading.Inverted ? -shading.Contrast : shading.Contrast;
    StoreBackground();
}

void RunBackgroundPicture()
{
    constexpr int stateShown = 1, stateThere = 2, stateMissing = MenuUnavailable, loads = 4, sets = 5;
    const bool shades = PaletteSize >= 31;
    const TBackground shown[] = {
        {DisplayPicture, 2164, "RasterCut", shades && HoldsRelief(PictureFile)},
        {DisplayRelief, 2029, "Relief", shades && HoldsRelief("RELAR0.TMR")},
        {DisplayScan, 2030, "Scanner", FileByteSize("Scan0.TMP") > 4},
    };
    const bool none = std::ranges::none_of(shown, &TBackground::there);
    auto menu = MenuAtCursor(2028);
    for (const auto& [flag, text, icon, there] : shown)
        menu.Entries.push_back({GetProgramText(text), icon, !there ? stateMissing : DisplayFlags & flag ? stateShown : stateThere});
    if (none) menu.Entries[0].State = stateThere;     // it loads one
    menu.Entries.push_back({GetProgramText(2520), "HGRLADEN"});
    menu.Entries.push_back({GetProgramText(3891), "TEXEDIT"});

    int chosen = ShowPopupMenu(menu);
    if (chosen < 1) return;
    if (chosen == 1 && none) chosen = loads;
    if (chosen == loads) LoadBackgroundPicture();
    else if (chosen == sets) BackgroundSettingsDialog();
    else ShowBackground(~DisplayFlags & shown[chosen - 1].flag);
}
