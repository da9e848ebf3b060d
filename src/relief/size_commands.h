// Commands that change the current relief as a whole. Each can be undone; a cancelled one changes nothing.
#pragma once
#include <optional>

#include "relief/scaling_and_cropping.h"

void ReliefMirrorRotateMenu();
void ReliefPositionMenu();
void ReliefScaleMenu();
void ReliefPercentScaleMenu();
void ReliefScaleMirrorTiltDialog();
void ReliefRaiseToLevel();
void ReliefLimitsPopup();
void ReliefLimitsMenu();
void RemoveReliefSlope();
void ReliefCutterCompensation();

std::optional<TCellRectangle> PickReliefCells();          // a rectangle of at least two by two

void TiltGrid(TReliefGrid& workGrid, double slopeX, double slopeY);      // adds a plane through the centre; millimetres a millimetre
void LevelGrid(TReliefGrid& workGrid);                                   // takes away the plane that fits best; the mean height stays
