// What the ways of machining a photograph share: the picture, which is the current relief with white on top, the tool,
// and the result, which is one path in 3-D path layer 0. What fails or is stopped leaves the result before it.
#pragma once
#include <optional>

#include "pictures/photo/photo_parameters.h"
#include "relief/relief_grid.h"
#include "services/tool_record.h"

TReliefGrid LoadPhoto();                      // a work grid; no cells: the user was told
TReliefGrid PhotoAsSet(TReliefGrid photo, const TPhotoCutParams& params);      // inverted where the settings want it
inline float PhotoWidth(const TReliefHeader& h) { return h.Columns * h.SpacingX; }
inline float PhotoHeight(const TReliefHeader& h) { return h.Rows * h.SpacingY; }
inline float PhotoDepth(const TReliefHeader& h) { return float(h.RawMax - h.RawMin) * h.ZFactor; }

bool CheckPhotoTool(const TToolRecord& tool); // tells the user what is wrong
void PreparePhotoTool();                      // the settings name a usable tool afterwards; none of the user's is overwritten
float HatchSpacing(TToolRecord tool, float percent, float depth);

// Plane lines at the depth of the picture's tones, and these cut pass by pass. Nothing: stopped by the user.
std::optional<TVectorArray> DrapeOnPhoto(const TVectorArray& lines, const TReliefGrid& photo, float greyCurve);
int PhotoPassCount(float depth, float passDepth);
std::optional<TVectorArray> CutPhotoInPasses(const TVectorArray& draped, const TReliefGrid& photo, float passDepth);

bool GoesOnAt(int progress);                  // for long loops: moves the bar; false: stopped by the user

// False too when nothing in them cuts. Without a box, that of the paths goes into their header.
bool WritePhotoPaths(const TToolRecord& tool, const std::optional<TVectorArray>& paths, const std::optional<TExtents3D>& box = {});
void ClearOtherPathLayers();
void ShowPathsAsRelief(const TVectorArray& path, bool lit, bool byLaser);           // what its tool leaves of the work, in the view as it is
