#include "relief/relief_info.h"

#include "shell/services/not_built.h"

void ShowReliefInfo() { NotBuilt("ShowReliefInfo"); }
void ShowReliefEntryInfo() { NotBuilt("ShowReliefEntryInfo"); }
void ShowReliefInfoWindow() { NotBuilt("ShowReliefInfoWindow"); }
void OpenReliefInfoWindow() { NotBuilt("OpenReliefInfoWindow"); }
void CloseReliefInfoWindow() { NotBuilt("CloseReliefInfoWindow"); }
TReliefMeasures MeasureRelief(const TReliefGrid&) { NotBuilt("MeasureRelief"); return {}; }
void ShowReliefVolumeArea() { NotBuilt("ShowReliefVolumeArea"); }
bool ReliefPathsPresent(int) { NotBuilt("ReliefPathsPresent"); return {}; }
void EnableProjectionWithNotice() { NotBuilt("EnableProjectionWithNotice"); }
void AdjustProjectionSteps() { NotBuilt("AdjustProjectionSteps"); }
