// Finished tool paths, on their way into the drawing.
#pragma once
#include <optional>
#include <vector>

#include "paths/cut_out_settings.h"
#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/path_header.h"
#include "tools/operation_list.h"

TVectorArray WithoutPathHeads(TVectorArray records);             // a path within a path would have no tool

struct TRestOfLayer;
struct TMachinedPath {
    TToolRecord tool;
    int family = FamilyContours;
    int operation = NoOperation;              // that can make it again
    std::optional<TVectorArray> places = {};  // it stands at these; else it was made from what lies in VekAR1.TMP
    int menuLine = 0;                         // its text, where the command has several jobs
    std::optional<TCutOutParams> holes = {};  // what it was made with, beside the settings that all milling shares
};
TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);      // if the settings want one
// With what the user gave the old ones: holding tabs, lead-ins and depth passes. False: he was asked, and doesn't go on.
bool TakePlaceOfOld(const TRestOfLayer& rest, TVectorArray& paths);
bool SettleFloors(TVectorArray& paths);       // what clears by the cutter that goes through its part keeps a floor. False, as above
// Finished paths into their layers, all or none, as one step of undo; the originals go or return to their layer. They take the place of older
// ones, or lie at the end, but before the cuts that free their part.
struct TLayerPaths {
    int layer = 0;
    TVectorArray records;
};
bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals);
// The same for one path, with such a header. An empty one changes nothing. False: a full disk, and the drawing is as it was.
bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);
bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);     // the originals are the caller's

void EndMachining();                          // tells what failed and shows the drawing as it is now
