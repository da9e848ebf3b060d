// The page on which the labels of a scale get their texts and their look. Their places follow the ticks.
#pragma once
#include "text/scales/scale_ticks.h"

void NumberScaleLabels(TScale& scale);        // by the start and the step of its settings; those of a scale that is made longer, too
void RunScaleLabelPage(TScale& scale);        // whoever calls it shows the scale with every redraw

// Waits for a command of a scale's page, and runs those that mean the same everywhere. False: the page is left.
bool WaitForScaleCommand();
