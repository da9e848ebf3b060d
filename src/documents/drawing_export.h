// The way out of the program: every export and machine output works on one vector file that holds the chosen layers,
// their texts as vectors and, when wanted, the tool paths of layers that have none yet.
#pragma once
#include <string_view>
#include <vector>

using TOutputLayerList = std::vector<int>;               // in output order

// With paths it is what will be cut: tool paths each with its own tool, everything else with that of its layer. Drawn lines that have a
// path stay out unless the user wants them, and is asked about all that would spoil the part (output_judge.h). ErrorCode 1: stopped by
// the user, 100: there was nothing.
enum TJobQuestions { AskNothing, AskNews, AskAll };        // news: paths go out without their lines, or as the same job did last
enum TJobTools { ToolsAreAsked, ToolsArentNeeded };        // for lines that have none: whoever plots them is asked nothing
bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths, TJobQuestions questions = AskAll,
                          TJobTools tools = ToolsAreAsked);
bool FailWithoutData(const TOutputLayerList& layers);      // false: they hold nothing, and the user is told when others do
