#include "shell/pattern_browser.h"

#include "shell/services/not_built.h"

void RunPatternBrowser() { NotBuilt("RunPatternBrowser"); }
