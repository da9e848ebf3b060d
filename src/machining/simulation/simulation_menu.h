// The choice between the simulations of the current layer's paths, and their settings.
#pragma once

void SimulationMenu();                        // 1003
