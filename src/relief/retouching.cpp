#include "relief/retouching.h"

#include "shell/services/not_built.h"

void ReliefRetouchMenu() { NotBuilt("ReliefRetouchMenu"); }
void ReliefRetouchToolsMenu() { NotBuilt("ReliefRetouchToolsMenu"); }
void ReliefTwoPointEdit() { NotBuilt("ReliefTwoPointEdit"); }
void ReliefBrushCommand() { NotBuilt("ReliefBrushCommand"); }
void ReliefRampCommand() { NotBuilt("ReliefRampCommand"); }
void ReliefRegionFromPoint() { NotBuilt("ReliefRegionFromPoint"); }
void ReliefRowProfileProbe() { NotBuilt("ReliefRowProfileProbe"); }
