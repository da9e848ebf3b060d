#include "relief/relief_settings.h"

#include "platform/text.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/quiet_files.h"

std::string ReliefFolder() { return GetParam(ReliefFolderBlock).str(); }
void SetReliefFolder(std::string_view fileInIt) { PutParam(ReliefFolderBlock, TText<255>(ExtractFileFolder(fileInIt))); }

bool ProjectionOn() { return GetParam(ViewBlock).ProjectionOn != 0; }
