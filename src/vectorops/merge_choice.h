// The window that shows what each way of merging two sets of contours leaves.
#pragma once
#include <optional>

#include "vectorops/merging.h"

std::optional<TMergeKind> AskMergeKind();     // nothing: cancelled
