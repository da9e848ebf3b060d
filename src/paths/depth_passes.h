// Paths that reach their depth in several passes, each entered on a ramp or sunk along the contour as a helix.
// Depths are positive downwards; a 2-D point lies at its tool's depth. Plunge angles are degrees from the surface.
// With holding tabs or finishing contours: ramps_and_tabs.h.
#pragma once
#include <optional>

#include "services/general_settings.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

struct TDepthPassSettings {
    float extraDepth = 0;                     // added to every pass, but not under holding tabs
    float infeed = 1;
    bool equalPasses = true;                  // else the remainder comes last
    float plungeAngle = 90;                   // below 5 the passes are helical
    bool contourWise = false;                 // each contour to its full depth before the next; helices always are
};
TDepthPassSettings DepthPassSettingsOf(const TGeneralSettings& settings);

int DepthPassCount(float depth, float infeed);                    // 1 without an infeed, 999 at most

// All contours of these paths, with the tools that their headers name; the given one serves until the first header.
// Nothing: stopped by the user, helices were wanted for an open contour, which the user was told, or there would be too many points.
std::optional<TVectorArray> CutInDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings, float* deepest = nullptr);
// The same, and noted in the operation list, so that it can be done again with other settings.
std::optional<TVectorArray> GenerateDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings);

struct TPassSeries {
    float depth = 0, extraDepth = 0;          // of the deepest point, and added to all
    int count = 0;                            // 0: as many as the infeed takes
    float infeed = 1;
    bool equalSections = false;               // for a tool with flanks: each pass takes away the same
    float plungeAngle = 90;
    bool contourWise = false;
    bool ofCutOut = false;                    // or of holes
};
// All contours pass by pass. False: stopped by the user, or ErrorPathTooLong, and the output is as it was.
bool AppendRampedPasses(TVectorArray& output, const TVectorArray& contours, const TPassSeries& passes, const TToolRecord& tool);

// In one pass, from the depth that is cut already. With 89.9 degrees or more the paths stay as they are.
void AppendWithRampPlunges(TVectorArray& output, const TVectorArray& paths, float plungeAngle, float startDepth, float endDepth, const TToolRecord& tool);
