// What will be cut of the chosen layers: tool paths each with its own tool, everything else with that of its layer. Drawn lines that have a path
// stay out, and the user is asked about all that would spoil the part (output_judge.h). False: he stopped it, or was told what is missing.
#pragma once
#include "documents/collected_drawing.h"

bool CollectJob(TCollection& out, const std::vector<TVectorArray>& drawing, std::span<const int> layers, bool asks);
