// The vectors that relief objects are made from: the selection (VekAR1.TMP), the pool of vectors that are no objects yet
// (VekArZw.TMP), and the objects' own file, which is a layer of the drawing.
#pragma once
#include <string>

#include "services/vector_records.h"

extern bool ShowObjectVectors, ShowPoolVectors;           // in the relief's view; the editor and its commands switch them

std::string ObjectVectorFileName();           // the file of ReliefObjectLayer
void SetReliefObjectLayer(int layer, bool redraw);
void TakeReliefObjectUndo(bool withPool);

TVectorArray LoadActiveVectors();
TVectorArray LoadActiveVectorsWithBox(TExtentsRecord& box);              // pen-ups have become contour starts
bool SaveActiveVectors(const TVectorArray& records);
bool SelectionHasSeveralElements();
bool UnmarkSelectionLines();                  // kind 12 becomes kind 10 with z 0

void PickObjectVectors();                     // into the selection; the objects stay in their file
void PickObjectVectorsCut();
// The first step of a new object's dialog: vectors leave the pool and become the selection. False: there is none.
bool FinishVectorOperation(int helpTopic);
void ReliefObjectsToSelection();              // the selection, or objects that the user picks, copied into the pool

// The element takes the place of all records from the first start with that z up to the next start with another one.
// Without such a start, and for key 0, it goes to the end.
void ReplaceObjectRecords(TVectorArray& objects, float key, const TVectorArray& element);
bool StoreObjectVectors(float key);           // that, with the selection in the objects' file

void DrawActiveVectors();
void DrawActiveVectorsHighlighted();
void DrawIntermediateVectors();               // the objects and the pool, as far as they are shown
