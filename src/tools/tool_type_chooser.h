// Twenty templates to begin a tool with, each drawn to scale.
#pragma once
#include <optional>

#include "services/tool_record.h"

std::optional<TToolRecord> ChooseToolType(int x, int y);  // the window's corner; nothing when it was closed
