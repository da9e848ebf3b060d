#include "relief/picture_to_relief.h"

#include "platform/picture.h"
#include "relief/heights_and_boxes.h"
#include "relief/picture_converter.h"
#include "relief/relief_drawing.h"
#include "relief/scaling_and_cropping.h"
#include "relief/work_files.h"
#include "services/byte_reader.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "ui/pictures.h"

namespace {

constexpr int TextUnreadable = 26, TextTooLarge = 65, TextUnreadableTiff = 4019;
constexpr float Inch = 25.4f, ZOfIndex = 0.01f;

// --- how large a pixel is, in millimetres ---

struct TPixelSize { float x = 1, y = 1; };

TPixelSize BmpPixelSize(std::string_view file, const TPicture& picture)
{
    constexpr size_t resolutionAt = 38;
    constexpr float largest = 10000;
    const auto bytes = ReadWholeFile(file);
    TByteReader in{bytes, std::min(resolutionAt, bytes.size())};
    const auto next = [&] { return 1000 / float(std::max(Read<int32_t>(in), 1)); };
    TPixelSize size{next(), next()};
    while (float(picture.width) * size.x > largest || float(picture.height) * size.y > largest) size = {size.x / 10, size.y / 10};
    return size;
}

TPixelSize GifPixelSize(std::string_view, const TPicture& picture)
{
    const float size = 100 / float(std::max({picture.width - 1, picture.height - 1, 1}));
    return {size, size};
}

TPixelSize JpegPixelSize(std::string_view file, const TPicture&)
{
    constexpr int marker = 0xFF, jfif = 0xE0, pictureData = 0xDA;
    const auto bytes = ReadWholeFile(file);
    const auto byte = [&](size_t at) { return at < bytes.size() ? uint8_t(bytes[at]) : 0; };
    const auto word = [&](size_t at) { return byte(at) << 8 | byte(at + 1); };
    for (size_t at = 2; at < bytes.size();) {
        if (byte(at) != marker || byte(at + 1) == marker) {
            at++;
            continue;
        }
        if (byte(at + 1) == pictureData) break;
        const auto across = float(word(at + 12)), down = float(word(at + 14));
        if (byte(at + 1) == jfif && across > Inch && down > Inch) return {Inch / across, Inch / down};
        at += 2 + size_t(word(at + 2));
    }
    return {Inch / 72, Inch / 72};
}

TPixelSize SizeByResolution(const TPicture& picture, float without)
{
    const TPixelSize size{Inch / picture.dotsPerInch, Inch / picture.dotsPerInchY};
    return std::isnormal(size.x) && std::isnormal(size.y) && size.x > 0 && size.y > 0 ? size : TPixelSize{without, without};
}

// Some programs write the size in pixels there, which would make every picture a square.
TPixelSize PcxPixelSize(std::string_view, const TPicture& picture)
{
    const bool namesPixels = picture.width != picture.height && picture.dotsPerInch == float(picture.width) && picture.dotsPerInchY == float(picture.height);
    return namesPixels ? TPixelSize{} : SizeByResolution(picture, 1);
}

TPixelSize TiffPixelSize(std::string_view, const TPicture& picture) { return SizeByResolution(picture, 0.05f); }

// --- how high it is ---

struct THeights {
    std::vector<int16_t> cells;               // from the top
    float zFactor;
};

// White is 5.1 mm high, however fine the steps are. What is transparent counts as white.
THeights HeightsByGrey(const TPicture& picture)
{
    auto cells = BitmapToGreyRows(picture.bits == 32 ? PictureOf(CanvasOf(picture)) : picture, true).values;
    const bool hundredths = std::ranges::max(cells) > 255;
    return {std::move(cells), hundredths ? 0.0002f : 0.02f};
}

bool HasGreys(const TPicture& picture) { return std::ranges::all_of(picture.palette, [](uint32_t color) { return color == (color & 255) * 0x010101; }); }
bool IsRamp(const TPicture& picture) { return std::ranges::is_sorted(picture.palette) || std::ranges::is_sorted(picture.palette, std::greater()); }

// The number of a colour is a height, whatever the colour. Only greys in a mixed order, as other programs list them, mean themselves.
THeights HeightsByIndex(const TPicture& picture)
{
    if (picture.bits > 8 || (picture.bits == 8 && HasGreys(picture) && !IsRamp(picture))) return HeightsByGrey(picture);
    return {{picture.pixels.begin(), picture.pixels.end()}, ZOfIndex};
}

// Grey ones are height maps: their samples count as they are.
THeights HeightsOfTiff(const TPicture& picture)
{
    if (picture.bits != 16) return picture.bits == 8 && HasGreys(picture) ? HeightsByIndex(picture) : HeightsByGrey(picture);
    THeights heights{{}, 0.0001f};
    for (size_t i = 0; i + 1 < picture.pixels.size(); i += 2) heights.cells.push_back(int16_t(((picture.pixels[i] | picture.pixels[i + 1] << 8) - 32768) / 2));
    return heights;
}

// --- what else its header says ---

void NameByFile(TReliefHeader& header, const TFileName& name) { header.Name = name.base + name.extension; }
void NameByBase(TReliefHeader& header, const TFileName& name) { header.Name = name.base; }

void MarkAsPcx(TReliefHeader& header, const TFileName& name)
{
    header.Name = "PCX";
    header.ShortName = name.base;
    SetRawRange(header, 0, header.RawMax);     // its tones count from black, whether it has any or not
}

struct TPictureKind {
    std::string_view extension;
    TPixelSize (*pixelSize)(std::string_view file, const TPicture& picture);
    THeights (*heights)(const TPicture& picture);
    void (*label)(TReliefHeader& header, const TFileName& name) = NameByFile;
    int whenTorn = TextUnreadable, whenForeign = TextUnreadable;
};
constexpr TPictureKind Kinds[] = {
    {".BMP", BmpPixelSize, HeightsByGrey},
    {".GIF", GifPixelSize, HeightsByGrey},
    {".JPEG", JpegPixelSize, HeightsByGrey},
    {".JPG", JpegPixelSize, HeightsByGrey},
    {".PCX", PcxPixelSize, HeightsByIndex, MarkAsPcx, MessageUnreadable},
    {".TIF", TiffPixelSize, HeightsOfTiff, NameByBase, TextUnreadable, TextUnreadableTiff},
    {".TIFF", TiffPixelSize, HeightsOfTiff, NameByBase, TextUnreadable, TextUnreadableTiff},
};

TReliefGrid Refused(int text)
{
    ErrorBox(text);
    Fail(ErrorAborted);
    return {};
}

TReliefGrid GridOfPicture(std::string_view file, const TPictureKind& kind)
{
    const bool converted = kind.extension.starts_with(".TIF") && ImageConvertPresent();
    const auto picture = converted ? TiffViaConverter(file) : LoadPicture(file);
    if (picture.bits == 0) return Refused(picture.torn || converted ? kind.whenTorn : kind.whenForeign);
    if (std::max(picture.width, picture.height) > MostCellsOfSide) return Refused(TextTooLarge);
    const auto size = kind.pixelSize(file, picture);
    auto heights = kind.heights(picture);
    TReliefGrid grid{InitReliefHeader({.rows = picture.height, .columns = picture.width, .spacingX = size.x, .spacingY = size.y, .zFactor = heights.zFactor}),
                     std::move(heights.cells)};
    ReverseRows(grid);
    UpdateGridRange(grid);
    if (grid.header.RawMin == grid.header.RawMax) SetRawRange(grid.header, std::min(0, +grid.header.RawMax), grid.header.RawMax);   // white is not black
    kind.label(grid.header, SplitFileName(file));
    return grid;
}

}  // namespace

TReliefGrid PictureAsWorkGrid(std::string_view file)
{
    const auto* kind = std::ranges::find(Kinds, UpperCaseGerman(SplitFileName(file).extension), &TPictureKind::extension);
    return kind == std::end(Kinds) ? Refused(TextUnreadable) : GridOfPicture(file, *kind);
}

bool StorePictureRelief(TReliefGrid grid, std::string_view reliefFile)
{
    if (grid.empty()) return false;
    ErrorCode = 0;
    const int black = grid.header.RawMin;
    if (!(reliefFile == ReliefFileName ? ReplaceRelief(grid) : SaveWorkGrid(grid, reliefFile))) return false;
    if (black >= grid.header.RawMin) return true;
    SetRawRange(grid.header, black, grid.header.RawMax);
    return WriteReliefHeaderTo(reliefFile, grid.header);
}

bool PictureToRelief(std::string_view picture, std::string_view reliefFile) { return StorePictureRelief(PictureAsWorkGrid(picture), reliefFile); }

bool ImportPictureAsRelief(std::string_view picture, int mode)
{
    constexpr float shallow = 0.5f;
    if (picture.empty() || !PictureToRelief(picture, ReliefFileName)) return false;
    DeleteTmrFilesWithRO();
    if (mode == ImportShallow) SetReliefHeightRange(shallow);
    ZoomToRelief();
    ScaleReliefCommand(ScaleToSize);
    return true;
}

bool ImportPictureCommand(int mode) { return ImportPictureAsRelief(AskPictureFile(), mode); }

std::string AskPictureFile(int kind, std::string_view extension, TFileDialogMode mode)
{
    auto file = RunFileDialog(GetParam(PictureFolderBlock).str(), extension, kind, mode);
    if (!file.empty()) PutParam(PictureFolderBlock, TText<255>(ExtractFileFolder(file)));
    return file;
}
