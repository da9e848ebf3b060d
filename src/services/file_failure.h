// The file operation that failed last, so that the box which reports it can say which file it was, and why.
#pragma once
#include <string>

#include "platform/files.h"

struct TFileFailure {
    int code = 0;                             // as it was left in ErrorCode
    TFileStatus status = StatusDone;
    std::string name;
};
TFileFailure TakeFileFailure();               // given once
