#include "edit/object_snap.h"

#include "shell/services/not_built.h"

void SnapPoint(const TVectorRecord2D&, std::string&, int) { NotBuilt("SnapPoint"); }
