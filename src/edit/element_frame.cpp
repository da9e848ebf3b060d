#include "edit/element_frame.h"

#include "shell/services/not_built.h"

void MeasurePoints(TMeasurement) { NotBuilt("MeasurePoints"); }
void MeasureWithRubberBand() { NotBuilt("MeasureWithRubberBand"); }
void SetContourStartPosition() { NotBuilt("SetContourStartPosition"); }
