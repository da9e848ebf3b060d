// How offsets round corners and on which side they run, for the whole program: parameter block 7.
// Commands change their own copy and hand it on.
#pragma once
#include <cstddef>
#include <cstdint>

#include "services/vector_records.h"

#pragma pack(push, 1)
struct TSpecialToolStamp {
    int16_t ToolIndex = 0;
    float CuttingHeight = 10, CuttingAngle = 10, PassDepth = 2.5f;
    int16_t PassCount = 4;
    float TipOffset = 1, ExtraOffset = 0, PlungeAngle = 90;
    char Clearing = 'Z';
    uint8_t ClearingMode = 2, DepthMode = 1;
    char Form = 'V';
};
struct TCorrectionParams {                    // the members' values are the factory settings
    float RoundingAngle = 25;                 // degrees, 5 to 180
    float OutlineAngle = 25;                  // the same for outlines
    float Overlap1 = 30, Overlap2 = 10;       // percent, of stamp passes
    float reserved16 = 1;
    uint8_t Side = 0;                         // 1 right, 0 left of the direction in which a contour runs
    uint8_t Preparation = 2;                  // how contours are thinned first, 1 to 6
    uint8_t CrossingCheck = 1;
    uint8_t Tiling = 2, StartMode = 1;        // of the stamp
    uint8_t ClearingFirst = 1;                // path layer 10 isn't kept for last
    uint8_t IgnoreDistance = 1;               // for the path sorter
    uint8_t SortClearing = 0;
    uint8_t JoinClearing = 0, RoundClearing = 1;      // of the stamp
    float ProfileValue = 0.2f;
    int32_t reserved34 = 0;
    int32_t ProfileMethod = 3;                // bits 0 and 1 the method, bit 2 no tiling
    float ProfileWidth = 1;
    uint8_t Steps[6] = {1, 20, 1, 30, 1, 50};
    uint8_t LayerChoice1 = 0, LayerChoice2 = 0;
    uint8_t PathLayers[16] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    float reserved70 = 0.5f;
    uint8_t reserved74 = 1;
    TSpecialToolStamp SpecialTool;
};
#pragma pack(pop)
static_assert(sizeof(TCorrectionParams) == 107);
static_assert(offsetof(TCorrectionParams, Side) == 20 && offsetof(TCorrectionParams, SpecialTool) == 75);

void EditCorrectionParameters(int position, bool closesOnClickOutside = false);   // a TDialogPosition
void LogCorrectionParameters();                // what offsets were made with, for whoever looks for a fault
