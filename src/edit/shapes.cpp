#include "edit/shapes.h"

#include "shell/services/not_built.h"

TVectorArray LinearSlotPoints(const TSlotParams&) { NotBuilt("LinearSlotPoints"); return {}; }
TVectorArray CurvedSlotPoints(const TSlotParams&) { NotBuilt("CurvedSlotPoints"); return {}; }
TVectorArray RoundedRectPoints(const TRectShapeParams&, TCornerKind) { NotBuilt("RoundedRectPoints"); return {}; }
TVectorArray RhombusPoints(const TRectShapeParams&) { NotBuilt("RhombusPoints"); return {}; }
TVectorArray EllipsePoints(const TRectShapeParams&) { NotBuilt("EllipsePoints"); return {}; }
TVectorArray SlotHoleMenu() { NotBuilt("SlotHoleMenu"); return {}; }
TVectorArray RoundedRectDialog(TCornerKind) { NotBuilt("RoundedRectDialog"); return {}; }
TVectorArray EllipseDialog() { NotBuilt("EllipseDialog"); return {}; }
TVectorArray RhombusDialog() { NotBuilt("RhombusDialog"); return {}; }
