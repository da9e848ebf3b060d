// What an output does with the contours of a layer that holds no tool paths: each becomes a path of the layer's tool,
// beside its line, on it or with a hole's cycle, as the mark in its start says.
#pragma once
#include "services/tool_record.h"
#include "services/vector_records.h"

// Appends to out. False: stopped by the user.
bool AppendMachinedContours(const TVectorArray& layer, int number, TToolRecord tool, TVectorArray& out);

TVectorArray WithoutReliefObjects(const TVectorArray& layer);     // no cutter follows the lines that shape a relief
