#include "relief/work_files.h"

#include "shell/services/not_built.h"

void MakeReliefUndo() { NotBuilt("MakeReliefUndo"); }
