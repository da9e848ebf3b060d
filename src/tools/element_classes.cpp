#include "tools/element_classes.h"

#include "shell/services/not_built.h"

TElementClasses ClassifyPathElements(std::string_view, int) { NotBuilt("ClassifyPathElements"); return {}; }
int SingleElementKind(std::string_view) { NotBuilt("SingleElementKind"); return 0; }
bool AssignObjectProperty(std::string_view, std::string_view, std::string_view, bool) { NotBuilt("AssignObjectProperty"); return false; }
