// Flat paths over a shape get their depth from a profile: each point the height that the profile (ChosenProfileFile) has at
// the point's distance from the shape's outline. What fails is left in ErrorCode, and the layer stays as it was.
#pragma once
#include <optional>
#include <vector>

#include "store/correction_parameters.h"
#include "vectorops/profiles/profile_curves.h"

// The paths are measured a step apart. With weights, each point of the outline spreads the profile shrunk by its factor,
// and the least depth counts; without, the nearest point decides. Nothing: the user has stopped it.
enum TOutlineWeights { WithoutWeights, WithWeights };
std::optional<TVectorArray> PathsWithProfileDepths(const TVectorArray& paths, std::vector<TWalkedPoint> outline, TOutlineWeights weights,
                                                   const TProfileTable& profile, float step);

// Without paths the contours are hatched, a step apart. Nothing: stopped, or it failed.
std::optional<TVectorArray> ConvertToH2R(const TVectorArray& contours, const TVectorArray& paths, float step);

std::optional<TVectorArray> DepthHatchOfDrawing(const TCorrectionParams& settings);      // of layer 0, shaped further by the layers 1 to 3
constexpr int DepthHatchLayer = 11;           // of the 3-D path layers
void ConvertDrawingToH2R();                   // asks for the profile; that hatch becomes the layer
