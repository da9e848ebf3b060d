#include "post/dialect_settings.h"

#include "shell/services/not_built.h"

int RunDinIsoSettingsDialog()
{
    NotBuilt("RunDinIsoSettingsDialog");
    return 0;
}
