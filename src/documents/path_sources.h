// What tool paths were made from, and whether that is still there. Where contours were moved, edited or drawn anew since, or some of them are
// gone, the old path cuts a part that nobody wants any more. A drawing that was deleted as a whole is no such change, as its paths may be all that
// its user keeps, nor is one that was moved, turned or scaled with them.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "paths/milling_params.h"
#include "services/vector_records.h"
#include "tools/operation_list.h"

struct TPathSource {
    int operation = NoOperation;              // that worked on the contours: depth passes lead to the one before them
    TCamOperation made, passes;

    TContourMillingParams settings() const;
    TVectorArray contours() const;            // as they lay then
    std::optional<TVectorArray> contoursOf(std::span<const TVectorRecord> path) const;       // where they lie if they went with it, when that can be told
};
std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start);            // nothing: imported, or from an older drawing

struct TOldPaths {
    std::vector<int> layers;
    TVectorArray contours;                    // what those that they were made from have become
};
TOldPaths FindOldPaths(std::span<const int> layers);

// A layer without the paths that new ones take the place of: made by the same command and tool, from contours that theirs have replaced, or
// a first try at the same ones.
TVectorArray WithoutReplacedPaths(int layer, const TVectorArray& added);

bool LieInCutOutPart(const TVectorArray& contours);        // a path goes round what they lie in

// The row of the tool list that a path's tool came from; below 0: it was changed for this path alone.
int ToolRowOf(const TVectorArray& layer, size_t pathStart);
void TakeFeedsOfToolList(TVectorArray& layer);            // and the other values of the same cutter that change no way
