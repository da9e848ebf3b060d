// What a machine will do with a file of paths, shown in the work area at the speed of their tools.
#pragma once
#include <string_view>

#include "services/vector_records.h"

struct TPathPlay {
    int color = 12;                          // of paths that name no tool
    bool track = false;                       // as wide as the tool cuts, else a line
    bool rapidMoves = false;                  // shown on their way, else jumped
    float feedFactor = 1;                     // the user may change it while it runs
    bool overRelief = false;                  // the finished shape is worked out first and shown below
    int resolution = 1;                       // of that shape, 0 to 5
    bool lit = false;
};
bool PlayPathFile2D(std::string_view file, const TPathPlay& play);      // false: stopped by the user, or there was nothing to play
TVectorArray ReadPathsToPlay(std::string_view file);                    // empty: nothing to play or no tool for it, the user was told
