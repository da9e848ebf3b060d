// The page on which the labels of a scale get their texts and their look. Their places follow the ticks.
#pragma once
#include <functional>

#include "text/scales/scale_ticks.h"

void NumberScaleLabels(TScale& scale);        // by the start and the step of its settings; those of a scale that is made longer, too
void RunScaleLabelPage(TScale& scale);        // whoever calls it shows the scale with every redraw

// The loop of a scale's page, which also runs the commands that mean the same everywhere.
void RunScalePage(const std::function<void()>& showValues, const std::function<void(int command)>& run);
