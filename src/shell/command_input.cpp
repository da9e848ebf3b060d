#include "shell/command_input.h"

#include "shell/services/not_built.h"

constinit int HandPanFlags = 0;

void WaitForCommand() { NotBuilt("WaitForCommand"); }
void CheckPointerLeftView() { NotBuilt("CheckPointerLeftView"); }
void ReleaseMarkButton() { NotBuilt("ReleaseMarkButton"); }
void ReleaseBarButtons() { NotBuilt("ReleaseBarButtons"); }
void WaitButtonsReleased() { NotBuilt("WaitButtonsReleased"); }
