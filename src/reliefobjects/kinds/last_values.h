// What some kinds of relief objects remember of the last one, for the next. Lengths are millimetres.
#pragma once
#include <cstdint>

#include "platform/text.h"
#include "relief/combining.h"

#pragma pack(push, 1)
struct TBallSettings {
    float height = 1, edgeWidth = 1, baseHeight = 0;
    uint8_t edge = 2, reserved = 1, combineMode = CombineAdd;
};
struct TGradientValues {
    float ReferenceHeight = 1, ContourHeight = 0;
    uint8_t ReferenceKind = 0, CombineMode = CombineAdd;
};
struct TLineGradientValues {
    float BaseHeight = 0;
    TText<255> StartProfile, EndProfile;
    uint8_t CombineMode = CombineAdd;
};
struct TMirrorSurfaceValues {
    float BaseHeight = 0, ScaleZ = 1, ScaleX = 1;
    uint8_t CombineMode = CombineAdd, Interpolation = 2, Method = 1, Smoothing = 0, Around = 0;
};
struct TPolyradiusSettings {
    float baseHeight = 0;
    TText<255> profile;
    uint8_t combineMode = CombineAdd;
};
#pragma pack(pop)
static_assert(sizeof(TBallSettings) == 15 && sizeof(TGradientValues) == 10 && sizeof(TLineGradientValues) == 517);
static_assert(sizeof(TMirrorSurfaceValues) == 17 && sizeof(TPolyradiusSettings) == 261);
