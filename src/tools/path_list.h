// The tool paths among the records of a layer, and changes of them as wholes. What lies between paths stays where it is.
#pragma once
#include <cstddef>
#include <span>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"

struct TPathListEntry {
    size_t first = 0, end = 0;                // its records: from the header to behind its end record
    TToolRecord tool;
};
struct TPathList {
    TVectorArray records;
    std::vector<TPathListEntry> paths;

    explicit TPathList(TVectorArray layer = {});
    TVectorArray recordsOf(size_t path) const;
    size_t startingNearest(const TVectorRecord& point) const;

    // Each gives the records of the changed layer.
    TVectorArray replaced(size_t path, const TVectorArray& replacement) const;
    TVectorArray reordered(std::span<const size_t> order) const;         // all paths, by their present numbers
};
