#include "ui/pictures.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/files.h"
#include "services/byte_reader.h"
#include "services/session_log.h"
#include "services/whole_files.h"
#include "ui/drawing.h"

constinit TGreyWeights GreyWeights;

namespace {

constexpr int ErrorPictureFormat = 200, ErrorPictureNotWritten = 102;

}  // namespace

// --- grey levels ---------------------------------------------------------------------------------

void ResetGreyWeights() { GreyWeights = {}; }

namespace {

// The others fill up to 1 in the ratio they had; beside a weight of 1, which left them none, in that of their defaults.
void SetWeight(float TGreyWeights::*changed, float TGreyWeights::*first, float TGreyWeights::*second, float weight)
{
    constexpr TGreyWeights defaults;
    weight = std::clamp(weight, 0.0f, 1.0f);
    const TGreyWeights& ratio = GreyWeights.*first + GreyWeights.*second > 0 ? GreyWeights : defaults;
    const float part = ratio.*first / (ratio.*first + ratio.*second);
    GreyWeights.*changed = weight;
    GreyWeights.*first = (1 - weight) * part;
    GreyWeights.*second = (1 - weight) * (1 - part);
}

float WeightedSum(int red, int green, int blue)
{
    return float(blue) * GreyWeights.blue + float(green) * GreyWeights.green + float(red) * GreyWeights.red;
}

}  // namespace

void SetRedWeight(float weight) { SetWeight(&TGreyWeights::red, &TGreyWeights::green, &TGreyWeights::blue, weight); }
void SetGreenWeight(float weight) { SetWeight(&TGreyWeights::green, &TGreyWeights::red, &TGreyWeights::blue, weight); }
void SetBlueWeight(float weight) { SetWeight(&TGreyWeights::blue, &TGreyWeights::red, &TGreyWeights::green, weight); }
int GreyOfRGB(int red, int green, int blue) { return int(WeightedSum(red, green, blue) + 0.001f); }         // 255 stays 255
int GreyOfRGB100(int red, int green, int blue) { return int(WeightedSum(red, green, blue) * 100 + 0.1f); }

namespace {

TPixelRows EmptyRows(const Picture& picture)
{
    TPixelRows rows{.width = picture.width, .height = picture.height};
    rows.values.reserve(size_t(picture.width) * size_t(picture.height));
    return rows;
}

void AddTrueColors(TPixelRows& rows, const Picture& picture, int (*greyOf)(int, int, int))
{
    const size_t step = size_t(picture.bits / 8);
    for (size_t i = 0; i + step <= picture.pixels.size(); i += step)
        rows.values.push_back(int16_t(step == 2 ? picture.pixels[i + 1] : greyOf(picture.pixels[i], picture.pixels[i + 1], picture.pixels[i + 2])));
}

}  // namespace

TPixelRows BitmapToGreyRows(const Picture& picture, bool hundredths)
{
    TPixelRows rows;
    if (picture.bits == 32) Fail(ErrorPictureFormat);
    else if (picture.bits > 8) AddTrueColors(rows = EmptyRows(picture), picture, hundredths && picture.bits == 24 ? GreyOfRGB100 : GreyOfRGB);
    else if (picture.bits > 0) {
        rows = EmptyRows(picture);
        std::array<int16_t, 256> greys{};
        for (size_t i = 0; i < std::min<size_t>(picture.palette.size(), 256); i++) {
            const uint32_t color = picture.palette[i];
            greys[i] = int16_t(picture.bits == 1 ? int(i) * 255 : GreyOfRGB(color >> 16 & 255, color >> 8 & 255, color & 255));
        }
        for (const uint8_t index : picture.pixels) rows.values.push_back(greys[index]);
    }
    ResetGreyWeights();
    return rows;
}

TPixelRows BitmapToPixelRows(const Picture& picture)
{
    if (picture.bits == 0) return {};
    TPixelRows rows = EmptyRows(picture);
    if (picture.bits > 8) AddTrueColors(rows, picture, GreyOfRGB);
    else for (const uint8_t index : picture.pixels) rows.values.push_back(int16_t(picture.bits == 1 ? index * 255 : index));
    if (picture.bits == 8) for (const uint32_t color : picture.palette) rows.palette.push_back(SwapRedBlue(color));
    return rows;
}

TPixelRows PictureFileToGreyRows(std::string_view file, bool hundredths) { return BitmapToGreyRows(LoadPicture(file), hundredths); }
TPixelRows PictureFileToPixelRows(std::string_view file) { return BitmapToPixelRows(LoadPicture(file)); }

// --- files ---------------------------------------------------------------------------------------

bool ConvertPictureFile(std::string_view from, std::string_view to, int quality) { return SavePicture(to, LoadPicture(from), quality); }

bool SaveDrawingBitmap(std::string_view file, int quality, const Canvas& bitmap)
{
    return SaveCanvas(file, bitmap, quality) || Fail(ErrorPictureNotWritten);
}

namespace {

struct TArchiveEntry {
    std::string name;
    int32_t offset = 0;
};

TArchiveEntry ReadArchiveEntry(TByteReader& in)
{
    constexpr size_t nameSize = 40;            // a length and its characters
    const std::string_view name = ReadBytes(in, nameSize);
    const size_t length = name.empty() ? 0 : std::min<size_t>(uint8_t(name[0]), nameSize - 1);
    const int32_t offset = Read<int32_t>(in);
    return {std::string(name.substr(std::min<size_t>(1, name.size()), length)), offset};
}

std::string UpperCase(std::string_view text)
{
    std::string upper(text);
    for (char& letter : upper) letter = letter >= 'a' && letter <= 'z' ? char(letter - 32) : letter;
    return upper;
}

// Header, a directory with one entry more than pictures, then the pictures one after the other.
std::string_view FindInArchive(std::string_view archive, std::string_view name)
{
    constexpr size_t headerSize = 11, countAt = 7;
    constexpr int64_t entrySize = 44;
    TByteReader in{archive, countAt};
    const int32_t count = Read<int32_t>(in);
    const std::string wanted = UpperCase(name);
    for (int32_t i = 0; i < count && !in.failed; i++) {
        const TArchiveEntry entry = ReadArchiveEntry(in);
        if (entry.name != wanted) continue;
        const int32_t end = ReadArchiveEntry(in).offset;
        const int64_t start = int64_t(headerSize) + entrySize * count + entry.offset;
        if (in.failed || entry.offset < 0 || end < entry.offset || start + end - entry.offset > int64_t(archive.size())) return {};
        return archive.substr(size_t(start), size_t(end - entry.offset));
    }
    return {};
}

}  // namespace

bool ExtractArchiveEntry(std::string_view archive, std::string_view name, std::string_view destination)
{
    const std::string bytes = ReadWholeFile(archive);
    const std::string_view picture = FindInArchive(bytes, name);
    return WriteWholeFile(destination, picture) && !picture.empty();
}

void ShowPictureFile(std::string_view file, const TScreenRegion& box, int margin)
{
    if (!FileExistsPlain(file)) return LogError(0, "QImage . Datei " + std::string(file) + " nicht gefunden!");
    const Canvas picture = LoadCanvas(file);
    const int width = box.x2 - box.x1 - 2 * margin, height = box.y2 - box.y1 - 2 * margin;
    if (picture.Empty() || width <= 0 || height <= 0) return;
    const double scale = std::min(double(width) / picture.Width(), double(height) / picture.Height());
    const int left = box.x1 + margin, top = box.y1 + margin;
    const int right = left + std::max(1, int(picture.Width() * scale)), bottom = top + std::max(1, int(picture.Height() * scale));
    DrawingTarget().Stretch(picture, {0, 0, picture.Width(), picture.Height()}, {left, top, right, bottom});
}
