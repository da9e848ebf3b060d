// Contours cut in several passes, each deeper than the one before and entered on a ramp. Holding tabs may keep the
// part in place, and a finishing contour may follow at the full depth. Depths are positive downwards.
#pragma once
#include "shell/services/vector_records.h"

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
// False: stopped by the user, and the path is as it was.
bool AppendDepthPasses(TVectorArray& path, const TVectorArray& contours, const TVectorArray& finishing, const TRampedPasses& passes);

struct TEntryRamp {
    float length = 0, depth = 0;              // it sinks by the depth
    float endDepth = 0;                       // of its last point
    float sideways = 0;                       // how far beside the contour it begins, to the left
    bool last = false;                        // of the last pass: it leads along the contour's end into its start
};
TVectorArray BuildEntryRamp(const TVectorArray& contour, const TEntryRamp& ramp);
void AppendFlatPass(TVectorArray& path, const TVectorArray& contour, float depth);
