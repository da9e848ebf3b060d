#include "shell/services/file_handles.h"

#include "shell/services/not_built.h"

TFileKind FileTypeOfName(std::string_view) { NotBuilt("FileTypeOfName"); return {}; }
int RecordSizeOfKind(TFileKind) { NotBuilt("RecordSizeOfKind"); return {}; }
TRecordFile OpenFileHandle(std::string_view, int) { NotBuilt("OpenFileHandle"); return {}; }
TRecordFile CreateFileHandle(std::string_view) { NotBuilt("CreateFileHandle"); return {}; }
bool IsOpen(const TRecordFile&) { NotBuilt("IsOpen"); return {}; }
bool FileThere(std::string_view) { NotBuilt("FileThere"); return {}; }
bool FolderThere(std::string_view) { NotBuilt("FolderThere"); return {}; }
int64_t FileByteSize(std::string_view) { NotBuilt("FileByteSize"); return {}; }
int RecordCount(std::string_view) { NotBuilt("RecordCount"); return {}; }
bool CreateEmptyFile(std::string_view) { NotBuilt("CreateEmptyFile"); return {}; }
void EnsureFile(std::string_view) { NotBuilt("EnsureFile"); }
bool DeleteFileIfThere(std::string_view) { NotBuilt("DeleteFileIfThere"); return {}; }
void RenameIfThere(std::string_view, std::string_view) { NotBuilt("RenameIfThere"); }
int CheckDiskSpace(int64_t) { NotBuilt("CheckDiskSpace"); return {}; }
