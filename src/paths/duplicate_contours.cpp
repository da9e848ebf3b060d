#include "paths/duplicate_contours.h"

#include "shell/services/not_built.h"

int RemoveDuplicates(TVectorArray&) { NotBuilt("RemoveDuplicates"); return 0; }
void RemoveDuplicateContours(std::string_view) { NotBuilt("RemoveDuplicateContours"); }
