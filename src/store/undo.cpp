#include "store/undo.h"

#include "shell/services/not_built.h"


void TakeUndoSnapshot(int) { NotBuilt("TakeUndoSnapshot"); }
void TakeUndoSnapshotOfLayer(int) { NotBuilt("TakeUndoSnapshotOfLayer"); }
bool RestoreUndoSnapshot(bool)
{
    NotBuilt("RestoreUndoSnapshot");
    return {};
}
void FreeUndoStores() { NotBuilt("FreeUndoStores"); }
void TakeReliefUndoSnapshot() { NotBuilt("TakeReliefUndoSnapshot"); }
void ReliefUndo() { NotBuilt("ReliefUndo"); }
void ReliefRedo() { NotBuilt("ReliefRedo"); }
void DeleteReliefUndoFiles() { NotBuilt("DeleteReliefUndoFiles"); }
