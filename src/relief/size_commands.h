// Commands that change the current relief as a whole. Each can be undone; a cancelled one changes nothing.
#pragma once
#include <optional>

#include "relief/scaling_and_cropping.h"

enum TTransformChoice : uint8_t { MirroredInX = 1, MirroredInY = 2, MirroredInZ = 3, NotMirrored = 4, NotTurned = 1, TurnedLeft = 2, TurnedRight = 3 };

#pragma pack(push, 1)
struct TReliefTransform {
    float ScaleX = 1, ScaleY = 1, ScaleZ = 1, Resolution = 1;
    float TiltX = 0, TiltY = 0;               // degrees
    uint8_t Mirror = NotMirrored, Turn = NotTurned;
};
#pragma pack(pop)
static_assert(sizeof(TReliefTransform) == 26);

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
