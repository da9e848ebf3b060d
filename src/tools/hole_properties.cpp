#include "tools/hole_properties.h"

#include "shell/services/not_built.h"

void EditMachiningProperty() { NotBuilt("EditMachiningProperty"); }
THoleOperation HoleOperationOfElement(float) { NotBuilt("HoleOperationOfElement"); return {}; }
