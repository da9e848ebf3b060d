// Profiles with a few numbers: shapes by their number, and the built-in ones #Rad001.000 to #Rad005.000.
#pragma once
#include <string>
#include <string_view>

#include "edit/profile_tools.h"

TVectorArray EmitProfilePoints(const TProfileToolParams& shape, int steps);          // steps: lines of a Bezier curve
std::string ResolveBuiltinProfile(std::string_view name, int steps);       // a built-in one is made as Standard.LG1; other names stay
bool WriteProfileFile(int shape, std::string_view file, float width, float second);
