// Lines around closed contours, at a distance from them. They don't cut into any, whichever way these were drawn.
#pragma once
#include "shell/services/vector_records.h"

// What fails is told, and then nothing comes back.
enum TOutlineFlags { OutlineClearsAround = 4 };           // ring after ring up to the work frame, or over the plate; else one
TVectorArray OutlineSelectionBy(const TVectorArray& contours, int flags, float distance);

// One line that runs on into sharp inner corners until the tool touches their points, so that what has a corner there fits in.
TVectorArray MillPathOutline(const TVectorArray& contours, float distance);
