// Where an interrupted job goes on: the user moves a mark along it, and what lies before the mark shows as done.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

std::optional<TOutputStart> RunStartWindow(const TMachineRecord& machine, TOutputJob& job);       // the job remembers the choice

// --- the mark's steps; it stays within its path, and where it is when there is no such step ---
enum TStartStep { StepByLength, StepByPoint, StepByContour };
int StepStartRecord(const TOutputJob& job, const TOutputStart& start, TStartStep step, bool forwards, float length);
int NearestPathRecord(const TOutputJob& job, int path, const TVectorRecord& point, bool startOfContour);
TOutputStart StartFromCutLength(const TOutputJob& job, double length);            // counted over all paths
