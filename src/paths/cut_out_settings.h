// The settings of cut-outs, pockets and holes.
#pragma once
#include <cstddef>
#include <cstdint>

#pragma pack(push, 1)
struct TCutOutParams {                        // parameter block 35; the members' values are the factory settings
    float BoreDepth = 0.5f;                   // of countersinks
    float SinkDiameter = 5, SinkAngle = 90;   // degrees, the full angle
    float HoleDiameter = 3.2f;
    float HelixPitch = 0.5f;
    int16_t Tool = 0, Layer = 0;              // chosen last
    float EndFeedPercent = 100, EndFeedDistance = 0;
    float RampFromVertical = 20;              // degrees; dialogs show the plunge angle
    uint8_t Direction = 1;
    int16_t reserved37 = 1;
    float FirstPlungePercent = 100;           // of drill cycles
    int16_t DrillCycle = 1;
    int16_t TabCount = 0;
    float TabAngle = 90, TabWidth = 3, TabHeight = 0.2f;
    float reserved59[2] = {1, 1};
    float LoopAllowance = 10;                 // of trochoidal milling, as the next five; percent of the tool's tip radius
    float LoopRadius = 1.5f;                  // times that radius
    float LoopAdvance = 50, PlungePitch = 20; // percent of it, a turn
    char HelicalPlunge = 'J', Finishing = 'J';
    char reserved85 = 'N';
    uint8_t reserved86 = 1;
    uint8_t TabsOfPath = 0;                   // typed last for a path of its own, plus 1; 0: TabCount, which elements with a milling property get
};

// How those elements are cut. Each drawing keeps it, and parameter block 76 what the user entered last, for the next one.
struct TPropertyCuts {
    float rampFromVertical;
    int16_t tabCount;
    float tabAngle, tabWidth, tabHeight;

    bool operator==(const TPropertyCuts&) const = default;
};
#pragma pack(pop)
static_assert(sizeof(TCutOutParams) == 88 && sizeof(TPropertyCuts) == 18);
static_assert(offsetof(TCutOutParams, RampFromVertical) == 32 && offsetof(TCutOutParams, TabCount) == 45 && offsetof(TCutOutParams, LoopAllowance) == 67);

TPropertyCuts GetPropertyCuts();                           // of block 35
void PutPropertyCuts(const TPropertyCuts& cuts);           // impossible ones change nothing: none are kept yet, or a file is damaged
