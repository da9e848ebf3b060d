// Moving, turning, scaling and mirroring the selection, with the mouse or by typed values.
#pragma once
#include "store/layer_files.h"

enum TTransformMode {
    TransformMove = 1, TransformScale, TransformStretchX, TransformStretchY, TransformSlant, TransformRotate, TransformMoveX, TransformMoveY,
    TransformToPosition = 16,                 // added: typed values say where to, not how far
};
enum TTransformCopies { TransformWithoutCopies = 0, TransformLeavesCopies = 1, TransformNewElements = 2 };   // cancelled, new ones go again
void TransformSelectionInteractively(int mode, int copies);

// One step after the other, and then the view is drawn again. What would leave nothing of it is refused.
enum TSelectionChangeFlags {
    ChangeLeavesCopy = 1,
    ChangeWithoutUndo = 2,                    // for a tool that sees to it itself; it finds its points by their order, so nothing turns round
};
void TransformSelectionFile(const std::vector<TPointTransform>& steps, int flags = 0);

void MoveVectors(bool copy);                  // 67 and 68
void RotateVectors();                         // 62
void RotateSelectionQuarter(bool counterClockwise);
void ScaleVectors();                          // 66
enum TScaledLength { ScaledDistanceX = 1, ScaledDistanceY, ScaledWidth, ScaledHeight };
void ScaleSelectionToLength(TScaledLength length);
void MirrorAtBoxEdge();                       // 60
void MirrorAtDraggedLine();                   // 61
void InsertVectorFileAtPoint();               // 799
