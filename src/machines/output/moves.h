// One run of direct output: what it knows of the machine, and its moves, speeds and tools in the job's coordinates.
// A run that isn't driven only draws. Nothing moves while MachineError is set.
#pragma once
#include <map>

#include "machines/machine_interface.h"
#include "machines/output/placement.h"
#include "machines/output/status_window.h"
#include "store/helix_preview.h"

enum class TToolState { AtTop, Above, InWork };
enum class TSpeedMode { Unknown, Rapid, Cut, Plunge, SteepRamp };      // the last: plunging, but sideways too

struct TOutputRun {
    TMachineRecord& machine;
    const TOutputJob& job;
    const bool driven;
    std::optional<TProjectedPreview> preview = {};
    TRunStatus status = {};

    TPlacement placement = {};
    TMachinePoint previous = {};              // of the job
    TMachinePoint at = {};                    // on the machine
    TToolState state = TToolState::AtTop;

    TToolRecord tool = {};                    // of the path
    float toolLength = 0;
    float approachZ = 0, surfaceZ = 0;        // where the plunge begins; where depths begin
    float feedXY = 0, feedZ = 0;              // metres a minute
    TSpeedMode speed = TSpeedMode::Unknown;
    std::optional<float> spindleSpeed = {};   // while it runs
    bool startedByChange = false;             // so the run has to stop it at its very end, whoever controls it

    std::map<int, double> lengthOfTool = {};  // that each has cut
    std::map<int, int> sisterOfTool = {};     // which has taken a worn one's place
};

void StartJobPreview(TOutputRun& run);
void TakeToolValues(TOutputRun& run, const TToolRecord& tool);        // its feeds and heights
void SetFeedXY(TOutputRun& run, float feed);
void SetFeedZ(TOutputRun& run, float feed);
void UseSpeed(TOutputRun& run, TSpeedMode mode);

float SafeZ(const TOutputRun& run);           // for crossing the work
void MoveJobPoint(TOutputRun& run, TMoveMode mode, TMachinePoint point);
bool MayHaveZeroOnWork(const TMachineRecord& machine);       // it has no top above which nothing can lie
void CrossAtTop(TOutputRun& run, float x, float y);           // to a point of the job
void LeaveWork(TOutputRun& run);              // straight up to the safe height
void LiftToTop(TOutputRun& run);
void ParkAfterJob(TOutputRun& run);

// --- path_start.cpp ---
void ChangeToolForPath(TOutputRun& run, bool firstPath);      // ends at the top, with the spindle running
bool ToolIsWorn(const TOutputRun& run);
void ReplaceWornTool(TOutputRun& run);        // and comes back to where it was cutting
void StopSpindle(TOutputRun& run, bool forGood);
TVectorArray RegistrationMarks(int kind, const TExtents3D& box);
