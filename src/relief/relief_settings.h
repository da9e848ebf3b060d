// Settings of the relief.
#pragma once
#include <string>
#include <string_view>

#include "store/new_relief_settings.h"

std::string ReliefFolder();                   // where relief files were opened or saved last
void SetReliefFolder(std::string_view fileInIt);

// The switch that lays paths onto the relief where it stands, z offset included.
bool ProjectionOn();
