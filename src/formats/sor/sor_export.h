// Vectors as a SOR program: flat, or for tool paths with the plunges and retracts that carry their depth.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

struct TSorOptions {
    bool WithDepths = false;
    bool WithReAndRa = true;                  // two lines around the drawing that some machines want
    int DepthFactor = -1;                     // heights of the machine for a millimetre below the flying height; 0: all is flat
};
std::string WriteSorProgram(const TVectorArray& records, const TSorOptions& options);

void ExportSorProgram(std::string_view file);
