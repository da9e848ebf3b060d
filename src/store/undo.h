// Undo and redo of the drawing, in memory. Each step is the whole drawing as it was, wherever its elements lie: in their
// layers, selected, or parked while a module runs. Relief and relief paths go with the steps that change them.
// A step is undone where it is seen, and takes back only what it has changed: drawing, relief or both. What isn't a step
// stays as it is now: the file note, the text settings, the layer count.
#pragma once
#include <functional>

enum TUndoFlags {                             // what goes with the elements, their layers and properties, which are always kept
    UndoTexts = 8,
    UndoObjectLayer = 64,
    UndoPlate = 256,
    UndoReliefFile = 512,                         // copied to the disk
    UndoReliefPaths = 1024,
    UndoLastRecord = 2048,                        // of the spreadsheet that the texts came from
    UndoPhotoPaths = 4096,
};
void TakeUndoSnapshot(int flags = 0);         // before the change; one too large for it is made without
void MoveGuideLines(float x, float y);        // with the drawing's zero point; the step moves all back that there are by then
bool RestoreUndoSnapshot(bool redo);          // true: the drawing changed and wants to be drawn
void EndUndoStep();                           // what changes from now on, such as the selection, isn't part of the last one
void FreeUndoStores();                        // forgets the history

// When the command asks for more memory than there is, what it has changed is taken back, and the user is told: false.
bool RunWithinMemory(const std::function<void()>& command);

struct TOneUndoStep {                         // all snapshots that are taken while one lives are one step
    TOneUndoStep();
    ~TOneUndoStep();
    TOneUndoStep(const TOneUndoStep&) = delete;

private:
    const bool outer;
};

void DeleteReliefUndoFiles();                 // when the relief is discarded: the drawing keeps its steps
