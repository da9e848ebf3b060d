#include "ui/about.h"

#include "shell/services/not_built.h"

void ShowAboutWindow() { NotBuilt("ShowAboutWindow"); }
void ShowPerformanceInfo() { NotBuilt("ShowPerformanceInfo"); }
void LogSystemFacts() { NotBuilt("LogSystemFacts"); }
