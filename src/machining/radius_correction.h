// A whole layer milled with the tool and the settings that belong to it. The new path takes the place of the one that was made so before.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

#include "services/drawing_state.h"
#include "tools/milling_params.h"

#pragma pack(push, 1)
struct TLayerCorrectionParams {               // the members' values are the factory settings
    int16_t reserved0 = -1;
    int16_t TargetLayer = -1;                 // -1: not chosen yet
    float Allowance = 0;
    int16_t CorrectionMethod = Correction2D, MachiningSide = SideRecessed, MillingDirection = ClimbMilling;
    float RoundingAngle = 20;
    int16_t ClearingMethod = ClearingSortedLines;
    float Overlap = 20;
    float HatchAngle = 20;
    char DepthPasses = 'N';
    float ExtraDepth = 0, Infeed = 1, PlungeAngle = 30;
    char ContourWise = 'N';
    int16_t PassDivision = 2;                 // 1 equal passes, 2 the remainder last
    int16_t reserved44 = 1;
    float reserved46 = 100;
    char reserved50 = 'N';
    int16_t reserved51 = 1;
    float reserved53 = 5;
    char reserved57 = 'N', reserved58 = 'N';
    float reserved59 = 95, reserved63 = 60, reserved67 = 50, reserved71 = 150;
};
#pragma pack(pop)
static_assert(sizeof(TLayerCorrectionParams) == 75);
static_assert(offsetof(TLayerCorrectionParams, DepthPasses) == 28 && offsetof(TLayerCorrectionParams, PassDivision) == 42);
struct TLayerCorrectionTable : std::array<TLayerCorrectionParams, LayerCount> {};

void LayerCorrectionCommand();                // 702
