// What would spoil the part, looked for in a whole job just before it goes out. Drawings, reliefs, photographs and stamps all pass here,
// to files and to machines. What is found stands in one box, and Enter does no harm there. Beams, knives and pens have no radius and no
// depth: what only a cutter would spoil waits until one is to get the job.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

struct TJobFindings {
    std::vector<std::string> lines, ofCutter; // for the user; the latter don't matter to a plotter or laser
    std::string remark;                       // beside these, or the question what is to be milled
    struct TToolOfLayer { int layer, station; bool isForHoles = false; std::vector<int> operations = {}; };    // that made the marked paths; none: any
    std::optional<TToolOfLayer> toolToChange;
    bool canLeaveOut = false;                 // paths that are named there
};
// Before it the plate may have been cut by programs for other tools, or a relief that has gone out may lie there. What is drawn for it: closed
// shapes and texts.
TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore = {}, TJobFindings found = {}, const TVectorArray& relief = {},
                      const TVectorArray& drawn = {});

void NoteToolsBeforeJob();                    // as a drawing begins, or is opened

std::string OfLayer(int layer);               // how a line about it begins
void ShowMarked(const TVectorArray& records); // what the line is about

enum class TJobAnswer { Cancel, GoOn, MillAll, LeaveOut, ChangeTool };
TJobAnswer AskAboutJob(TJobFindings found, bool linesHavePaths);     // GoOn at once when there is nothing to ask
void LeaveOutAnswered(std::vector<std::string>& lines);   // what the user has gone on with since
void BeginQuestions();

bool MayGoOut(std::string_view file, std::string_view cutBefore = "");       // paths alone, as reliefs, photographs and stamps have them
