#include "shell/services/logged_files.h"

#include "shell/services/not_built.h"

std::string ProgramFolder, DataFolder;
int ErrorCode = 0;
bool Fail(int) { NotBuilt("Fail"); return {}; }
void AssignLogged(TRecordFile&, std::string_view) { NotBuilt("AssignLogged"); }
bool ResetLogged(TRecordFile&, int, int) { NotBuilt("ResetLogged"); return {}; }
bool RewriteLogged(TRecordFile&, int) { NotBuilt("RewriteLogged"); return {}; }
bool CloseLogged(TRecordFile&) { NotBuilt("CloseLogged"); return {}; }
int FilePosLogged(const TRecordFile&) { NotBuilt("FilePosLogged"); return {}; }
int FileSizeLogged(const TRecordFile&) { NotBuilt("FileSizeLogged"); return {}; }
bool SeekLogged(TRecordFile&, int) { NotBuilt("SeekLogged"); return {}; }
bool TruncateLogged(TRecordFile&) { NotBuilt("TruncateLogged"); return {}; }
int BlockReadLogged(TRecordFile&, void*, int) { NotBuilt("BlockReadLogged"); return {}; }
int BlockWriteLogged(TRecordFile&, const void*, int) { NotBuilt("BlockWriteLogged"); return {}; }
bool EraseLogged(std::string_view) { NotBuilt("EraseLogged"); return {}; }
bool RenameFileLogged(std::string_view, std::string_view) { NotBuilt("RenameFileLogged"); return {}; }
bool SetFileAttrLogged(std::string_view, int) { NotBuilt("SetFileAttrLogged"); return {}; }
void AssignLogged(TTextFile&, std::string_view) { NotBuilt("AssignLogged"); }
bool ResetTextLogged(TTextFile&) { NotBuilt("ResetTextLogged"); return {}; }
bool RewriteTextLogged(TTextFile&) { NotBuilt("RewriteTextLogged"); return {}; }
bool CloseLogged(TTextFile&) { NotBuilt("CloseLogged"); return {}; }
bool EndOfText(const TTextFile&) { NotBuilt("EndOfText"); return {}; }
std::string ReadLnLogged(TTextFile&, size_t) { NotBuilt("ReadLnLogged"); return {}; }
std::string ReadLineByKind(TTextFile&, int, size_t) { NotBuilt("ReadLineByKind"); return {}; }
bool WriteText(TTextFile&, std::string_view) { NotBuilt("WriteText"); return {}; }
bool WriteLine(TTextFile&, std::string_view) { NotBuilt("WriteLine"); return {}; }
void LogWithDateTime(std::string_view) { NotBuilt("LogWithDateTime"); }
