// Two ways to move the view: a frame in a small picture of the whole plate, and the plate dragged with the mouse.
#pragma once
#include "services/vector_records.h"

void OverviewWindowCommand();
TExtentsRecord ShiftedView(float dx, float dy);        // to zoom to; the scale stays
void PanViewCommand(bool pressed);            // pressed: the button that chose the command is still down
