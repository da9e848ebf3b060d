#include "pictures/scan_files.h"

#include <algorithm>

#include "pictures/scan_raster.h"
#include "platform/clipboard.h"
#include "platform/picture.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"

namespace {

bool StoreInk(int width, int height, auto isInk)
{
    constexpr int tooLarge = 65, sizeIsCut = 3277;
    if (std::max(width, height) > LongestScanSide) InfoBox(TextLines({tooLarge, sizeIsCut}));
    width = std::min(width, LongestScanSide);
    TBitRaster raster(width, std::min(height, LongestScanSide));
    for (int y = 0; y < raster.Height(); y++)
        for (int x = 0; x < width; x++)
            if (isInk(x, y)) raster.Set(x, y);
    return StoreScanRaster(raster);
}

// The lines of such a file are whole bytes, and often more of them than the picture needs.
int PcxLineWidth(std::string_view file)       // 0: it is no PCX file
{
    constexpr size_t bytesOfLine = 66;
    if (UpperCaseGerman(ExtractFilePart(file, 'E')) != ".PCX") return 0;
    const auto bytes = ReadWholeFile(file);
    return bytes.size() < bytesOfLine + 2 ? 0 : 8 * (uint8_t(bytes[bytesOfLine]) | uint8_t(bytes[bytesOfLine + 1]) << 8);
}

}  // namespace

bool LoadScanPicture(std::string_view file)
{
    constexpr int unreadable = 26, needsBlackAndWhite = 4750;
    constexpr int smallestSide = 5;           // the views take less for no picture at all
    const auto picture = LoadScannedPicture(file);
    if (picture.bits != 1 || std::min(picture.width, picture.height) < smallestSide) {
        ErrorBoxText(GetProgramText(unreadable) + (picture.bits > 1 ? "\r\n" + GetProgramText(needsBlackAndWhite) : ""));
        return false;
    }
    constexpr uint8_t black = 0;
    const auto isInk = [&](int x, int y) { return x < picture.width && picture.pixels[size_t(y) * size_t(picture.width) + size_t(x)] == black; };
    return StoreInk(std::max(picture.width, PcxLineWidth(file)), picture.height, isInk);
}

bool ClipboardBitmapToScan()
{
    const auto picture = ClipboardPicture();
    constexpr uint32_t color = 0xFFFFFF;
    return !picture.Empty() && StoreInk(picture.Width(), picture.Height(), [&](int x, int y) { return (picture.Row(y)[x] & color) == 0; });
}

bool SaveScanAsPcx(std::string_view file, const TBitRaster& raster)
{
    return WriteWholeFile(file, BlackAndWhitePcx(raster.Bytes(), raster.RowBytes()));
}

bool LoadScanPictureCommand()
{
    constexpr int scanFiles = 8;
    const auto file = ChooseFileInKeptFolder(PictureFolderBlock, "", scanFiles, OpenExisting);
    return !file.empty() && LoadScanPicture(file);
}

void SaveScanAsPcxCommand()
{
    constexpr int pcxFiles = 7;
    const auto file = ChooseFileInKeptFolder(PictureFolderBlock, ".PCX", pcxFiles, SaveAs);
    if (file.empty()) return;
    if (const auto raster = ReadScanRaster(); raster.Height() > 0) SaveScanAsPcx(file, raster);
}
