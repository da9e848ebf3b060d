// Contours cut in several passes, each deeper than the one before and entered on a ramp. Holding tabs may keep the
// part in place, and finishing contours may follow at the full depth. Depths are positive downwards.
// Without tabs and finishing contours: depth_passes.h.
#pragma once
#include "services/vector_records.h"

struct TTabbedPasses {
    float startDepth = 0, finalDepth = 0;
    float finishingDepth = 0;                 // of the finishing contours
    float infeed = 1;
    float rampFromVertical = 20;              // degrees
    bool withApproach = true;                 // the finishing contours are reached and left on short curves
    bool crossesArea = false;                 // the contours clear all that lies inside them, so the tool may stay down on its way to the next pass
    int tabCount = 0;
    float tabAngle = 90, tabWidth = 3, tabHeight = 0.2f;    // degrees, to the first tab
};
// The finishing contours lie beside the others. False: stopped by the user, or ErrorPathTooLong, and the path is as it was.
bool AppendDepthPasses(TVectorArray& path, const TVectorArray& contours, const TVectorArray& finishing, const TTabbedPasses& passes);

struct TEntryRamp {
    float length = 0, depth = 0;              // it sinks by the depth
    float endDepth = 0;                       // of its last point, on the contour's start
    float sideways = 0;                       // how far beside the contour it begins: to the left, below 0 to the right
    bool last = false;                        // of the last pass: it leads along a closed contour's end, twice as long, and no pass has to level it
};
TVectorArray BuildEntryRamp(const TVectorArray& contour, const TEntryRamp& ramp);
