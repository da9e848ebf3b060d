#include "machining/contour_milling.h"

#include "shell/services/not_built.h"

void MillContourCommand() { NotBuilt("MillContourCommand"); }
void PathAsDrawnCommand() { NotBuilt("PathAsDrawnCommand"); }

bool RerunContourMilling()
{
    NotBuilt("RerunContourMilling");
    return false;
}
