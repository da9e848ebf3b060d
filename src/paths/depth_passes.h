// Paths that reach their depth in several passes, each entered on a ramp or sunk along the contour as a helix.
// Depths are positive downwards; a 2-D point lies at its tool's depth. Plunge angles are degrees from the surface.
#pragma once
#include <optional>
#include <string_view>

#include "shell/services/general_settings.h"
#include "shell/services/tool_record.h"
#include "shell/services/vector_records.h"

constexpr float SteepestHelix = 5;            // below that plunge angle passes are helical
constexpr float SmallestInfeed = 0.001f;      // less counts as no infeed at all: one pass

struct TDepthPassSettings {
    float extraDepth = 0;                     // added to every pass
    float infeed = 1;
    bool equalPasses = true;                  // else the remainder comes last
    float plungeAngle = 90;
    bool contourWise = false;                 // each contour to its full depth before the next; helices always are
};
TDepthPassSettings DepthPassSettingsOf(const TGeneralSettings& settings);

int DepthPassCount(float depth, float infeed);

// All contours of a file of paths, with the tools that their headers name; the given one serves until the first header.
// Nothing: stopped by the user, or helices were wanted for an open contour, which the user was told.
std::optional<TVectorArray> CutInDepthPasses(const TVectorArray& paths, const TToolRecord& tool, const TDepthPassSettings& settings);
// The same from a file, and noted in the operation list, so that it can be done again with other settings.
std::optional<TVectorArray> GenerateDepthPasses(std::string_view pathFile, const TToolRecord& tool, const TDepthPassSettings& settings);

struct TPassSeries {                          // of one group of contours
    float depth = 0, extraDepth = 0;
    int count = 0;                            // 0: as many as the infeed takes
    float infeed = 1;
    bool equalSections = false;               // for a pointed tool: each pass takes away the same
    float plungeAngle = 90;
    bool contourWise = false;
};
bool AppendRampedPasses(TVectorArray& output, const TVectorArray& contours, const TPassSeries& passes, const TToolRecord& tool);  // false: stopped by the user

// Each contour gets a ramp from the start depth to the end depth; with 89.9 degrees or more it stays as it is.
void AppendWithRampPlunges(TVectorArray& output, const TVectorArray& paths, float plungeAngle, float startDepth, float endDepth);
void InsertRampPlunges(TVectorArray& output, const TVectorArray& paths, float startDepth, float endDepth, float rampLength);
