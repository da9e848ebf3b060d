// The layers of a job before it is collected: which drawn lines go out beside the tool paths.
#pragma once
#include <vector>

#include "documents/milled_lines.h"
#include "documents/old_paths.h"
#include "documents/output_judge.h"
#include "services/vector_records.h"
#include "store/text_store.h"
#include "store/tool_table.h"

struct TLayerToMill { int number; TVectorArray records; std::vector<size_t> texts; };      // these by their places in the store
using TLayersToMill = std::vector<TLayerToMill>;

struct TCollection {
    TVectorArray records;
    TTextStore texts;
    TToolTable tools;
    bool needsTools;
    std::vector<size_t> written = {};         // texts that are among the records
};

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer);
TVectorArray LinesOf(const TVectorArray& layer);           // that have no path
TVectorArray ShapesOf(const TCollection& out, const TLayerToMill& layer);   // closed ones, and texts
bool HoldsPaths(const TLayerToMill& layer);
bool HoldsLines(const TLayerToMill& layer);                // or texts
TVectorArray StonesOf(const TLayerToMill& layer);          // points, where nothing else is drawn. There may be a path, too
bool LacksTools(const TToolTable& tools, const TLayersToMill& job);

// Mostly drawn lines are what the paths were made from, and cutting them too would spoil the part. Beside others, that holds for paths that stay.
TLayersToMill PathsAlone(const TCollection& out, TLayersToMill job, const TVectorArray& pathsThatStay, const TOldPaths& old, TJobFindings& found);
void LeaveOut(const TCollection& out, const TMilledLines& milled, TLayerToMill& layer);
TLayersToMill WithoutPaths(TLayersToMill job, const std::vector<TOldPaths::TPlace>& paths);
