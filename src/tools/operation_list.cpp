#include "tools/operation_list.h"

#include "shell/services/not_built.h"

int RecordCamOperation(int, std::string_view, std::string_view) { NotBuilt("RecordCamOperation"); return NoOperation; }
TCamOperation ReadCamOperation(int) { NotBuilt("ReadCamOperation"); return {}; }
bool StoreCamOperation(int, const TCamOperation&) { NotBuilt("StoreCamOperation"); return false; }
void LinkPathToOperation(TVectorArray&, size_t, int) { NotBuilt("LinkPathToOperation"); }
bool LinkPathToOperation(std::string_view, int, int) { NotBuilt("LinkPathToOperation"); return false; }
int FindPathOperation(std::string_view, int) { NotBuilt("FindPathOperation"); return NoOperation; }
void ShowCamOperation(int) { NotBuilt("ShowCamOperation"); }
void EnsureCamOperationFile() { NotBuilt("EnsureCamOperationFile"); }
void ResetCamOperations() { NotBuilt("ResetCamOperations"); }
