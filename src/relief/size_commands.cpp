#include "relief/size_commands.h"

#include "relief/dialog/section_profiles.h"
#include "relief/scaling_and_cropping.h"
#include "relief/tool_compensation.h"
#include "shell/services/not_built.h"

void ReliefMirrorRotateMenu() { NotBuilt("ReliefMirrorRotateMenu"); }
void ReliefPositionMenu() { NotBuilt("ReliefPositionMenu"); }
void ReliefScaleMenu() { NotBuilt("ReliefScaleMenu"); }
void ReliefPercentScaleMenu() { NotBuilt("ReliefPercentScaleMenu"); }
void ReliefScaleMirrorTiltDialog() { NotBuilt("ReliefScaleMirrorTiltDialog"); }
void ReliefRaiseToLevel() { NotBuilt("ReliefRaiseToLevel"); }
void ReliefLimitsPopup() { NotBuilt("ReliefLimitsPopup"); }
void ReliefLimitsMenu() { NotBuilt("ReliefLimitsMenu"); }
void RemoveReliefSlope() { NotBuilt("RemoveReliefSlope"); }
void TiltGrid(TReliefGrid&, double, double) { NotBuilt("TiltGrid"); }
void LevelGrid(TReliefGrid&) { NotBuilt("LevelGrid"); }
bool ScaleReliefCommand(TScaleKind) { NotBuilt("ScaleReliefCommand"); return {}; }
void ReliefCutterCompensation() { NotBuilt("ReliefCutterCompensation"); }
bool ProfileParameterWindow(TProfileWindowMode) { NotBuilt("ProfileParameterWindow"); return {}; }
