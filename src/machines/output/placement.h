// Where the points of a job lie on the machine's table, and whether they stay within its travel. Output, probing and
// the limit test all ask here, so that they can't disagree.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

struct TPlacement {
    TMachinePoint Zero;                       // on the machine, for a tool without length
    float CopyX = 0, CopyY = 0;               // along the drawing's axes
};
TPlacement PlacementOf(const TMachineRecord& machine, const TOutputJob& job, int column = 1, int row = 1);
TMachinePoint ToMachineCoordinates(const TMachineRecord& machine, const TPlacement& placement, TMachinePoint ofJob);

float SurfaceLevel(const TMachineRecord& machine, const TToolRecord& tool);       // the job's Z where depths begin
bool OutputsArray(const TMachineRecord& machine);             // repeated passes go before it
TExtents3D JobBox(const TMachineRecord& machine, const TOutputJob& job);          // of one copy, down to its deepest cut
std::optional<TToolRecord> ToolOfMarks(const TMachineRecord& machine);            // those around the copies of an array, if they get any
int CountToolChanges(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start);        // the first tool counts

TExtents3D BoxOnMachine(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start);     // of all copies
bool GoesTooDeep(const TMachineRecord& machine, const TOutputJob& job);           // for the travel in Z, with its tools' lengths
int ExceededLimit(const TMachineRecord& machine, const TExtents3D& box);          // a MachineError, or 0
void ShowLimitPicture(const TMachineRecord& machine, const TOutputJob& job, const TExtents3D& box);
