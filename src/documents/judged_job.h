// What the judge of the output (output_judge.h) looks for. Each of these adds a line for what it finds, and marks it in the drawing.
#pragma once
#include <string>
#include <vector>

#include "documents/known_paths.h"
#include "documents/output_judge.h"
#include "services/vector_records.h"

struct TJudgedJob {
    const TVectorArray& paths;
    const TVectorArray &cutBefore, &relief;   // by programs for other tools; and a relief that lies there
    const TKnownContours& drawn;              // closed shapes and texts of the layers that go out
    const std::vector<TMadePath> made = MadePathsIn(paths);
};

bool IsPocket(const TMadePath& path);          // or another area that is cleared
bool IsToldOf(const TJobFindings& found, int layer);      // what matters to a cutter alone

// judged_tools.cpp
void FindOtherTools(const TJudgedJob& job, TJobFindings& found);           // than the machine holds

// judged_parts.cpp
void FindWrongDepthsInParts(const TJudgedJob& job, TJobFindings& found);
void FindLoosePartsMilled(const TJudgedJob& job, TJobFindings& found);       // that were cut out before

// judged_losses.cpp
void FindShapesMilledAway(const TJudgedJob& job, TJobFindings& found);
void FindBothSidesCut(const TJudgedJob& job, TJobFindings& found);
void FindShapesAcrossEdges(const TJudgedJob& job, TJobFindings& found);

// judged_cuts.cpp
void FindDeepBites(const TJudgedJob& job, TJobFindings& found);
void FindThreadsWithoutHole(const TJudgedJob& job, TJobFindings& found);
void FindHolesThatOverlap(const TJudgedJob& job, TJobFindings& found);
void FindPathsInAir(const TJudgedJob& job, TJobFindings& found);

// judged_gaps.cpp
void FindNarrowPlaces(const TJudgedJob& job, TJobFindings& found);
void FindPartsLeftTogether(const TJudgedJob& job, TJobFindings& found);

// judged_tabs.cpp
void FindTabsWithoutHold(const TJudgedJob& job, TJobFindings& found);
