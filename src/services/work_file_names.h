// The work files that many modules share, in the program's folder.
#pragma once
#include <string_view>

constexpr std::string_view SelectionFile = "VekAR1.TMP";     // the selected elements; outputs collect their layers in it
constexpr std::string_view TextStoreFile = "HS01.TMP";       // the drawing's texts
constexpr std::string_view PropertyFile = "EIGENSCH.TMP";    // a line for each object number
constexpr std::string_view WorkFrameFile = "RAHMEN.TMP";

// What was selected while a module runs that has a selection of its own. The relief editor keeps its free vectors there,
// which are also the area that machining keeps inside.
constexpr std::string_view ParkedFile = "VekArZw.TMP";

// Scratch: "VekAR2.TMP" to "VekAR12.TMP" hold something only as long as one command runs. Whoever calls an engine that
// works on files looks which of them it needs. Two outlast a call: 2 is shown by ModePathLayers and has the profile that
// was drawn or chosen last, 12 the one that runs along contours.

// Which relief these belong to (relief/relief_results.h).
constexpr std::string_view ReliefOfObjectsFile = "RELAR0.SUM";           // the one that the objects have left
constexpr std::string_view ReliefOfPathsFile = "PLayer.SUM";             // the one that was machined
