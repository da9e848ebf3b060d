#include "relief/open_and_save.h"

#include "shell/services/not_built.h"

bool NewReliefCommand() { NotBuilt("NewReliefCommand"); return {}; }
bool CreateNewRelief(float, float) { NotBuilt("CreateNewRelief"); return {}; }
void NewReliefSizeDialog() { NotBuilt("NewReliefSizeDialog"); }
void OpenReliefFile() { NotBuilt("OpenReliefFile"); }
bool LoadReliefFile(std::string_view) { NotBuilt("LoadReliefFile"); return {}; }
bool SaveReliefAs() { NotBuilt("SaveReliefAs"); return {}; }
void ReliefSaveMenu() { NotBuilt("ReliefSaveMenu"); }
