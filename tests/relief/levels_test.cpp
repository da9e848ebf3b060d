#include "relief/levels.h"

#include <random>

#include "paths/crossing_marks.h"
#include "relief/reliefs.h"

TEST_CASE_FIXTURE(TReliefScreen, "the level curves of a rough relief don't cross themselves")
{
    std::mt19937 random(391);
    const auto rough = GridOf(15, 15, [&](int, int) { return int(random() % 100); });
    CHECK(FindCrossings(TraceReliefLevel(rough, 50), false).crossings == 0);
}
