// Elements get another tool: their layer's is changed, or they go to another layer. Whoever does that calls one of these. Holding
// tabs keep their height and their width for the new cutter, and ramps lead down to its depth. Depth passes have to be made anew.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "services/vector_records.h"
#include "store/tool_table.h"

struct TToolCut {                             // of a tool, what tabs, ramps and passes are made for
    float depth = 0, radius = 0;
    bool ofPath = false;                      // not of a layer
};
TToolCut CutOf(const TToolRecord& tool);
bool CutAlike(const TToolCut& a, const TToolCut& b);

bool StandsOnTabs(const TVectorArray& element);            // other depths of its own don't count
std::vector<bool> RecordsOnTabs(TVectorArray element);     // one for each record

// One tool before for each of ElementsOf, or one for all. What lies in tool paths keeps their tools. True: there are depth passes, which stay
// as they are.
bool FollowTool(TVectorArray& records, std::span<const TToolCut> before, const TToolCut& now);
bool FollowTool(std::string& records, const TToolCut& before, const TToolCut& now);     // of a file
void TellOfPasses();

std::vector<TToolCut> ToolsOfElements(const TVectorArray& elements, int layer);        // that are selected there: the layer's or that of their path
void ChangeTools(const TToolTable& tools);    // the table, and with it all layers and what is selected
