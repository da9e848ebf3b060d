// A picture cut into levels of darkness; the band of each level is hatched at one depth, the darker the closer.
#pragma once
#include "pictures/photo/photo_paths.h"

enum { AngleFalls = -2, AngleAlternates = -1 };

#pragma pack(push, 1)
struct TPhotoLayerSettings {                  // parameter block 70
    int16_t Layers = 16;
    float DensityWeight = 0, SpacingWeight = 20;
    int16_t AngleMode = 45;                   // degrees, or one of the two above
    float ShortPercent = 10;                  // of the spacing
    int16_t Directions = 2;
    char Linked = 'N', Outlined = 'N';
    TToolRecord Tool = {.FEt = 0.1f, .Off = 0.5f, .FrS = 0.05f, .FWi = 20, .SnR = 2, .VXY = 1, .EVZ = 0.5f, .Spd = 30000, .WSt = 1, .ToolColor = 8};
};
#pragma pack(pop)
static_assert(sizeof(TPhotoLayerSettings) == 160);

// Layers count from 1, the lightest.
float PhotoLayerSpacing(const TPhotoLayerSettings& settings, int layer);
float PhotoLayerAngle(const TPhotoLayerSettings& settings, int layer);
std::optional<TVectorArray> PhotoLayerPaths(TReliefGrid photo, const TPhotoLayerSettings& settings);    // nothing: see ErrorCode

bool PhotoLayerHatching();                    // 1765, on the current relief; true: there are new paths
