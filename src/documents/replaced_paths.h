// Which tool paths of before new ones take the place of: the same job for changed contours or a changed tool, or a first try at it. Whoever changed
// both that and the settings has another job in mind.
#pragma once
#include <span>
#include <vector>

#include "documents/known_paths.h"
#include "services/vector_records.h"

using TPathList = std::vector<const TMadePath*>;
// Of a layer with these records, in their order.
TPathList ReplacedPaths(std::span<const TMadePath> ofLayer, std::span<const TMadePath> news, const TMadePaths& made, const TVectorArray& layer);
