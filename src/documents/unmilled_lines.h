// Drawn lines that get no path: what goes round openings and through holes, centre lines, dimensions, and the sheets that parts are cut out of.
#pragma once
#include <span>

#include "documents/known_contours.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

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
bool HasScrewHoles(const TKnownContour& part, const TKnownContours& shapes);           // and no other openings: a sign's pictures and letters have none
TKnownContours CaptionsOfParts();             // titles, part numbers and the figures of dimensions: no names beside their logo
// A bolt circle or cross, which tells where holes are, the board that parts lie on, captions, and the figures and arrow heads of dimensions.
TVectorArray WithoutHelpLines(const TVectorArray& drawn);
