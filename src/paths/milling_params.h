// The settings that all two-dimensional machining shares, parameter block 32. A dialog reads the whole block, changes what
// it shows and writes it back, so tool, layer and answers carry over from one command to the next.
#pragma once
#include <cstddef>
#include <cstdint>

enum TCorrectionMethod { Correction2D = 1, Correction2DAnd3D = 2, Correction3D = 3 };      // the last two let the tool's flank form the side
enum TMachiningSide { SideRaised = 1, SideRecessed = 2 };                                  // what the contour encloses stays, or goes
enum TMillingDirection { ClimbMilling = 1, ConventionalMilling = 2 };
enum TClearingMethod { ClearingSortedLines = 1, ClearingPlainLines = 2, ClearingOffsets = 3, ClearingNone = 4 };
enum TShoulderMode { ShoulderBySecondTool = 1, ShoulderByMainTool = 2 };                   // of inlays: the other one runs its width farther out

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
    float reserved97 = 100;
    char reserved101 = 'N';
    float reserved102 = 8;
    float MillPathDistance = 1;               // of mill paths from the drawing
    char reserved110 = 'N';
    int16_t reserved111 = 1;
    float ParallelDistance = 5;               // of lines beside drawn ones, below 0 to their left
    char IsPocket = 'N';                      // its user said so: it has a floor, however narrow it is
    char ToolIsChosen = 'N';                  // also where it is 0, which no other is proposed for then
};

enum TPathCommand {                           // of those that are asked for, by its number or the text of its menu's line
    CommandHatch = 50,
    CommandEdges = 714,                       // bevels and roundings
    CommandAsDrawn = 798,
    CommandClearPlate = 855,
    CommandDrill = 1397,
    CommandHelixWithCircle = 1399,
    CommandCountersink = 1403,
    CommandCutInside = 1406,
    CommandCutOutside = 1407,
    CommandPocket = 1408,
    CommandHelix = 1426,
    CommandHoleCircle = 2664,
    CommandClearInlay = 2952,
    CommandLoopPocket = 4131,
    CommandSpiralPocket = 4132,
    CommandThreadUp = 4168,
    CommandThreadDownAndUp = 4169,
    CommandFollowLine = 6179,
};

struct TPathSettings : TContourMillingParams {             // noted with paths that were made once; "Mill contour" and older versions note the first part alone
    int16_t Command = 0;                      // that made it, as TPathCommand has it; 0: "Mill contour", or unknown
    char HasOwnDepth = 'N';                   // not that of the tool list
    char IsPlaced = 'N';                      // by hand or by numbers: the contours lie around it

    bool cutsThread() const { return Command == CommandThreadUp || Command == CommandThreadDownAndUp; }
    bool isHelix() const { return Command == CommandHelix || Command == CommandHelixWithCircle; }         // down a hole
    bool hasOwnDepths() const { return cutsThread() || Command == CommandCountersink; }        // in passes, or deeper, they would have another form
    bool shapesEdge() const { return hasOwnDepths() || Command == CommandEdges; }       // of what is cut out all the same
};
#pragma pack(pop)
static_assert(sizeof(TContourMillingParams) == 119);
static_assert(offsetof(TContourMillingParams, TargetLayer) == 28 && offsetof(TContourMillingParams, MillPathKind) == 42 &&
              offsetof(TContourMillingParams, LaserValue) == 66 && offsetof(TContourMillingParams, ExplicitOffset) == 89);
