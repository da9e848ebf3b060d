// The window at the right edge that turns a 3-D view: a block as it would lie, the fixed views, steps of turn and tilt
// (also on the arrow keys), and how it is drawn.
#pragma once
#include "edit/path_view_3d.h"

enum TViewKind { ViewPlain = 0, ViewAsGrid = 1, ViewAsLines = 2, ViewAsPoints = 3, ViewAsFaces = 4 };

TViewOutcome View3DDialog(TViewAngles& view);             // accepted or cancelled; a cancel leaves the angles alone
TViewOutcome Run3DViewPanel(TViewAngles& view, bool ofReliefPaths);      // waits for one choice
TViewOutcome RunReliefViewPanel(TViewAngles& view, bool& wantsSolid);    // the same with a button that asks for a solid
