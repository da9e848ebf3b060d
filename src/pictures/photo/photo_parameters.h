// The settings that all ways of machining a photograph share, and the tone curve. Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <vector>

#include "platform/text.h"
#include "services/vector_records.h"

enum TRasterMethod { RasterHoles = 1, RasterVCross, RasterDepthLine, RasterSteps, Dither9 = 8, Dither16, Dither25 };
enum TLineShape { LineStraight = 1, WavePointed, WaveTrapezoid, WaveArcs, WaveQuadratic, WaveCubic, FirstRings = 10, LastRings = 18 };

#pragma pack(push, 1)
struct TPhotoCutParams {                      // parameter block 27
    float TipWidth = 0.05f, FlankAngle = 45;  // of the tool of raster and dither
    float RasterCount = 32;                   // a cell is 2 * TipWidth * its root wide
    int16_t RasterMethod = RasterHoles;
    float WidthPercent = 0;
    float Offset = 0.5f, Depth = 0.1f;
    int16_t reserved26 = 0;
    TText<255> ProgramPicture = {};           // the stored photo program
    float ProgramWidth = 1, ProgramHeight = 1;
    char ProgramInverts = 'N', ProgramFilters = 'N';
    int16_t ResultDisplay = 1;                // 0 as lines, 1 as a milled surface, 2 that lit
    int16_t ResultPalette = 1006;
    float Density = 0, Scatter = 0.3f, Brightness = 0;
    float GreyCurve = 0;                      // -0.5 to 0.5
    uint8_t Invert = 0;
    int16_t ToolNumber = 0;
    float SpacingPercent = 150;               // of the hatch cut, in cutting widths
    float LineSpacing = 2, Wavelength = 10, AmplitudePercent = 80, ShiftPercent = 0, CornerDistance = 0;
    uint8_t Meander = 0, Crossed = 0;
    int16_t LineShape = WaveQuadratic;
    float Angle = 45;
    int16_t HatchStrategy = 0;
    float PassDepth = 1;
    float LowerThreshold = 0.01f, UpperThreshold = 1;
    int16_t DotsInColumns = 0;
    float Feed = 2;
};
#pragma pack(pop)
static_assert(sizeof(TPhotoCutParams) == 369 && offsetof(TPhotoCutParams, Invert) == 314 && offsetof(TPhotoCutParams, LineShape) == 343);

TPhotoCutParams ReadPhotoParams();
void StorePhotoParams(const TPhotoCutParams& params);

// From 0 to 1 over 0 to 1. A value of 0 changes nothing; above it the middle tones get steeper, below it flatter.
class TGreyCurve {
public:
    explicit TGreyCurve(float value);
    float operator()(double tone) const;

private:
    std::vector<float> table;
};

void RemapPathDepths(TVectorArray& paths, float curveValue);             // the deepest point stays where it is
