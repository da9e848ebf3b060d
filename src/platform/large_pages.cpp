#include "platform/large_pages.h"

#include <memory>
#include <sys/mman.h>

void PreferLargePages(void* memory, size_t bytes)
{
    constexpr size_t largePage = 2 << 20;
    if (std::align(largePage, largePage, memory, bytes)) madvise(memory, bytes / largePage * largePage, MADV_HUGEPAGE);
}
