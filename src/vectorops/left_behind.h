// The names and holes of selected parts, which lie in other layers: what is done to the parts alone would leave them behind. Once a part has its path,
// documents/drawn_along.h looks after them.
#pragma once
#include <map>
#include <span>
#include <vector>

#include "services/vector_records.h"
#include "store/layer_files.h"
#include "tools/path_file_tools.h"

struct TLeftBehind {
    std::map<int, std::vector<TStretch>> lines;            // elements of their layers
    std::vector<size_t> texts;                // in the store
};
TLeftBehind AskAboutLeftBehind(const TVectorArray& selection);         // nothing: there are none, or they are to stay
void TransformLeftBehind(const TLeftBehind& all, std::span<const TPointTransform> steps);
void CopyLinesLeftBehind(const TLeftBehind& all, std::span<const TPointTransform> places);         // the first is that of the originals
