#include "text/text_mode.h"

#include "shell/services/not_built.h"

void RunTextMode(int) { NotBuilt("RunTextMode"); }
int PickTextLineAtPoint(std::string_view, int, TVectorRecord2D) { NotBuilt("PickTextLineAtPoint"); return 0; }
std::optional<TPickedText> WaitForTextPick(std::string_view) { NotBuilt("WaitForTextPick"); return {}; }
bool PlaceTextBesideObject(TTextLineRecord&) { NotBuilt("PlaceTextBesideObject"); return false; }
std::optional<int> ChooseLineLayer(int) { NotBuilt("ChooseLineLayer"); return {}; }
std::optional<int> PickLineLayerInBar(int) { NotBuilt("PickLineLayerInBar"); return {}; }
