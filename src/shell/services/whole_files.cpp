#include "shell/services/whole_files.h"

#include "shell/services/not_built.h"

std::string ReadWholeFile(std::string_view) { NotBuilt("ReadWholeFile"); return {}; }
bool WriteWholeFile(std::string_view, std::string_view) { NotBuilt("WriteWholeFile"); return {}; }
bool CopyFileBytes(std::string_view, std::string_view, bool) { NotBuilt("CopyFileBytes"); return {}; }
TFileWriter WriteNewFile(std::string_view) { NotBuilt("WriteNewFile"); return {}; }
void Put(TFileWriter&, std::string_view) { NotBuilt("Put"); }
bool FinishFile(TFileWriter&) { NotBuilt("FinishFile"); return {}; }
