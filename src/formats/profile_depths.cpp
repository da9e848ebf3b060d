#include "formats/profile_depths.h"

#include "shell/services/not_built.h"

void ConvertToH2R(std::string_view, std::string_view, std::string_view, float) { NotBuilt("ConvertToH2R"); }
void ConvertDrawingToH2R() { NotBuilt("ConvertDrawingToH2R"); }
