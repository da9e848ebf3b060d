// The list of relief objects at the right edge: 21 rows around the current object, each with its number, icons and a summary.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "reliefobjects/object_layer.h"
#include "services/screen_region.h"

constexpr int ObjectListWidth = 192, ObjectListHeight = 340, TextObjectList = 2327;

// Order holds the indexes of the layer's objects as they are listed; current is a place in it.
void DrawObjectListRows(const TScreenRegion& area, const TObjectLayer& layer, std::span<const size_t> order, size_t current);
int ObjectListRowAt(const TScreenRegion& area, int y);     // 0 the current one, below 0 those before it
std::vector<size_t> OrderAsStored(const TObjectLayer& layer);

enum TObjectColor { ColorOfPickedObject = 12, ColorOfObjects = 13 };
void DrawReliefObject(const TObjectLayer& layer, size_t index, TObjectColor color);
void DrawObjectNumbers(const TObjectLayer& layer, std::span<const size_t> order);      // their places in it, at their starts
void DrawGridPicture(const TReliefGrid& workGrid, const TScreenRegion& area);       // in grey, as large as it fits
