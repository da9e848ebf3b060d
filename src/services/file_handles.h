// The program's own files by their names: what kind one is, whether it is there, how long it is; opening one with
// the record size of its kind. Whole vector files and passes over them: vector_arrays.h.
#pragma once
#include "services/quiet_files.h"

enum TFileKind { KindUnknown = 0, KindVectors = 1, KindVectors2D = 3, KindDrawing = 5, KindReliefCells = 9, KindReliefFile = 11 };
TFileKind FileTypeOfName(std::string_view name);          // by its extension, also in "PLATE.TMP.BAK"; tells the user when it has none
int RecordSizeOfKind(TFileKind kind);

// Tells the user in a box when it fails; the command then counts as aborted. Look at IsOpen.
TRecordFile OpenFileHandle(std::string_view name, int mode = ModeRead);
bool IsOpen(const TRecordFile& file);

bool FileThere(std::string_view name);                    // "FOLDER\*.*" asks for any entry of the folder
bool FolderThere(std::string_view name);                  // the folder that the file would lie in
int64_t FileByteSize(std::string_view name);              // 0 when it is missing; a pattern gives its first match
int RecordCount(std::string_view name);                   // 0 when it is missing or of no known kind
bool CreateEmptyFile(std::string_view name);
void EnsureFile(std::string_view name);                   // creates it empty when it is missing
bool DeleteFileIfThere(std::string_view name);
void RenameIfThere(std::string_view from, std::string_view to);   // replaces a file that is there
int CheckDiskSpace(int64_t megabytes);                    // 0, or 1200 after telling the user
