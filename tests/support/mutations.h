// Files changed at random. A test spends a second on the same ones each time, or as long as VOXA_FUZZ_SECONDS says on new ones.
#pragma once
#include <doctest/doctest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <random>
#include <string>

inline std::mt19937 Random;
inline int Below(size_t limit) { return int(Random() % std::max<size_t>(limit, 1)); }

inline std::string Mutated(std::string bytes)
{
    constexpr uint32_t values[] = {0, 1, 0xFFFFFFFF, 0x7FFFFFFF, 0x80000000, 0x7FC00000, 0x7F800000, 0x4B18967F, 4000, 0xFFFF};
    for (int changes = 1 + Below(6); changes > 0 && bytes.size() > 8; changes--) {
        const size_t at = size_t(Below(Below(2) ? bytes.size() - 4 : std::min<size_t>(bytes.size() - 4, 400)));
        switch (Below(6)) {
        case 0: bytes[at] = char(Random()); break;
        case 1: bytes[at] = char(bytes[at] ^ 1 << Below(8)); break;
        case 2: case 3: std::memcpy(&bytes[at], &values[Below(std::size(values))], 4); break;
        case 4: bytes.insert(at, bytes.substr(size_t(Below(bytes.size())), size_t(Below(200)))); break;
        case 5: bytes.erase(at, size_t(Below(200))); break;
        }
    }
    return bytes;
}

template <class TRound>
void ForRandomSeeds(TRound round)
{
    const char* wanted = std::getenv("VOXA_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(wanted ? std::atof(wanted) : 1);
    const unsigned first = wanted ? std::random_device()() : 1;
    unsigned seed = first;
    for (; std::chrono::steady_clock::now() < end; seed++) {
        CAPTURE(seed);
        Random.seed(seed);
        round();
    }
    MESSAGE(std::to_string(seed - first), " rounds");
}
