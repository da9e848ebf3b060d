// The vectors that relief objects are made from: the selection (SelectionFile), the pool of vectors that are no objects yet
// (VekArZw.TMP), and the objects' own file, which is a layer of the drawing.
#pragma once
#include <set>
#include <span>
#include <string>
#include <vector>

#include "services/vector_records.h"
#include "store/file_changes.h"
#include "store/layer_files.h"

extern bool ShowObjectVectors, ShowPoolVectors;           // in the relief's view; the editor and its commands switch them

std::string ObjectVectorFileName();           // the file of ReliefObjectLayer
void SetReliefObjectLayer(int layer, bool redraw);

// All that shapes the relief, on the way to the relief's new place: its objects, and those of the layers that they insert.
// Other contours, such as a lettering, stay where they were drawn.
struct TObjectsOnTheirWay {
    std::vector<TFileContent> files = {};     // to be replaced once the relief is there
    std::set<std::string> leftBehind = {};    // titles of kinds that give other heights there
};
TObjectsOnTheirWay TakeObjectsAlong(std::span<const TPointTransform> way);
bool HasReliefObjects(int layer);

TVectorArray LoadActiveVectors();
bool SaveActiveVectors(const TVectorArray& records);
bool SelectionHasSeveralElements();

void PickObjectVectors();                     // into the selection; the objects stay in their file
void SayWhereVectorsComeFrom();
bool RequirePool();                           // else the user is told that
// The first step of a new object's dialog: vectors leave the pool and become the selection. False: there is none.
bool FinishVectorOperation(int helpTopic);
bool AddFreeVectors(const TVectorArray& made);            // to the pool, as new ones

void DrawActiveVectorsHighlighted();
void DrawIntermediateVectors();               // the objects and the pool, as far as they are shown
