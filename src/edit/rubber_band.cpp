#include "edit/rubber_band.h"

#include "shell/services/not_built.h"

void TRubberBand::Show(TVectorArray) { NotBuilt("TRubberBand::Show"); }
void TRubberBand::Hide() {}
std::optional<TVectorRecord> InputPointWithSnap(std::string_view) { NotBuilt("InputPointWithSnap"); return {}; }
std::optional<TTwoPoints> InputLineTwoPoints() { NotBuilt("InputLineTwoPoints"); return {}; }
std::optional<std::array<TVectorRecord, 4>> InputBezierCurve() { NotBuilt("InputBezierCurve"); return {}; }
std::string MeasureLineText(const TVectorRecord&, const TVectorRecord&) { NotBuilt("MeasureLineText"); return {}; }
