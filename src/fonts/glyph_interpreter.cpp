#include "fonts/glyph_interpreter.h"

#include "shell/services/not_built.h"

void InterpretGlyph(const TGlyphContext&, TVectorArray&) { NotBuilt("InterpretGlyph"); }
void DrawGlyphRecords(std::span<const TVectorRecord>) { NotBuilt("DrawGlyphRecords"); }
TPlanePoint RotatePointAroundCentre(TPlanePoint, TPlanePoint, float) { NotBuilt("RotatePointAroundCentre"); return {}; }
float TanOfDegrees(float) { NotBuilt("TanOfDegrees"); return {}; }
