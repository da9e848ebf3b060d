// The commands that start an output: what is checked before it, and where it begins.
#pragma once
#include "machines/output/direct_output.h"

bool StartDirectOutput(TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start, TOutputTarget target);     // stores the record
void StartDirectOutputFromChoice(TMachineRecord& machine, TOutputJob& job, TOutputTarget target);
