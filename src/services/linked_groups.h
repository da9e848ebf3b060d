// Numbers from 0 on, joined in pairs, and who hangs together by that.
#pragma once
#include <algorithm>
#include <cstddef>
#include <numeric>
#include <vector>

class TLinkedGroups {
public:
    explicit TLinkedGroups(size_t count) : next(count) { std::iota(next.begin(), next.end(), size_t(0)); }
    size_t of(size_t i)                       // the group's lowest number
    {
        while (next[i] != i) i = next[i] = next[next[i]];
        return i;
    }
    void join(size_t a, size_t b) { next[std::max(of(a), of(b))] = std::min(of(a), of(b)); }

private:
    std::vector<size_t> next;
};
