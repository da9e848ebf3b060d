#include "shell/services/quiet_files.h"

#include "shell/services/not_built.h"

int IoErrorCode = 0;
bool ResetQuiet(TRecordFile&, int, int) { NotBuilt("ResetQuiet"); return {}; }
bool RewriteQuiet(TRecordFile&, int) { NotBuilt("RewriteQuiet"); return {}; }
bool CloseQuiet(TRecordFile&) { NotBuilt("CloseQuiet"); return {}; }
int BlockReadQuiet(TRecordFile&, void*, int) { NotBuilt("BlockReadQuiet"); return {}; }
int BlockWriteQuiet(TRecordFile&, const void*, int) { NotBuilt("BlockWriteQuiet"); return {}; }
bool ResetTextQuiet(TTextFile&) { NotBuilt("ResetTextQuiet"); return {}; }
std::string ReadLineQuiet(TTextFile&, size_t) { NotBuilt("ReadLineQuiet"); return {}; }
void DeleteFileQuiet(std::string_view) { NotBuilt("DeleteFileQuiet"); }
void RenameReplacingQuiet(std::string_view, std::string_view) { NotBuilt("RenameReplacingQuiet"); }
TFileName SplitFileName(std::string_view) { NotBuilt("SplitFileName"); return {}; }
std::string ExtractFilePart(std::string_view, char) { NotBuilt("ExtractFilePart"); return {}; }
std::string ExtractFilePartFirstDot(std::string_view, char) { NotBuilt("ExtractFilePartFirstDot"); return {}; }
std::string ExtractFileFolder(std::string_view) { NotBuilt("ExtractFileFolder"); return {}; }
std::string FileBaseName(std::string_view) { NotBuilt("FileBaseName"); return {}; }
std::string ReplaceExtension(std::string_view, std::string_view) { NotBuilt("ReplaceExtension"); return {}; }
std::string BackupFileName(std::string_view) { NotBuilt("BackupFileName"); return {}; }
