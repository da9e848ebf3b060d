#include "platform/memory_file.h"

#include <sys/mman.h>

TFileStatus CreateMemoryFile(TDiskFile& file)
{
    file = {};
    file.number = ::memfd_create("voxa", MFD_CLOEXEC);
    return file.number >= 0 ? StatusDone : StatusDenied;
}
