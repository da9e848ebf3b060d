#include "ui/forms/news.h"

#include "shell/services/not_built.h"

void ShowNewsWindow() { NotBuilt("ShowNewsWindow"); }
