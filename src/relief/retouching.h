// Single faults of the relief, mended by hand. The right button ends a command and keeps what was done; undo takes all of it back.
#pragma once
#include "relief/scaling_and_cropping.h"

void ReliefRetouchMenu();
void ReliefRetouchToolsMenu();
void ReliefTwoPointEdit();
void ReliefBrushCommand();
void ReliefRampCommand();
void ReliefRegionFromPoint();
void ReliefRowProfileProbe();
