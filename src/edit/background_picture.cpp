#include "edit/background_picture.h"

#include "shell/services/not_built.h"

void RunBackgroundPicture() { NotBuilt("RunBackgroundPicture"); }
bool LoadBackgroundPicture() { NotBuilt("LoadBackgroundPicture"); return false; }
bool BackgroundSettingsDialog() { NotBuilt("BackgroundSettingsDialog"); return false; }
