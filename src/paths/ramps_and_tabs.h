// Contours cut in several passes, each deeper than the one before and entered on a ramp. Holding tabs may keep the
// part in place, and a finishing contour may follow at the full depth. Depths are positive downwards.
#pragma once
#include <string_view>

struct TRampedPasses {
    float startDepth = 0, finalDepth = 0;
    float finishingDepth = 0;                 // of the finishing contour
    float infeed = 1;
    float rampAngle = 20;                     // degrees from the vertical
    float clearance = 0;                      // between contour and finishing contour; 0: as they lie
    char mode = 'E';                          // 'L' finishes with approach and retreat, 'l' without, 'E' doesn't
    bool continues = false, toTheRight = false;
    int tabCount = 0;
    float tabAngle = 90, tabWidth = 3, tabHeight = 0.2f;    // degrees, to the first tab
};
bool AppendDepthPasses(std::string_view contourFile, std::string_view finishingFile, std::string_view output, const TRampedPasses& passes);
