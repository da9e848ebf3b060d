#include "machining/simulation/player_2d.h"

#include "shell/services/not_built.h"

void SimulationMenu() { NotBuilt("SimulationMenu"); }
void PlayPathFile2D(std::string_view, const TPathPlay&) { NotBuilt("PlayPathFile2D"); }
