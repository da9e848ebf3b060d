// Paths of reliefs, photographs and stamps, put into a layer of the drawing.
#pragma once
#include <string>
#include <vector>

#include "relief/relief_results.h"
#include "services/vector_records.h"
#include "store/layer_files.h"

// Into a layer that the user chooses; what was made from the same before makes room. They know the drawn contours that are given. The flags are
// TCollectFlags.
void CopyLayerInto(TLayerFamily family, int flags = 0, const TVectorArray& contours = {});
std::string TextOfPathsIn(TLayerFamily family);           // that wait there, or went out

std::vector<TVectorArray> ContoursOfStamp();  // of the last one, which may have gone out by itself: as drawn, and mirrored as a text may have been for it
void NoteStampGoneOut();                      // nobody engraves its letters, too

// Photographs and stamps keep their paths in the same layers. False: those of the other wait there, and their user wants them.
bool TakePathLayers(TReliefResult owner);
