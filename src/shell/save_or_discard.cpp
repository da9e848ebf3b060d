#include "shell/save_or_discard.h"

#include "shell/services/not_built.h"


TQueryAnswer QuerySaveOrDiscard(TDiscard, int) { NotBuilt("QuerySaveOrDiscard"); return {}; }
void ClearTextStoreQuery() { NotBuilt("ClearTextStoreQuery"); }
void BlankTextLinesQuery() { NotBuilt("BlankTextLinesQuery"); }
