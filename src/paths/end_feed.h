// The settings of cut-outs and holes, and what is done to a contour before it is cut.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

#pragma pack(push, 1)
struct TCutOutParams {                        // parameter block 35; the members' values are the factory settings
    float BoreDepth = 0.5f;                   // of countersinks
    float SinkDiameter = 5, SinkAngle = 90;   // degrees, the full angle
    float HoleDiameter = 3.2f;
    float HelixPitch = 0.5f;
    int16_t Tool = 0, Layer = 0;              // chosen last
    float EndFeedPercent = 100, EndFeedDistance = 0;
    float RampAngle = 20;                     // from the vertical; dialogs show the plunge angle
    uint8_t Direction = 1;
    int16_t reserved37 = 1;
    float FirstPlungePercent = 100;           // of drill cycles
    int16_t DrillCycle = 1;
    int16_t TabCount = 0;
    float TabAngle = 90, TabWidth = 3, TabHeight = 0.2f;
    float reserved59[2] = {1, 1};
    float Trochoidal[4] = {10, 1.5f, 50, 20};
    char TrochoidalChoices[2] = {'J', 'J'};
    char reserved85 = 'N';
    uint8_t reserved86 = 1, reserved87 = 0;
};
#pragma pack(pop)
static_assert(sizeof(TCutOutParams) == 88);
static_assert(offsetof(TCutOutParams, RampAngle) == 32 && offsetof(TCutOutParams, TabCount) == 45 && offsetof(TCutOutParams, Trochoidal) == 67);

bool MoveStartToTopPoint(std::string_view file);                       // of a closed contour
bool AddHatchFill(std::string_view file, int pen, float spacing);      // hatch lines in front of the contours
