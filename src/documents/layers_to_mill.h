// The layers of a job before it is collected: which drawn lines go out beside the tool paths, and what their user has to know of them.
#pragma once
#include <string>
#include <vector>

#include "documents/old_paths.h"
#include "documents/output_judge.h"
#include "services/tool_record.h"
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
};

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer);
TVectorArray LinesOf(const TVectorArray& layer);           // that have no path
TVectorArray ShapesOf(const TCollection& out, const TLayerToMill& layer);   // closed ones, and texts
bool LacksTools(const TToolTable& tools, const TLayersToMill& job);

// Mostly drawn lines are what the paths were made from, and cutting them too would spoil the part. Beside others, that holds for paths that stay.
TLayersToMill PathsAlone(const TCollection& out, TLayersToMill job, const TVectorArray& pathsThatStay, const TOldPaths& old, TJobFindings& found);
TLayersToMill WithoutPaths(TLayersToMill job, const std::vector<TOldPaths::TPlace>& paths);

TOldPaths TellOldPaths(const TLayersToMill& job, TJobFindings& found);
void FindWrongTools(const TCollection& out, const TLayersToMill& job, TJobFindings& found);        // for lines and drill points
void FindOldStamp(const TLayersToMill& job, TJobFindings& found);
void FindContoursOnLine(const TCollection& out, const TLayersToMill& job, TJobFindings& found);
void FindPocketsWithoutFloor(const TCollection& out, const TLayersToMill& job, TJobFindings& found);
void FindPartsTooClose(const TCollection& out, const TLayersToMill& job, TJobFindings& found);
void FindShapesInPockets(const TCollection& out, const TLayersToMill& job, TJobFindings& found);
struct TCutThrough { std::string line; TVectorArray letters; };      // by a beam that follows the lines
TCutThrough TextsCutThroughParts(const TCollection& out, const TLayersToMill& job);
bool MayLackPaths(TCollection out, const TLayersToMill& job);          // or they were forgotten: that is asked before any tool
