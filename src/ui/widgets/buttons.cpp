#include "ui/widgets/buttons.h"

#include "shell/services/not_built.h"

void DrawButton(std::string_view, std::string_view, const TScreenRegion&, int, int, int) { NotBuilt("DrawButton"); }
void DrawCaptionButton(std::string_view, const TScreenRegion&, int, int, bool) { NotBuilt("DrawCaptionButton"); }
void DrawIconButton(std::string_view, const TScreenRegion&, TColor, bool) { NotBuilt("DrawIconButton"); }
void DrawIconButtonIndexed(std::string_view, const TScreenRegion&, int, bool) { NotBuilt("DrawIconButtonIndexed"); }
void DrawCushionButton(std::string_view, const TScreenRegion&, int, int, bool) { NotBuilt("DrawCushionButton"); }
void PlaceIconButton(TScreenRegion&, int, int, std::string_view) { NotBuilt("PlaceIconButton"); }
void DrawActiveMark(int) { NotBuilt("DrawActiveMark"); }
void DrawStatusTab(int, bool, int) { NotBuilt("DrawStatusTab"); }
void DrawStatusTabFlat(int, bool) { NotBuilt("DrawStatusTabFlat"); }
void DrawLayerButton(int, bool) { NotBuilt("DrawLayerButton"); }
int ShowViewNavigationPad() { NotBuilt("ShowViewNavigationPad"); return {}; }
void DrawLogoPicture(int, int, int, int, float) { NotBuilt("DrawLogoPicture"); }
TScrollArrows DrawScrollArrows(int, int, int, int) { NotBuilt("DrawScrollArrows"); return {}; }
int RunChoiceList(TChoiceListRecord&, bool) { NotBuilt("RunChoiceList"); return {}; }
