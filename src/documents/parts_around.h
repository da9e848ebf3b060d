// What lies around and within the parts that are cut out.
#pragma once
#include <optional>
#include <span>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

// Paths go round what all these lie in: milled behind this layer, they find a loose part.
std::optional<int> LayerThatCutsOut(const TVectorArray& contours);
float DepthOfPartsIn(int layer);              // that are cut out there: what is drilled goes deeper
float DepthToCutOutAround(const TVectorArray& contours);   // a part that is drawn around them, by its layer's tool; 0: there is none
float DepthOfPartAround(const TVectorArray& contours);     // cut out already, or as it is drawn
std::optional<int> LayerCutOutWithin(int operation);       // before the part that this one cuts out was drawn around it: nobody wants that
std::optional<int> LastLayerWithin(const TVectorArray& contours);          // that mills something there: cut out before it, they would be loose

struct TLeftUnmilled {
    TVectorArray lines;                       // the sheets and frames that parts are cut out of, and the arcs around threaded holes
    TVectorArray heads;                       // of screws, and what else goes round openings or shows where these are
    TVectorArray outlines;                    // the outermost around what is milled: a sheet, or a tray or relief that got no path
    TKnownContours edges;                     // of the parts,
    float through = 0;                        // and the least depth of the tools for these, which may go deeper in passes
};
TLeftUnmilled LeftUnmilled(std::span<const TVectorArray> paths, const TVectorArray& lines);
// Single lines and chamfers that this tool leaves uncut: across edges, such as centre lines, where it would cut through parts also those within, and in
// the layer of these edges all, such as dimensions.
TVectorArray LinesAroundParts(const TLeftUnmilled& unmilled, const TVectorArray& drawn, const TToolRecord& tool);
TKnownContours WithDashes(const TKnownContours& some, TKnownContours lines);           // and all that lies in line with these
// Rings, frames and the heads of screws: cut out, they would take these along.
TKnownContours AroundOpenings(const TKnownContours& openings, const TVectorArray& lines);
TKnownContours OpeningsOf(std::span<const TMadePath> paths);
TKnownContours EdgesOf(std::span<const TMadePath> paths);            // of parts and of their openings
TVectorArray WithoutLinesThroughHoles(const TVectorArray& drawn);           // closed ones in a part, which tell where its holes are: a bolt circle
