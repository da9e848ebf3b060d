// The rapid move to a new piece of path, behind a tool change when the path wants another tool.
#pragma once
#include <string_view>

#include "post/nc_patterns.h"
#include "post/writer.h"

void WriteToolChangeAndApproach(TNcBlockWriter& nc, std::string_view axisWords);
bool HasChangeWord(int dialect);                         // M6 or what the controller's options name in its place
bool AsksForTools(const TNcBlockWriter& nc);             // false: the machine would go on with the last one
bool ChangeEndsHigh(int dialect);                        // the path's approach leads over the clamps; false: the change has gone there itself

// The controller's tool change.
TNcPattern PlainIsoToolChange(int dialect);
TNcPattern ToolLengthToolChange(int dialect);
TNcPattern ConversationalToolChange(int dialect);
TNcPattern MachineSpecificToolChange(int dialect);
