// The work files that many modules share, in the program's folder.
#pragma once
#include <string_view>

constexpr std::string_view SelectionFile = "VekAR1.TMP";     // the selected elements; outputs collect their layers in it
constexpr std::string_view TextStoreFile = "HS01.TMP";       // the drawing's texts

// Which relief these belong to (relief/relief_results.h).
constexpr std::string_view ReliefOfObjectsFile = "RELAR0.SUM";           // the one that the objects have left
constexpr std::string_view ReliefOfPathsFile = "PLayer.SUM";             // the one that was machined
constexpr std::string_view ReliefOfPhotoFile = "WLayer.SUM";             // the picture that was rastered
