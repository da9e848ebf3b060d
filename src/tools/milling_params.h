// The settings that all two-dimensional machining shares, parameter block 32. A dialog reads the whole block, changes what
// it shows and writes it back, so tool, layer and answers carry over from one command to the next.
#pragma once
#include <cstddef>
#include <cstdint>

enum TCorrectionMethod { Correction2D = 1, Correction2DAnd3D = 2, Correction3D = 3 };      // the last two let the tool's flank form the side
enum TMachiningSide { SideRaised = 1, SideRecessed = 2 };                                  // what the contour encloses stays, or goes
enum TMillingDirection { ClimbMilling = 1, ConventionalMilling = 2 };
enum TClearingMethod { ClearingSortedLines = 1, ClearingPlainLines = 2, ClearingOffsets = 3, ClearingNone = 4 };

#pragma pack(push, 1)
struct TContourMillingParams {                // the members' values are the factory settings
    int16_t ToolNumber = 0;                   // below 0: the path gets no header
    float Allowance = 0;                      // more than the tool's radius, or less
    int16_t CorrectionMethod = Correction2D, MachiningSide = SideRaised, MillingDirection = ClimbMilling, ClearingMethod = ClearingSortedLines;
    int16_t reserved14 = 1;
    float HatchAngle = 0;                     // degrees
    float Overlap = 20;                       // of clearing passes, percent
    float RoundingAngle = 20;                 // degrees: outer corners that turn less stay sharp
    int16_t TargetLayer = 16;
    char DeleteOriginals = 'N';
    float reserved31 = 50;
    float OffsetDistance = 0;                 // of the drawing's own offset commands, as the next three
    uint8_t OffsetOutside = 1, OffsetRoundCorners = 1, OffsetKeepOriginal = 1;
    int16_t MillPathKind = 1;
    float MillPathValue = 0;                  // total width of parallel passes
    char StoreWithTool = 'J';                 // the path gets a header with its tool
    int16_t SecondTool = 0, SecondLayer = 0;  // of the inlay's shoulder, as the next four
    float ShoulderWidth = 0, ShoulderDepth = 0;
    uint8_t ShoulderMode = 0;
    float FinishAllowance = 0;                // percent of the cutting radius
    int16_t LaserValue = 1;
    float LaserSpacing = 0.05f;
    uint8_t DialogForm = 1;                   // of contour milling: 1 short, 2 full
    float BevelSize = 1;
    float RoundingRadius = 1;
    int32_t RoundingPasses = 10;
    float BevelExtraDepth = 0.2f;
    float ExplicitOffset = -1;                // above 0 it takes the place of the tool's radius and the allowance
    int16_t BevelTool = 0, RoundingTool = 0;
    float InlayAllowance = 100;               // as Allowance; this much is never allowed: none was entered yet
    char reserved101 = 'N';
    float reserved102 = 8;
    float MillPathDistance = 1;               // of mill paths from the drawing
    char reserved110 = 'N';
    int16_t reserved111 = 1;
    float reserved113 = 5;
    char reserved117 = 'N', reserved118 = 'N';
};

struct TPathSettings : TContourMillingParams {             // recorded with paths that have more to tell
    int16_t GoesDownInTurns = 0;              // not 0 for helical holes and threads: the number of their title
    int32_t TooNarrow = 0;                    // the last records of its contours, which had no room for the tool
};
#pragma pack(pop)
static_assert(sizeof(TContourMillingParams) == 119 && sizeof(TPathSettings) == 125);
static_assert(offsetof(TContourMillingParams, TargetLayer) == 28 && offsetof(TContourMillingParams, MillPathKind) == 42 &&
              offsetof(TContourMillingParams, LaserValue) == 66 && offsetof(TContourMillingParams, ExplicitOffset) == 89);
