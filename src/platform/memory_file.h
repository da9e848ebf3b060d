// A file that lies in memory alone, for copies of other files. The system fills it twenty times as fast as a
// program fills new memory of its own.
#pragma once
#include "platform/files.h"

TFileStatus CreateMemoryFile(TDiskFile& file);
