#include "text/sign_editor.h"

#include "shell/services/not_built.h"

void RunSignTextEditor(TSignEditorMode) { NotBuilt("RunSignTextEditor"); }
