#include "edit/guide_lines.h"

#include "shell/services/not_built.h"

constinit int SnapCatchValue = SnapCurrentLayer;

bool SnapToHelpLines(TVectorRecord2D&) { NotBuilt("SnapToHelpLines"); return false; }
bool SnapToNearestPointInFile(std::string_view, TVectorRecord2D&, float) { NotBuilt("SnapToNearestPointInFile"); return false; }
bool SnapToNearestElement(TVectorRecord2D&, int) { NotBuilt("SnapToNearestElement"); return false; }
bool SnapPointToNearest(TVectorRecord2D&, int) { NotBuilt("SnapPointToNearest"); return false; }
TVectorRecord2D SnapCursor() { NotBuilt("SnapCursor"); return {}; }
void SnapBoxToHelpLines(TExtentsRecord&) { NotBuilt("SnapBoxToHelpLines"); }
bool CursorNearHelpLine() { NotBuilt("CursorNearHelpLine"); return false; }
void InputStepWithSnap(std::string&) { NotBuilt("InputStepWithSnap"); }
void InputStepWithSnapOrtho(const TVectorRecord2D&, std::string&) { NotBuilt("InputStepWithSnapOrtho"); }
void RunHelpLineCommand(int) { NotBuilt("RunHelpLineCommand"); }
