// Block 5: the settings that the 3-D views, the clearing of plates and the machining of reliefs share.
// Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <cstdint>

#pragma pack(push, 1)
struct TReliefPathSettings {                  // the members' values are the factory settings; for what is reserved see there
    uint8_t reserved0[13] = {};
    float MachinedDepth = 0;                  // of the relief's last paths
    float ProfileStepX = 0.1f, ProfileStepY = 0.1f;
    uint8_t reserved25[19] = {};

    char RectStrategy = 'H';                  // a TRectClearStrategy
    float RectMargin = 0.5f, RectSpacing = 1, RectCornerRadius = 5;
    char RectFinishPass = 'N';
    float CircleCentreX = 50, CircleCentreY = 50, CircleRadius1 = 0, CircleRadius2 = 50, CircleStep = 1;
    uint8_t reserved78[4] = {};
    float SpiralAngleStep = 1;                // of plates and of reliefs
    char SpiralFinalCircle = 'N';

    float Tilt = 30, Turn = 30;               // of all 3-D views
    float LightAngleX = 30, LightAngleY = -30, LightHeight = 9999;
    float RenderTurn = 0, RenderTilt = 0;
    int16_t ViewKind = 1;
    uint8_t Reduce = 1, Smoothing = 1, ScaleMode = 2;      // as TReliefRendering has them
    uint8_t LevelAsked = 1;
    float Level = 10000;
    int16_t reserved125 = 1, reserved127 = 1;
    int16_t PathResolution = 2;               // of a relief made from paths

    uint8_t reserved131[2593] = {};
};
#pragma pack(pop)
static_assert(offsetof(TReliefPathSettings, RectStrategy) == 44 && offsetof(TReliefPathSettings, CircleCentreX) == 58);
static_assert(offsetof(TReliefPathSettings, SpiralAngleStep) == 82 && offsetof(TReliefPathSettings, ViewKind) == 115);
static_assert(sizeof(TReliefPathSettings) == 2724);
