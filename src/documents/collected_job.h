// A job from its collection to the end of the output: who gets it decides what is asked about it, and once it has gone out, the serial numbers in
// its texts are used up.
#pragma once
#include <vector>

#include "documents/judged_layers.h"
#include "documents/output_judge.h"
#include "services/vector_records.h"

struct TCollectedJob {
    std::vector<size_t> texts = {};           // by their places in the store
    TJobFindings toAsk = {};                  // once it is known that a cutter gets it
    bool besideLines = false;                 // and once a laser gets it
    TCutThrough textsCutThrough = {};
};

void BeginOutput();
void KeepCollected(TCollectedJob job);
bool MayBeCut();                               // what only a cutter would spoil is asked about when the dialect is known,
bool MayBeBurnt(bool cutsParts = false);       // as is what only a laser would, or a plotter
void NoteExportWentOut();
void EndOutput();                             // serial numbers count on

// Beams follow lines, and the path of a cutter keeps its radius away from them.
bool RunsBesideLines(const TVectorArray& job);
std::vector<int> LayersOfMilledLines(bool forBeam = false);          // that hold nothing but paths whose lines are drawn, too. Its own it needs
