// The parameter blocks of the relief. Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

constexpr int View3DBlock = 5, ReliefFolderBlock = 13, NewReliefBlock = 58;

enum TReliefDisplayKind : uint8_t { ShownByHeight = 1, ShownGrey = 2, ShownInColours = 3 };

#pragma pack(push, 1)
struct TNewReliefSettings {                   // block 58
    float Depth = 50;                         // of a new relief
    float HeightLimit = 10;                   // of the objects' dialogs
    uint8_t ObjectLimitsSet = 0, reserved9 = 0;
    uint8_t DisplayKind = ShownInColours, reserved11 = 0;
    uint8_t WithoutDialog = 0;                // a new relief is made from these values at once
    uint8_t reserved13[3] = {};
    float Spacing = 0.5f;
    uint8_t reserved20[6] = {};
    uint8_t ViewKind = 0;                     // of the relief's 3-D view: a TViewKind
    uint8_t reserved27[99] = {};
    uint8_t AutoRecompute = 1;
};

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
static_assert(sizeof(TNewReliefSettings) == 127 && offsetof(TNewReliefSettings, Spacing) == 16);
static_assert(sizeof(TView3DSettings) == 131 && offsetof(TView3DSettings, ViewKind) == 115);

std::string ReliefFolder();                   // where relief files were opened or saved last
void SetReliefFolder(std::string_view fileInIt);

// The switch that lays paths onto the relief where it stands, z offset included.
bool ProjectionOn();
