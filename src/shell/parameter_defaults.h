// The factory values of every parameter block.
#pragma once
#include "platform/text.h"
#include "services/drawing_state.h"

void SetAllParamDefaults();

void ResetCrossingMarks();
void ResetGuideLines();
void ResetScanSettings();
void ResetLayerMachiningSettings();
void ResetStampForm();
void ResetStampTools();
void ResetReliefTools();

#pragma pack(push, 1)
struct TJobSettings {                         // what is chosen for the output of one job, and would spoil the next; drawings keep it
    TLayerFlags OutputLayers;
    TText<247> LayerOrder;
    float MovedX = 0, MovedY = 0;             // onto the plate, when it came in
    float CylinderDiameter = 0;
    TJobSettings() { OutputLayers.fill(1); }
};
#pragma pack(pop)
static_assert(sizeof(TJobSettings) == 311);
TJobSettings GetJobSettings();
void PutJobSettings(const TJobSettings& settings);
void BeginOtherProgram();                     // "as last time" would write over that of the job before
