// A black and white picture as dots: one on every pixel that is brighter than the middle grey, row after row in a meander.
#pragma once
#include "pictures/photo/photo_paths.h"

enum TDotKind { DrilledDots, BlastedDots };   // the nozzle doesn't lift between its dots
std::optional<TVectorArray> GenerateThresholdDots(const TReliefGrid& photo, bool inColumns, TDotKind kind);       // nothing: stopped

// On the current relief. True: there are new paths.
bool DitherPictureCommand();                  // 1793
bool StoneBlastingCommand();
