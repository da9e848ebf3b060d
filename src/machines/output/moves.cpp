#include "machines/output/moves.h"

#include <cmath>
#include <utility>

#include "ui/world_view.h"

namespace {

bool PreviewsTable(const TOutputRun& run) { return run.machine.PreviewMachineCoordinates == 'J'; }

void DrawMove(TOutputRun& run, TMoveMode mode, TMachinePoint point)
{
    constexpr int rapidColors[] = {7, 3, 12};                 // of the line kinds 1 to 3
    const size_t kind = size_t(run.machine.PreviewLineKind) - 1;
    if (!run.preview) return;
    if (mode == RapidMove && kind >= std::size(rapidColors)) return PreviewMoveTo(*run.preview, point.x, point.y, point.z);
    PenUp = true;                             // the status windows move the screen's pen
    run.preview->colorLow = mode == RapidMove ? rapidColors[kind] : run.tool.ToolColor;
    PreviewLineToByLevel(*run.preview, point.x, point.y, point.z);
}

void MoveMachinePoint(TOutputRun& run, TMoveMode mode, TMachinePoint target)
{
    const bool checksZ = run.machine.ToolLengthControl > 0 && IsOneOf(run.machine, {TypeMimaki, TypeLangMcg, TypeVhf, TypeKuhlmann});
    if (run.driven && checksZ && target.z < -0.0005f) FailMachine(MachineNegativeZ);
    if (run.driven) MachineMoveTo(run.machine, mode, target);
    if (MachineError != 0) return;
    run.at = target;
    if (mode == RapidMove && run.speed != TSpeedMode::Rapid) run.speed = TSpeedMode::Unknown;     // drivers set their own for it
    if (PreviewsTable(run)) DrawMove(run, mode, target);
}

TMachinePoint OnMachine(const TOutputRun& run, TMachinePoint point)
{
    auto target = ToMachineCoordinates(run.machine, run.placement, point);
    if (ProgramControlsZ(run.machine)) target.z -= run.toolLength;
    if (run.machine.MachineType == TypeRoland2D) target.z = point.z - SurfaceLevel(run.machine, run.tool);      // it counts from the work
    return target;
}

// Where the controller has its zero on the work, Z 0 would draw the tool across it.
bool TopIsAtZero(const TOutputRun& run)
{
    const bool zeroOnWork = MayHaveZeroOnWork(run.machine) && OnMachine(run, {0, 0, run.approachZ}).z < 0.001f;
    return ProgramControlsZ(run.machine) && !zeroOnWork;
}

float TopOf(const TOutputRun& run) { return TopIsAtZero(run) ? 0 : std::min(+OnMachine(run, {0, 0, SafeZ(run)}).z, 0.0f); }

void NoteJobPoint(TOutputRun& run, TMoveMode mode, TMachinePoint point)
{
    run.previous = point;
    if (!PreviewsTable(run)) DrawMove(run, mode, {point.x + run.placement.CopyX, point.y + run.placement.CopyY, point.z});
}

TExtents3D PreviewBox(const TOutputRun& run)
{
    const auto& machine = run.machine;
    if (PreviewsTable(run)) return {{KindBoxMin, 0, 0, 0}, {KindBoxMax, machine.TravelX, machine.TravelY, machine.TravelZ}};
    auto box = JobBox(machine, run.job);
    const auto last = PlacementOf(machine, run.job, machine.ArrayColumns, machine.ArrayRows);
    for (const auto& tool : run.job.Tools) box.min.z = std::min(+box.min.z, run.job.SurfaceTop - FlyingHeight(machine, tool.Off));
    box.max.x += last.CopyX;
    box.max.y += last.CopyY;
    return box;
}

}  // namespace

void StartJobPreview(TOutputRun& run)
{
    if (run.driven && run.machine.PreviewOn != 'J') return;
    const auto box = PreviewBox(run);
    InitPreview(run.preview.emplace(), box, {.rotation = run.machine.PreviewRotation, .tilt = run.machine.PreviewTilt, .fitView = true});
    PreviewMoveTo(*run.preview, box.min.x, box.min.y, box.min.z);
}

void TakeToolValues(TOutputRun& run, const TToolRecord& tool)
{
    run.tool = tool;
    run.surfaceZ = SurfaceLevel(run.machine, tool) + run.job.Sinking;
    run.approachZ = SurfaceLevel(run.machine, tool) + run.job.SurfaceTop;
    SetFeedXY(run, tool.VXY);
    SetFeedZ(run, tool.EVZ);
}

void SetFeedXY(TOutputRun& run, float feed)
{
    if (feed > 0) run.feedXY = std::min(feed, +run.machine.MaxFeed);
    if (std::exchange(run.status.FeedXY, run.feedXY) != run.feedXY && run.speed == TSpeedMode::Cut) run.speed = TSpeedMode::Unknown;
}

void SetFeedZ(TOutputRun& run, float feed)
{
    if (feed > 0) run.feedZ = std::min(feed, +run.machine.MaxFeed);
    if (std::exchange(run.status.FeedZ, run.feedZ) != run.feedZ && run.speed >= TSpeedMode::Plunge) run.speed = TSpeedMode::Unknown;
}

void UseSpeed(TOutputRun& run, TSpeedMode mode)
{
    if (std::exchange(run.speed, mode) == mode || !run.driven) return;
    const bool rapid = mode == TSpeedMode::Rapid;
    const float feedXY = mode == TSpeedMode::SteepRamp ? run.feedZ : run.feedXY;
    if (mode != TSpeedMode::Plunge) MachineSetSpeedXY(run.machine, SpeedOfFeed(rapid ? run.machine.RapidSpeed : feedXY));
    if (mode != TSpeedMode::Cut) MachineSetSpeedZ(run.machine, SpeedOfFeed(rapid ? run.machine.RapidSpeed : run.feedZ));
}

// A tool that flies higher than the machine's settings say is lifted no further than to the machine's top.
float SafeZ(const TOutputRun& run)
{
    const float ofMachine = run.job.SurfaceTop - ClampingZOffset(run.machine);
    const float higher = FlyingHeight(run.machine, run.tool.Off) - ClampingZOffset(run.machine);
    return ofMachine - (TopIsAtZero(run) ? std::clamp(+OnMachine(run, {0, 0, ofMachine}).z, 0.0f, higher) : higher);
}

void MoveJobPoint(TOutputRun& run, TMoveMode mode, TMachinePoint point)
{
    MoveMachinePoint(run, mode, OnMachine(run, point));
    if (MachineError != 0) return;
    if (mode == WorkingMove) {
        const double length = std::hypot(point.x - run.previous.x, point.y - run.previous.y, point.z - run.previous.z);
        run.status.LengthCut += length;
        run.status.RunCut += length;
        run.lengthOfTool[run.machine.SpindleTool] += length;
    }
    NoteJobPoint(run, mode, point);
    run.state = mode == WorkingMove ? TToolState::InWork : TToolState::Above;
}

bool MayHaveZeroOnWork(const TMachineRecord& machine)
{
    return IsOneOf(machine, {TypeGravograph, TypeRoland3D}) || (machine.MachineType == TypeVhf && machine.ToolLengthControl == 0);
}

void CrossAtTop(TOutputRun& run, float x, float y)
{
    const auto target = OnMachine(run, {x, y, SafeZ(run)});
    MoveMachinePoint(run, RapidMove, {target.x, target.y, TopOf(run)});
    NoteJobPoint(run, RapidMove, {x, y, SafeZ(run)});
}

void LeaveWork(TOutputRun& run)
{
    if (run.state != TToolState::InWork) return;
    UseSpeed(run, TSpeedMode::Rapid);
    MoveJobPoint(run, RapidMove, {run.previous.x, run.previous.y, SafeZ(run)});
}

void LiftToTop(TOutputRun& run)
{
    MoveMachinePoint(run, RapidMove, {run.at.x, run.at.y, TopOf(run)});
    if (MachineError == 0) run.state = TToolState::AtTop;
}

void ParkAfterJob(TOutputRun& run)
{
    LiftToTop(run);
    if (ProgramControlsZ(run.machine)) MoveMachinePoint(run, RapidMove, {run.machine.ParkX, run.machine.ParkY, TopOf(run)});
}
