// How deep each cutter of a job bites at once, as more than its thickness breaks it.
#pragma once
#include <map>
#include <string>
#include <utility>

#include "services/tool_record.h"
#include "services/vector_records.h"

using TToolName = std::pair<int, std::string>;            // its station and what it is called
TToolName NameOf(const TToolRecord& tool);

// The deepest bite of each tool: of what lies before its tip, and what no cut before has taken away.
struct TBite { float depth = 0, thickness = 0; };
std::map<TToolName, TBite> DeepestBites(const TVectorArray& paths, const TVectorArray& cutBefore);
