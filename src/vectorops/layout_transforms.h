// The drawing as a whole: mirrored, scaled, distorted, moved and turned.
#pragma once
#include "vectorops/layout_files.h"

struct TDistortion { float X = 1, Y = 1, Z = 1; };      // the last one

void RunLayoutFunctionsDialog();              // 26
void ScaleLayoutByPercent();                  // 400
void DistortLayout();                         // 401

enum TLayoutRotation { RotateByAngle = 1, RotateToHorizontal = 2, RotateToVertical = 3 };
enum TLayoutCentre { AboutDrawing = 1, AboutPlate = 2 };
void RotateLayout(TLayoutRotation rotation, TLayoutCentre centre, TLayoutScope scope);
