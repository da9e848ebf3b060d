// The heights of one relief object: computed, or taken from the file in which they were kept. Such a grid is believed only
// while everything that it was made from is as it was, so nobody has to think of throwing one away.
#pragma once
#include <optional>

#include "reliefobjects/object_model.h"

enum TGridKeeping { KeepAsObjects, KeepAsPreview };        // a preview leaves the stored object's own grid alone

// None: the object has a problem, or ErrorCode says why.
std::optional<TReliefGrid> GridOfObject(TReliefObject& object, const TReliefGrid& below, TGridKeeping keeping);
bool RoomForGrids(int64_t bytes);             // with what always stays free on the disk
int64_t BytesFreeForGrids();
