// Tabs and depth passes hold depths of their own. They don't follow by themselves when the depth of their tool is changed.
#pragma once
#include <span>

#include "services/vector_records.h"

struct TNewDepth {
    std::span<TVectorRecord> records;         // that the tool cuts
    float before = 0, now = 0;
};
// Tells the user, who may have the tabs follow. True: records have changed.
bool FollowNewDepths(std::span<const TNewDepth> changes);
