// File access that reports: what fails is left in ErrorCode and noted in the session log.
// For a whole file, whole_files.h and vector_arrays.h are shorter to call.
#pragma once
#include "services/folders.h"
#include "services/record_files.h"

enum TErrorCode : int {
    ErrorAborted = 1,                     // by the user, or told already
    ErrorReset = 1001,                    // opening
    ErrorRewriteText = 1002,
    ErrorResetText = 1003,
    ErrorClose = 1004,
    ErrorErase = 1005,
    ErrorRename = 1006,
    ErrorReadLine = 1007,
    ErrorRewrite = 1008,                  // creating
    ErrorSetAttributes = 1009,
    ErrorFilePosition = 1010,
    ErrorBlockRead = 1011,                // and writing: a full disk, a damaged file
    ErrorDiskSpace = 1200,
};

// What the running command failed with. The command clears it when it starts, anybody sets it, the main loop tells the user.
extern int ErrorCode;
bool Fail(int code);                      // sets ErrorCode and returns false
// True for StatusDone. Otherwise the log gets the status and the operation, and ErrorCode the code.
bool CheckIOResult(TFileStatus status, int code, std::string_view operation, std::string_view name = {});
extern void (*ShowIoStatusProc)(std::string_view text);   // "IOResult:2" in a corner of the screen; the window sets it

void AssignLogged(TRecordFile& file, std::string_view name);
bool ResetLogged(TRecordFile& file, int recordSize, int mode);    // opens what is there
bool RewriteLogged(TRecordFile& file, int recordSize);            // creates or empties
bool CloseLogged(TRecordFile& file);
int FileSizeLogged(const TRecordFile& file);
bool SeekLogged(TRecordFile& file, int record);
int BlockReadLogged(TRecordFile& file, void* records, int count);         // how many came; 0 when it failed
int BlockWriteLogged(TRecordFile& file, const void* records, int count);  // count, or 0 when it failed

bool EraseLogged(std::string_view name);
bool RenameFileLogged(std::string_view from, std::string_view to);        // replaces a file that is there
bool SetFileAttrLogged(std::string_view name, int attributes);

// A text file to read; it is taken in at once and needs no closing. To write one: TFileWriter of whole_files.h.
struct TTextFile {
    std::string name;
    std::string text;
    size_t position = 0;
};

bool ResetTextLogged(TTextFile& file);
bool EndOfText(const TTextFile& file);
std::string ReadLnLogged(TTextFile& file, size_t longest = std::string::npos);    // LF or CR LF; the rest of a longer line is dropped

void LogWithDateTime(std::string_view text);
