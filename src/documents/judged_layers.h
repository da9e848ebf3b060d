// What would spoil the part where layers go out with their own tools: the judge of the output (output_judge.h) knows their paths alone.
#pragma once
#include <string>

#include "documents/layers_to_mill.h"

void JudgeLayers(const TCollection& out, const TLayersToMill& job, TJobFindings& found);
TLayersToMill WithoutNarrowShapes(TCollection out, TLayersToMill job, TJobFindings& found);        // which no tool gets into
bool MayLackPaths(TCollection out, const TLayersToMill& job);          // or they were forgotten: that is asked before any tool
TOldPaths TellOldPaths(const TLayersToMill& job, TJobFindings& found);
void FindOldStamp(const TLayersToMill& job, TJobFindings& found);
struct TCutThrough { std::string line; TVectorArray letters; };      // by a beam that follows the lines
TCutThrough TextsCutThroughParts(const TCollection& out, const TLayersToMill& job);
