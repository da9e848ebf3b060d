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

constexpr std::string_view ShownPathsFile = "VekAR2.TMP";    // what ModePathLayers shows
constexpr std::string_view DrawnProfileFile = ShownPathsFile;            // there lies the profile that was drawn or opened last, too
constexpr std::string_view ChosenProfileFile = "VekAR12.TMP";            // the profile that runs along contours, until another is chosen

// Scratch: "VekAR3.TMP", "VekAR10.TMP", and "VekAR2.TMP" where it isn't shown, hold something only as long as one command runs.

// Which relief these belong to (relief/relief_results.h).
constexpr std::string_view ReliefOfObjectsFile = "RELAR0.SUM";           // the one that the objects have left
constexpr std::string_view ReliefOfPathsFile = "PLayer.SUM";             // the one that was machined
