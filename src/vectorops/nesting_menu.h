// The commands that lay the parts of a drawing onto the plate.
#pragma once

void NestPartsOnPlate();                      // 663: copies of those of the current layer, into an empty layer
void RunNesting();                            // 648: by hand, one of the next two
void ArrangePartsInLayer();
void PlaceLayersOnPlate();
