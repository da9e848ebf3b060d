#include "text/sign_module.h"

#include "shell/services/not_built.h"

constinit int MainFunction = 0;

void CreateNewSign() { NotBuilt("CreateNewSign"); }
void CreateNewSerialSign() { NotBuilt("CreateNewSerialSign"); }
void SelectAndPickTextLine(int) { NotBuilt("SelectAndPickTextLine"); }
bool PickTextLineAtCursor(int) { NotBuilt("PickTextLineAtCursor"); return false; }
void RunGraphicText() { NotBuilt("RunGraphicText"); }
void RunSignTextEditorModule() { NotBuilt("RunSignTextEditorModule"); }
bool RunSignModule() { NotBuilt("RunSignModule"); return false; }
void RunSignWizard() { NotBuilt("RunSignWizard"); }
void ReadTextLineToCurrent(int) { NotBuilt("ReadTextLineToCurrent"); }
