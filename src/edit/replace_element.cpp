#include "edit/replace_element.h"

#include "shell/services/not_built.h"

void ReplaceElement(TReplacement) { NotBuilt("ReplaceElement"); }
