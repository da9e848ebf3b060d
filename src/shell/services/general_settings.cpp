#include "shell/services/general_settings.h"

#include "shell/services/not_built.h"


std::string_view WorkModeSuffix() { NotBuilt("WorkModeSuffix"); return {}; }
std::string CurrentToolCaption() { NotBuilt("CurrentToolCaption"); return {}; }
TReliefCaption ReliefCaptionInfo() { NotBuilt("ReliefCaptionInfo"); return {}; }
