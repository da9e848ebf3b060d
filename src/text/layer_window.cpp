#include "text/layer_window.h"

#include "shell/services/not_built.h"

bool RunLayerWindow(int, TLayerFlags&) { NotBuilt("RunLayerWindow"); return false; }
bool RunLayerWindow(int, TLayerFlags&, int, std::string&) { NotBuilt("RunLayerWindow"); return false; }
std::optional<int> ChooseLayer(int) { NotBuilt("ChooseLayer"); return {}; }
void ConnectLayerWindow() {}
