// What would spoil the part, looked for in a whole job just before it goes out. Drawings, reliefs, photographs and stamps all pass here,
// to files and to machines. What is found stands in one box, and Enter does no harm there.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "documents/path_records.h"
#include "services/vector_records.h"

struct TJobFindings {
    std::vector<std::string> lines;           // for the user
    std::map<std::string, std::set<int>> oldPaths;         // their layers, by what has changed
    struct TToolOfLayer { int layer, station; };
    std::optional<TToolOfLayer> toolToChange;
};
TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore = {});       // by programs for other tools
std::vector<std::string> AllLines(const TJobFindings& found);          // with those about old paths

enum class TJobAnswer { Cancel, GoOn, ChangeTool };
TJobAnswer AskAboutJob(const TJobFindings& found);         // GoOn at once when there is nothing to ask

std::string OfLayer(int layer);               // begins a line
void FindOldPaths(std::span<const TRecordedPath> paths, TJobFindings& found);             // they are marked behind the question

// For the paths of reliefs, photographs and stamps: only whether they are old, or break a cutter.
bool MayGoOut(std::string_view file);
