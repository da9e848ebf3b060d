// The parameter blocks of the relief. Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "store/new_relief_settings.h"

#pragma pack(push, 1)
struct TView3DSettings {                      // the first part of block 5; projection and clearing own what is reserved here
    uint8_t reserved0[87] = {};
    float Tilt = 30, Turn = 30;
    float LightAngleX = 30, LightAngleY = -30, LightHeight = 9999;
    float RenderTurn = 0, RenderTilt = 0;
    int16_t ViewKind = 1;
    uint8_t Reduce = 1, Smoothing = 1, ScaleMode = 2;      // as TReliefRendering has them
    uint8_t LevelAsked = 1;
    float Level = 10000;
    int16_t reserved125 = 1, reserved127 = 1;
    int16_t PathResolution = 2;               // of a relief made from paths
};
#pragma pack(pop)
static_assert(sizeof(TView3DSettings) == 131 && offsetof(TView3DSettings, ViewKind) == 115);

std::string ReliefFolder();                   // where relief files were opened or saved last
void SetReliefFolder(std::string_view fileInIt);

// The switch that lays paths onto the relief where it stands, z offset included.
bool ProjectionOn();
