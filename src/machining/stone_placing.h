// Where rhinestones go: along contours, or on lines, a grid or a round pattern inside them. Lengths are millimetres.
#pragma once
#include <cstddef>

#include "services/vector_records.h"

constexpr size_t MostStones = 200000;

// How the step along a path gives way, so that a stone lies on its end.
enum TStoneSpacing { SpacingExact = 0, SpacingNearest = 1, SpacingWider = 2, SpacingCloser = 3 };
enum TStoneFill { FillWithLines = 2, FillWithContours = 3 };
enum TStonePattern { PatternSpiral = 1, PatternCircles = 2, PatternRays = 3 };

#pragma pack(push, 1)
struct TStoneSettings {                       // the front of the block; the rest belongs to the hole patterns
    int16_t Tool = 0;
    char reserved2 = 'J';
    char DeleteOriginals = 'N';               // after an area was filled
    int16_t Layer = 16;
    float CornerAngle = 25;                   // degrees
    int16_t Fill = FillWithLines;
    float Inset = 0;                          // of the fill from the contours
    float Angle = 45;                         // degrees, of its lines and of the grid
    char OnBorder = 'J';
    int16_t Pattern = PatternSpiral;
    float CentreX = 0, CentreY = 0;
    float Distance = 8;                       // between the grid's rows, and the pattern's lines
    uint8_t Centred = 1;
    float Step = 2;                           // from stone to stone
    float LeastDistance = 1;                  // of two that are nearer the first goes
    int16_t Spacing = SpacingNearest;
    int16_t SizeMode = 0;                     // kept in the file and never read: stones are all of one size
    float SizeFactor = 1;
    int16_t Seed = 1;                         // 0: the grid's steps grow by the factors; else these say how far they scatter
    float StepGrowth = 1, RowGrowth = 1;      // along a path each step is longer by what the first exceeds 1
    float HoleDiameter = 1;
};
#pragma pack(pop)
static_assert(sizeof(TStoneSettings) == 66 && offsetof(TStoneSettings, Step) == 36 && offsetof(TStoneSettings, Seed) == 52);

struct TStones {
    TVectorArray places;
    bool tooMany = false;                     // the rest is missing
    bool stepHeld = false;                    // it would have shrunk to nothing
};
// What fails is in ErrorCode.
TStones PlaceStonesAlongPaths(const TVectorArray& paths, const TStoneSettings& settings);
TStones FillAreaWithStones(const TVectorArray& contours, const TStoneSettings& settings);
TStones PlaceStonesOnGrid(const TVectorArray& contours, const TStoneSettings& settings);
TStones PlaceStonesOnPattern(const TVectorArray& contours, const TStoneSettings& settings);
