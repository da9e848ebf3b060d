#include "edit/hatch_fill.h"

#include "shell/services/not_built.h"

int HatchContourFile(std::string_view, std::string_view, int, THatchParams&) { NotBuilt("HatchContourFile"); return HatchStopped; }
