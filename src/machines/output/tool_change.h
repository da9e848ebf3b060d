// Tools go into the spindle, by hand or from the magazine, and are measured. A length is stored only when it is good.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

// Only OK says that the tool is in and the hands are away: Esc or closing the box must not start the machine.
bool AskToInsert(const std::string& request);
void NoteNewTool(TMachineRecord& machine, int tool);          // after a change; one that failed leaves no tool known

// --- for a machine that is open, paused and at its top; they end there too ---
void InsertTool(TMachineRecord& machine, int tool, const TToolRecord* shown = nullptr);
void MeasureTool(TMachineRecord& machine, std::string_view name);     // the one in the spindle, unless lengths come from the table

// --- commands; the caller stores the record ---
void RunToolChange(TMachineRecord& machine);                  // as the machine's type does it
bool ChangeAndMeasureTool(TMachineRecord& machine, bool asksToMeasure, bool parks);       // false: cancelled or failed
bool OfferToolMeasuring(TMachineRecord& machine, const TOutputJob& job);          // before a zero point is taught; false: it can't be
bool MeasuringSurfaceFitsTool(const TMachineRecord& machine);
