#include "ui/forms/info_window.h"

#include "shell/services/not_built.h"

void ShowInfoWindow(std::string_view, const std::vector<std::string>&) { NotBuilt("ShowInfoWindow"); }
