// Holes, threads and countersinks of the selected circles and points: each asks in its window, and stores its path.
#pragma once
#include "paths/milling_params.h"

void DrillOperation(float part = 0);           // at least as deep as it, also in the tool list
void HelicalHoleOperation(TPathCommand title);
void ThreadOperation(TPathCommand title);
void CountersinkOperation();
