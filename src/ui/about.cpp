#include "ui/about.h"

#include "shell/services/not_built.h"

void LogSystemFacts() { NotBuilt("LogSystemFacts"); }
