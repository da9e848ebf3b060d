// The vectors that relief objects are made from: the selection (VekAR1.TMP), the pool of vectors that are no objects yet
// (VekArZw.TMP), and the objects' own file, which is a layer of the drawing.
#pragma once
#include <span>
#include <string>

#include "services/vector_records.h"
#include "store/layer_files.h"

extern bool ShowObjectVectors, ShowPoolVectors;           // in the relief's view; the editor and its commands switch them

std::string ObjectVectorFileName();           // the file of ReliefObjectLayer
void SetReliefObjectLayer(int layer, bool redraw);
void TakeObjectsAlong(std::span<const TPointTransform> way);     // and the pool, with the relief to its new place

TVectorArray LoadActiveVectors();
bool SaveActiveVectors(const TVectorArray& records);
bool SelectionHasSeveralElements();

void PickObjectVectors();                     // into the selection; the objects stay in their file
// The first step of a new object's dialog: vectors leave the pool and become the selection. False: there is none.
bool FinishVectorOperation(int helpTopic);
void ReliefObjectsToSelection();              // the selection, or objects that the user picks, copied into the pool

void DrawActiveVectorsHighlighted();
void DrawIntermediateVectors();               // the objects and the pool, as far as they are shown
