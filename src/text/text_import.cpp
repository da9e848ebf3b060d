#include "text/text_import.h"

#include "shell/services/not_built.h"

void ImportTextList() { NotBuilt("ImportTextList"); }
bool LoadSpreadsheetText() { NotBuilt("LoadSpreadsheetText"); return false; }
bool ImportSpreadsheetTextRecord() { NotBuilt("ImportSpreadsheetTextRecord"); return false; }
bool ImportSpreadsheetRecords() { NotBuilt("ImportSpreadsheetRecords"); return false; }
