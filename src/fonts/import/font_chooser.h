// Lets the user pick an installed font from a list that shows each one in its own letters.
#pragma once
#include <optional>

#include "platform/outlines.h"

std::optional<TInstalledFont> ChooseInstalledFont();          // nothing when cancelled
