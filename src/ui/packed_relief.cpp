#include "ui/packed_relief.h"

#include "shell/services/not_built.h"

bool WritePackedRelief(std::string_view, std::string_view) { NotBuilt("WritePackedRelief"); return false; }
bool ReadHrpRelief(std::string_view, std::string_view) { NotBuilt("ReadHrpRelief"); return false; }
