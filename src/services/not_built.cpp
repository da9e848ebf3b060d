#include "services/not_built.h"

#include <cstdio>

void (*NotBuiltProc)(std::string_view) = nullptr;

void NotBuilt(std::string_view operation)
{
    if (NotBuiltProc) NotBuiltProc(operation);
    else std::fprintf(stderr, "%.*s isn't built yet\n", int(operation.size()), operation.data());
}
