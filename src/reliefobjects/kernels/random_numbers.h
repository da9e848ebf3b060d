// The chance in textures. Objects store a seed and nothing else, so the sequence that follows it must never change.
#pragma once
#include <cstdint>

#include "platform/clock.h"

class TRandomNumbers {
public:
    explicit TRandomNumbers(int seed = 0) : state(seed > 0 ? uint32_t(seed) : TickCount()) {}      // without a seed: others each time

    double next()                             // from 0 to just below 1
    {
        state = state * 134775813u + 1;
        return state / 4294967296.0;
    }
    int below(int limit) { return int(next() * limit); }

private:
    uint32_t state;
};
