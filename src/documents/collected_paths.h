// Paths of reliefs, photographs and stamps, put into a layer of the drawing.
#pragma once
#include "services/vector_records.h"
#include "store/layer_files.h"

// Into a layer that the user chooses; what was made from the same before makes room. They know the drawn contours that are given. The flags are
// TCollectFlags.
void CopyLayerInto(TLayerFamily family, int flags = 0, const TVectorArray& contours = {});
