// The choice between the simulations of the current layer's paths, and their settings.
#pragma once

void SimulationMenu();                        // 1003
void VolumeViewCommand();                     // 1203: what they leave of the plate, in 3D
