#include "edit/strokes_and_drill_points.h"

#include "shell/services/not_built.h"

void EditDrillHole() { NotBuilt("EditDrillHole"); }
void SetStrokeWidth() { NotBuilt("SetStrokeWidth"); }
void WidenStroke() { NotBuilt("WidenStroke"); }
void ShortenStroke() { NotBuilt("ShortenStroke"); }
