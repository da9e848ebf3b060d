#include "paths/stamp_layers.h"

#include "shell/services/not_built.h"

bool InitStampLayers(std::span<const TStampPassRow>, int) { NotBuilt("InitStampLayers"); return false; }
bool InitSingleToolLayer(int) { NotBuilt("InitSingleToolLayer"); return false; }
bool WriteWLayerHeader(int, const TToolRecord&) { NotBuilt("WriteWLayerHeader"); return false; }
TVectorArray LevelsToDepthPath(const TVectorArray&, const TLevelDepths&) { NotBuilt("LevelsToDepthPath"); return {}; }
bool OffsetLevelsToLayer(std::string_view, const TStampPassRow&, float) { NotBuilt("OffsetLevelsToLayer"); return false; }
bool AddCornerMoves(TVectorArray&, const TVectorArray&, bool, const TStampPassRow&) { NotBuilt("AddCornerMoves"); return false; }
void ChooseContourStarts(TVectorArray&, bool, int) { NotBuilt("ChooseContourStarts"); }
TExtentsRecord GrowBoxWithPlate(const TExtentsRecord& box, float) { NotBuilt("GrowBoxWithPlate"); return box; }
void RemoveIsolatedLines() { NotBuilt("RemoveIsolatedLines"); }
