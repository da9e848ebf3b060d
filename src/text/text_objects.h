// The texts as objects of the drawing: where they lie, and what happens to them when the whole drawing changes.
// Layer -1 means all.
#pragma once
#include <span>

#include "services/text_records.h"
#include "services/vector_records.h"
#include "store/layer_files.h"

TExtentsRecord TextObjectsExtents(int layer);
TExtentsRecord ExtentsOfTexts(std::span<const int> numbers);               // of their letters alone
bool TransformTextObjects(int layer, const TPointTransform& transform);   // moves or scales them
void ScaleTextLine(TTextLineRecord& line, float factor);                   // its sizes, not its place
bool AskTextInGraphic(int layer);             // offers to turn them into vectors first; false: cancelled

void ConnectDrawingTexts();                   // at start-up: the drawing shows, measures and extracts its texts
