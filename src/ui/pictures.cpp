#include "ui/pictures.h"

#include <algorithm>
#include <array>

#include "services/logged_files.h"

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

TPixelRows EmptyRows(const TPicture& picture)
{
    TPixelRows rows{.width = picture.width, .height = picture.height};
    rows.values.reserve(size_t(picture.width) * size_t(picture.height));
    return rows;
}

void AddTrueColors(TPixelRows& rows, const TPicture& picture, int (*greyOf)(int, int, int))
{
    const size_t step = picture.bits / 8;
    for (size_t i = 0; i + step <= picture.pixels.size(); i += step)
        rows.values.push_back(int16_t(step == 2 ? picture.pixels[i + 1] : greyOf(picture.pixels[i], picture.pixels[i + 1], picture.pixels[i + 2])));
}

}  // namespace

TPixelRows BitmapToGreyRows(const TPicture& picture, bool hundredths)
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

// --- files ---------------------------------------------------------------------------------------

bool SaveDrawingBitmap(std::string_view file, int quality, const TCanvas& bitmap)
{
    return SaveCanvas(file, bitmap, quality) || Fail(ErrorPictureNotWritten);
}
