// Sends a job to the machine, or only draws its moves. However it ends, the tool is lifted and the spindle stopped as
// long as the line works, and the user is told of an end that isn't the job's.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

enum TOutputTarget { ToMachine, ToScreen };
// True when all of it was sent. The record learns the position, the tool in the spindle and measured lengths.
bool RunDirectOutput(TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start, TOutputTarget target);
