// File access that leaves failures in IoErrorCode and says nothing, and the parts of file names.
#pragma once
#include "services/logged_files.h"

extern int IoErrorCode;                   // clear it before a row of quiet operations, look at it afterwards

bool ResetQuiet(TRecordFile& file, int recordSize, int mode);
bool RewriteQuiet(TRecordFile& file, int recordSize);
bool CloseQuiet(TRecordFile& file);
int BlockReadQuiet(TRecordFile& file, void* records, int count);          // how many came; 0 when it failed
int BlockWriteQuiet(TRecordFile& file, const void* records, int count);   // count, or 0 when it failed
bool ResetTextQuiet(TTextFile& file);
void DeleteFileQuiet(std::string_view name);
void RenameReplacingQuiet(std::string_view from, std::string_view to);    // only when nothing failed before

// A name in three parts; put together again they give the name.
struct TFileName {
    std::string folder;                   // with its backslash; empty when there is none
    std::string base;
    std::string extension;                // from the last dot on
};
TFileName SplitFileName(std::string_view name);
std::string ExtractFilePart(std::string_view name, char part);            // 'D' folder, 'N' base, 'E' extension
std::string ExtractFileFolder(std::string_view name);
std::string FileBaseName(std::string_view name);
std::string ReplaceExtension(std::string_view name, std::string_view extension);
std::string BackupFileName(std::string_view name);                        // ".BAK"
