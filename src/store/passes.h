// Contours with holding tabs, and those that are cut in several passes, each deeper than the one before: as one element that comes back over its own way, or
// as an element for each pass. Whoever turns, orders, scales or starts elements elsewhere asks here: the ground above has to go first.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "services/vector_records.h"

// Depths of its own among flat points, which lie at the depth of the tool.
bool HasTabs(std::span<const TVectorRecord> element);

// Deeper than before: passes, a helix or a ramp. Turned round it would begin at the bottom.
bool ComesBackDeeper(std::span<const TVectorRecord> element);

// Slopes from the depth of the tool to one of its own. Turned round it would do that on the other side of the corner.
bool SlopesOneWay(std::span<const TVectorRecord> element);

// Equal for the passes over one contour, whatever their depths and ramps.
std::string WayOf(std::span<const TVectorRecord> element);
std::vector<int> PassNumbers(std::span<const std::span<const TVectorRecord>> elements);      // how many before each go the same way, less deep
bool HasOtherPasses(std::span<const TVectorRecord> element, std::span<const TVectorRecord> others);
constexpr int TakeWithPasses = 32;             // of the flags of PickElementAt: the other passes come along
std::vector<bool> CutInPasses(std::span<const TVectorRecord> records);    // each of ElementsOf, of either sort
