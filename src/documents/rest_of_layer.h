// What new tool paths find in their layer, and where they come there.
#pragma once
#include <optional>
#include <vector>

#include "documents/known_paths.h"
#include "paths/depth_passes.h"
#include "services/vector_records.h"

// A layer without the paths that new ones take the place of.
struct TRestOfLayer {
    TVectorArray records;
    std::vector<TVectorArray> replaced;       // as they were before depth passes,
    std::vector<TVectorArray> ofOriginals;    // so are those around the parts that new ones are copies of, moved there,
    std::optional<TDepthPassSettings> passes; // and these
    std::vector<TVectorArray> leavingSome;    // paths that stay, whose cutter had no room for what a thinner one mills now
    size_t place = 0;                         // for the new ones: that of the old ones, else before the cuts that free their part

    void replace(const TMadePath& path);      // the last ones first
};
TRestOfLayer WithoutReplacedPaths(int layer, const TVectorArray& added);
