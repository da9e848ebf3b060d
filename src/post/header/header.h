// The head of an NC program: opening lines, the controller's set-up blocks and, with most, the first
// tool and the way to the start point.
#pragma once
#include "post/nc_patterns.h"
#include "post/writer.h"

void WriteProgramHeader(TNcBlockWriter& nc);

// The controller's set-up blocks.
TNcPattern Setup0To63(int dialect);
TNcPattern Setup64To127(int dialect);
TNcPattern ConversationalSetup(int dialect);
