// NC programs of any controller, as far as their moves go: G0 to G3 with X, Y, Z, I, J and R, and the tool, feed and speed
// of each path. Other words are passed over; the warning names those that would have changed the paths.
#pragma once
#include <string_view>

#include "formats/imported.h"

enum TArcCentres { CentresAbsolute = 1, CentresAutomatic = 2, CentresRelative = 3 };
struct TDinIsoImportOptions {
    int ArcCentres = CentresAutomatic;        // what I and J mean
    bool WithDepths = true;                   // moves are separate lines with their depth
    bool WithTools = false;                   // with depths: each tool gets a path
    bool Millimetres = true;                  // else inches
    bool RapidsWithoutDepth = true;           // they are contour starts
    std::optional<int> Dialect = {};          // of a program of ours
};

struct TDinIsoProgram {
    TImported imported;
    double highestCut = 0;                    // above 0: the program's zero isn't at the top of the work
    bool usesK = false;                       // arcs in another plane, which come out wrong
};
TDinIsoProgram ReadDinIsoProgram(std::string_view text, const TDinIsoImportOptions& options = {}, std::string_view fileName = {});

std::optional<int> DialectNamedIn(std::string_view program);       // by the head that we write

void ImportDinIsoProgram();
