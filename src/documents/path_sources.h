// What tool paths were made from.
#pragma once
#include <optional>
#include <span>

#include "paths/cut_out_settings.h"
#include "paths/milling_params.h"
#include "services/vector_records.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

struct TPathSource {
    int operation = NoOperation;              // that worked on the contours: depth passes lead to the one before them
    TCamOperation made, passes;

    TPathSettings settings() const;
    bool isMadeBy(int command) const { return settings().Command == command; }           // a TPathCommand
    std::optional<TCutOutParams> holeSettings() const;     // of holes and cut-outs
    bool isPlaced() const { return settings().IsPlaced == 'J'; }
    bool hasToolOfList() const;               // with its depth
    bool cutsOut() const;                     // parts, and clears nothing around them
    bool isOfInlay() const { return settings().ExplicitOffset > 0; }
    bool runsBesideContours() const { return made.Kind == OperationContourMilling; }      // by "Mill contour" or "Mill layer"
    TVectorArray contours() const;            // as they lay then
    std::optional<TVectorArray> contoursOf(std::span<const TVectorRecord> path) const;       // where they lie if they went with it, when that can be told
};
std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start);            // nothing: imported, or from an older drawing

TVectorArray ContoursBehind(const TVectorArray& layer);    // what is drawn there, and what its tool paths were made from
// Of stamps and drawings on a relief, whose paths were put there: where they lie if they went with them.
TVectorArray ContoursOfCollected(const TVectorArray& layer, const TPathTool& path);
TVectorArray ContoursOfCollected(const TVectorArray& layer);

// What a path is made from that stands at places of its own: these, and the drawn contours around them.
TVectorArray PlacesWithContours(const TVectorArray& places);
TVectorArray ContoursUnder(const TVectorArray& stones);    // drawn ones that only guide them: several lie on each

int LayerInJob(const TVectorArray& job, size_t pathStart);            // that a path of a collected job came from

// The row of the tool list that a path's tool came from; below 0: it was changed for this path alone.
int ToolRowOf(const TVectorArray& layer, size_t pathStart);
void TakeFeedsOfToolList(TVectorArray& layer);            // and the other values of the same cutter that change no way
