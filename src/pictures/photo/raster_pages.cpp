#include "pictures/photo/raster_pages.h"

#include "pictures/photo/photo_page.h"
#include "pictures/photo/photo_paths.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"

namespace {

using T = TPhotoCutParams;
constexpr float LeastCount = 4, HighestCount = 31000;
constexpr int TextMethod = 687, TextTip = 3508, TextAngle = 3509, TextOffset = 2905, TextDither = 1260;
constexpr TPhotoRange TipRange{0.01f, 1, 0.05f}, AboutZero{-0.5f, 0.5f, 0.05f, 2};

float RasterSpacing(const T& params) { return 2 * params.TipWidth * std::sqrt(+params.RasterCount); }
float CountOf(float spacing, float tip) { return std::pow(spacing / tip / 2, 2.0f); }

std::vector<TInfoPair> CellFacts(const TReliefHeader& photo, float cell, float depth, bool withCount)
{
    const double across = std::floor(PhotoWidth(photo) / cell), down = std::floor(PhotoHeight(photo) / cell);
    auto facts = PhotoFacts(photo, depth);
    facts.push_back(PhotoFact(3852, "X", across, 0));
    facts.push_back(PhotoFact(3853, "Y", down, 0));
    if (withCount) facts.push_back(PhotoFact(3487, "", across * down, 0));
    return facts;
}

TPhotoLine OffsetLine(T& params) { return NumberLine(TextOffset, "[mm]", "WERKZOFF", params, &T::Offset, {0, 100, 0.1f}); }

TPhotoLine Explained(TPhotoLine line, std::vector<int> notes)
{
    line.notes = std::move(notes);
    return line;
}

TPhotoPageContents RasterPage(T& params, const TReliefHeader& photo)
{
    constexpr int textsOfMethods[] = {1484, 1486, 1485, 3488};
    const float spacing = RasterSpacing(params);
    return {{
        NumberLine(TextTip, "", "_SPEZSPITZVERS", params.TipWidth, TipRange, [&](float tip) { SetRasterTip(params, tip); }),
        NumberLine(TextAngle, "", "WERKZFWI", params, &T::FlankAngle, {LeastRasterAngle, 85, 5}),
        OffsetLine(params),
        {GetProgramText(TextMethod), GetProgramText(textsOfMethods[params.RasterMethod - RasterHoles]), "_RASTVERFAHREN",
         [&] { params.RasterMethod = int16_t(params.RasterMethod % RasterSteps + 1); }},
        NumberLine(441, "", "_BOHRMATRIX", spacing, {0.1f, 50, 0.05f}, [&](float asked) { SetRasterSpacing(params, asked); }),
        NumberLine(471, "", "RelRechtIntp", params, &T::WidthPercent, {-50, 50, 1}),
    }, CellFacts(photo, spacing, float((spacing - params.TipWidth) / FlankSlope(params)), true), {3489, 3490, 3491, 3492}};
}

TPhotoPageContents DitherPage(T& params, const TReliefHeader& photo)
{
    constexpr const char* namesOfMethods[] = {" 9p", " 16p", " 25p"};
    const auto dotWidth = float(2 * params.Depth * FlankSlope(params) + params.TipWidth);
    return {{
        Explained(NumberLine(TextTip, "", "_SPEZSPITZVERS", params, &T::TipWidth, TipRange), {3493, 3494, 3495}),
        Explained(NumberLine(TextAngle, "", "WERKZFWI", params, &T::FlankAngle, {0, 85, 5}), {3496, 3514, 3515}),
        Explained(OffsetLine(params), {3499, 3500, 3501}),
        Explained(NumberLine(2906, "[mm]", "WerkzFEt", params, &T::Depth, {0, 10, 0.05f}), {3516, 3517, 3518}),
        NumberLine(2140, "[-0,5..+0,5]", "_DITHERDICHTE", params, &T::Density, AboutZero),
        NumberLine(3928, "[0..1]", "_DITHERSTREU", params, &T::Scatter, {0, 1, 0.05f, 2}),
        NumberLine(3365, "[-0,5..+0,5]", "_DIHERHELL", params, &T::Brightness, AboutZero),
        GreyCurveLine(params),
        InvertLine(params),
        {GetProgramText(TextMethod), GetProgramText(TextDither) + namesOfMethods[params.RasterMethod - Dither9], "_DITHERVERF",
         [&] { params.RasterMethod = int16_t(params.RasterMethod == Dither25 ? +Dither9 : params.RasterMethod + 1); }},
    }, CellFacts(photo, dotWidth, params.Depth, false), {3510, 3511, 3512, 3513}};
}

}  // namespace

double FlankSlope(const T& params) { return std::tan(std::max(+params.FlankAngle, LeastRasterAngle) * Degree); }

void SetRasterTip(T& params, float tip)
{
    params.RasterCount = std::clamp(CountOf(RasterSpacing(params), tip), LeastCount, HighestCount);
    params.TipWidth = tip;
}

void SetRasterSpacing(T& params, float spacing)
{
    params.TipWidth = std::max(+params.TipWidth, spacing / 2 / std::sqrt(HighestCount));
    params.RasterCount = std::clamp(CountOf(spacing, params.TipWidth), LeastCount, HighestCount);
}

bool RunRasterPage(T& params, const TReliefHeader& photo)
{
    params.RasterMethod = int16_t(std::clamp<int>(params.RasterMethod, RasterHoles, RasterSteps));
    return RunPhotoPage({GetProgramText(440), 1763, {"RasterCut1", 86, 113}}, [&] { return RasterPage(params, photo); });
}

bool RunDitherPage(T& params, const TReliefHeader& photo)
{
    if (params.RasterMethod < Dither9 || params.RasterMethod > Dither25) params.RasterMethod = Dither16;
    return RunPhotoPage({GetProgramText(TextDither), 1764, {"DitherGrob0", 86, 121}}, [&] { return DitherPage(params, photo); });
}
