// The texts as objects of the drawing: where they lie, and what happens to them when the whole drawing changes.
// Layer -1 means all.
#pragma once
#include <span>

#include "services/text_records.h"
#include "services/vector_records.h"
#include "store/layer_files.h"

TExtentsRecord TextObjectsExtents(int layer);
TExtentsRecord ExtentsOfTexts(std::span<const int> numbers);               // of their letters alone
void TransformTextLine(TTextLineRecord& line, const TPointTransform& transform);        // one that can't have the new shape only moves
bool TextsCanStretch(int layer);              // as none on an arc can
bool TransformTextObjects(int layer, const TPointTransform& transform, int first = 1);  // from this line on
void ScaleTextLine(TTextLineRecord& line, float factor);                   // its sizes, not its place
enum TTextsAnswer { TextsCancelled, TextsToVectors, TextsStay };
TTextsAnswer AskTextInGraphic();              // offers to turn them into vectors first

void ConnectDrawingTexts();                   // at start-up: the drawing shows, measures and extracts its texts
