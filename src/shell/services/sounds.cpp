#include "shell/services/sounds.h"

#include "shell/services/not_built.h"

bool PlaySoundEvent(int) { NotBuilt("PlaySoundEvent"); return {}; }
bool SoundsAllowed() { NotBuilt("SoundsAllowed"); return {}; }
