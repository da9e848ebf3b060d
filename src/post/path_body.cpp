#include "post/path_body.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "post/arcs.h"
#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_change/tool_change.h"
#include "services/vector_arrays.h"
#include "store/path_moves.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

namespace {

constexpr TDialects MultiAxis{39, 108};                  // their paths hold every height themselves
constexpr TDialects DrillHeads{25, 113};

struct TPathWalk {
    TNcBlockWriter& nc;
    bool arcPending = false;                            // the next point ends an arc around the centre
    TVectorRecord arcCentre;
    bool newPath = true;                                // none of its moves has come yet
    bool newTool = true;                                // and it is the first one, or has another tool than the last
    float startDepth = 0;                               // where the piece of path begins
};

bool MachinesPanels(const TNcBlockWriter& nc) { return nc.Dialect == 55 && nc.Settings.NcMindSwitch == 1; }

// The drill heads hang 32 mm apart beside the spindle; the lowest one in use counts.
void ShiftByDrillHead(int heads, TVectorRecord& point)
{
    constexpr struct { float x, y; } offsets[] = {{0, 0}, {0, 32}, {0, 64}, {0, 96}, {0, 128}, {32, 128}, {64, 128}, {96, 128}, {128, 128}};
    for (size_t i = 0; i < std::size(offsets); i++)
        if (heads >> i & 1) {
            point.x += offsets[i].x;
            point.y += offsets[i].y;
            return;
        }
}

// Where the machine has to go for a point of the drawing.
TVectorRecord MachinePoint(const TNcBlockWriter& nc, TVectorRecord point)
{
    if (MachinesPanels(nc)) point.y -= nc.PanelYOffset;
    if (DrillHeads.Has(nc.Dialect) && nc.WantedTool > 1000) ShiftByDrillHead(nc.WantedTool - 1000, point);
    if (point.kind == KindLine || point.kind == KindPenUp) point.z = ApplyDialect5ZOffset(nc, point.z);
    return point;
}

bool SamePlace(const TVectorRecord& a, const TVectorRecord& b) { return a.x == b.x && a.y == b.y && a.z == b.z; }

TVectorRecord Rounded(const TNcBlockWriter& nc, TVectorRecord point)
{
    point.x = RoundToNcResolution(nc, point.x);
    point.y = RoundToNcResolution(nc, point.y);
    point.z = RoundToNcResolution(nc, point.z);
    return point;
}

void FeedTo(TNcBlockWriter& nc, TVectorRecord point)
{
    if (point.z > 0) SwitchToolOn(nc);
    nc.PlungeMove = point.z > SamePointDistance && DescendsSteeply(nc.CurrentPos, point);
    WriteNcMove(nc, point, nc.CurrentAngles, nc.PlungeMove ? nc.PlungeFeed : nc.FeedXY);
}

void CutTo(TNcBlockWriter& nc, const TVectorRecord& point)
{
    AddCutLength(nc, point);
    FeedTo(nc, point);
    CheckToolLife(nc);
}

void EndArc(TPathWalk& walk, const TVectorRecord& end, float z)
{
    walk.arcPending = false;
    ApproachAndPlunge(walk.nc, z);
    walk.nc.PlungeMove = false;
    WriteArcBlock(walk.nc, walk.arcCentre, end, walk.nc.FeedXY);
}

// --- pieces of path ------------------------------------------------------------------------------

void SetTarget(TNcBlockWriter& nc, const TVectorRecord& point)
{
    nc.TargetPos = point;
    nc.TargetAngles = nc.CurrentAngles;
    nc.ApproachDepth = nc.SurfaceZ;
}

void StartPath(TPathWalk& walk, const TVectorRecord& point)              // the first move writes the approach
{
    auto& nc = walk.nc;
    SetTarget(nc, point);
    walk.startDepth = point.z;
    nc.TargetPos.z = -nc.ClearanceHeight;
    nc.ApproachPending = true;
}

// These paths bring their own heights and angles, so the machine goes straight to their start, unless the last one
// has left the tool in the work, or the tool is new.
void ApproachMultiAxisPath(TPathWalk& walk)
{
    auto& nc = walk.nc;
    if (!std::exchange(nc.ApproachPending, false)) return;
    const bool newTool = nc.CurrentTool != nc.WantedTool;
    if (nc.CurrentPos.z > 0 || newTool) RetractToClearance(nc);
    if (newTool) RapidToTarget(nc);                      // before it comes down
    nc.TargetPos.z = walk.startDepth;
    auto words = LinearMoveWords(nc, nc.TargetPos);
    WriteToolChangeAndApproach(nc, words + RotaryAngleWords(nc, nc.TargetAngles));
}

void StartPathInPlace(TNcBlockWriter& nc, const TVectorRecord& point)    // needs no approach
{
    SetTarget(nc, point);
    nc.TargetPos.z = -nc.ClearanceHeight;
    nc.ApproachPending = false;
}

// A rapid out of the work goes up first. One that begins a path can't know where the last one ended. Imported paths have
// no flying height but their rapids'.
void LiftForRapid(TNcBlockWriter& nc, const TVectorRecord& point, bool first)
{
    const float height = std::max(nc.ClearanceHeight, -point.z);
    const float clearance = std::exchange(nc.ClearanceHeight, height > 0 ? height : +nc.Settings.SafeHeight);
    const bool leavesCut = nc.CurrentPos.z > 0 && (first || point.z <= 0) && (point.x != nc.CurrentPos.x || point.y != nc.CurrentPos.y);
    const bool newTool = nc.CurrentTool != nc.WantedTool;
    if (nc.ApproachPending) {
        nc.DepthRestorePending = false;                  // where a worn tool stopped, the new one needn't go down any more
        ApproachAndPlunge(nc, nc.CurrentPos.z > 0 ? -nc.ClearanceHeight : nc.TargetPos.z);
    } else if (leavesCut || newTool) {
        SetTarget(nc, point);
        RetractToClearance(nc);
        if (newTool && ChangeEndsHigh(nc.Dialect)) RapidToTarget(nc);        // before it comes down
    }
    const bool liftsFirst = nc.Dialect == 40 || (nc.Dialect == 55 && nc.Settings.NcMindOption == 1);
    if (liftsFirst) nc.CurrentPos.z = NowhereZ;
    nc.ClearanceHeight = clearance;
}

void RapidTo(TPathWalk& walk, const TVectorRecord& point)
{
    auto& nc = walk.nc;
    if (MultiAxis.Has(nc.Dialect)) nc.ApproachPending = false;
    if (nc.TargetPos.x == NowhereXY) nc.TargetPos = point;
    LiftForRapid(nc, point, walk.newPath);
    if (nc.Flowing) StopFlow(nc);
    SetTarget(nc, point);
    RapidToTarget(nc);
    nc.DepthRestorePending = true;                       // flat points that follow begin at their depth
}

void MoveTo(TPathWalk& walk, TVectorRecord point)        // at the path's depth
{
    auto& nc = walk.nc;
    if (walk.arcPending) return EndArc(walk, point, nc.WorkingZ);
    point.z = nc.WorkingZ;
    point = Rounded(nc, point);
    if (!nc.ApproachPending && SamePlace(point, nc.CurrentPos)) return;

    const bool singlePoint = nc.ApproachPending && SamePlace(point, Rounded(nc, {KindPoint, nc.TargetPos.x, nc.TargetPos.y, point.z}));
    ApproachAndPlunge(nc, nc.WorkingZ);
    if (nc.Dialect == 78 && singlePoint) return InsertNcTextFile(nc, "Zyklus.PGM");     // a drilling cycle
    if (nc.Dialect == 12 && SamePlace(point, nc.CurrentPos)) return;
    CutTo(nc, point);
}

void MoveTo3D(TPathWalk& walk, TVectorRecord point)
{
    auto& nc = walk.nc;
    if (MultiAxis.Has(nc.Dialect)) {
        ApproachMultiAxisPath(walk);
        return FeedTo(nc, point);
    }
    point.z += nc.SurfaceZ;
    if (walk.arcPending) return EndArc(walk, point, nc.ApproachPending ? point.z : nc.CurrentPos.z);
    point = Rounded(nc, point);
    if (nc.ApproachPending) ApproachAndPlunge(nc, nc.ApproachDepth);
    else if (SamePlace(point, nc.CurrentPos) && point.z != nc.SurfaceZ) return;
    CutTo(nc, point);
}

// --- marks between them --------------------------------------------------------------------------

void PassLayerMark(TNcBlockWriter& nc, const TVectorRecord& mark)
{
    const long layer = std::lrint(mark.x), supplement = std::lrint(mark.y);
    if (layer == -1 || layer == 999) {
        nc.ApproachPending = false;
    } else if (supplement == 1) {
        InsertNcTextFile(nc, "ErgaenzStart.TXT");
        nc.CurrentPos.x = nc.CurrentPos.y = NowhereXY;   // the user's lines may have moved the machine
    } else if (supplement == 2) {
        InsertNcTextFile(nc, "ErgaenzEnde.TXT");
    }
}

void StartPanel(TNcBlockWriter& nc, const TVectorRecord& centre)
{
    nc.TargetPos.x = centre.x;
    nc.TargetPos.y = centre.y;
    nc.ApproachPending = false;
    if (nc.CurrentTool != nc.WantedTool && ChangeEndsHigh(nc.Dialect)) RetractToClearance(nc);
    RapidToTarget(nc);
    nc.ApproachDepth = nc.SurfaceZ;
    if (MachinesPanels(nc)) InsertNcTextFile(nc, "ErgaenzStart.DIN");
}

void TurnRotaryAxis(TNcBlockWriter& nc, const TVectorRecord& turn)
{
    const float clearance = std::exchange(nc.ClearanceHeight, float(nc.Settings.SafeHeight));
    const int wanted = std::exchange(nc.WantedTool, nc.CurrentTool);     // no tool change yet
    RetractToClearance(nc);
    if (!nc.RotaryActive) WriteToolChangeAndApproach(nc, RotaryAxisWord(nc, turn.x));
    nc.ClearanceHeight = clearance;
    nc.WantedTool = wanted;
    if (MachinesPanels(nc)) nc.PanelYOffset = turn.y;
}

// --- the head of each path, and feeds that change within it --------------------------------------

void TakePathDepths(TNcBlockWriter& nc, const TVectorRecord& record)
{
    nc.FeedXY = record.x;
    nc.WorkingZ = ApplyDialect5ZOffset(nc, record.y);
    nc.ClearanceHeight = record.z;
    nc.SurfaceZ = nc.ApproachDepth = 0;
}

void TakePathTool(TPathWalk& walk, const TVectorRecord& record)
{
    constexpr double unlimited = 1e9;
    auto& nc = walk.nc;
    const int tool = StationInUse(int(std::lrint(record.z)), nc.SisterTools);
    walk.newPath = true;
    walk.newTool |= tool != nc.WantedTool;
    nc.WantedSpindleSpeed = record.x;
    nc.ToolLifeLength = record.y > 1 ? record.y : unlimited;
    nc.WantedTool = tool;
    nc.PathIndex++;
    if (size_t(nc.PathIndex) < nc.PathTools.size()) nc.CurrentToolName = nc.PathTools[nc.PathIndex].FrText.str();
}

void DrawRecord(const TPathWalk& walk, const TVectorRecord& record)
{
    switch (record.kind) {
    case KindPoint:
    case KindLine:
        if (!walk.arcPending) WorldLineToPoint(record.x, record.y);      // arcs draw themselves
        break;
    case KindContour:
    case KindPenUp:
    case KindContour28:
    case KindPanelStart: WorldMoveTo(record.x, record.y); break;
    }
}

void WalkRecord(TPathWalk& walk, const TVectorRecord& record)
{
    auto& nc = walk.nc;
    const auto point = MachinePoint(nc, record);
    if (walk.newTool && (record.kind == KindPoint || record.kind == KindLine)) StartPath(walk, point);      // only an approach brings the tool

    switch (record.kind) {
    case KindPoint: return MoveTo(walk, point);
    case KindLine:
        MoveTo3D(walk, point);
        nc.DepthRestorePending = true;
        return;
    case KindContour: return StartPath(walk, point);
    case KindContour28: return walk.newTool ? StartPath(walk, point) : StartPathInPlace(nc, point);
    case KindPenUp: return RapidTo(walk, point);
    case KindArcCentre:
        walk.arcCentre = point;
        walk.arcPending = true;
        return;
    case KindLayer: return PassLayerMark(nc, record);
    case KindPanelStart: return StartPanel(nc, point);
    case KindPanelEnd:
        if (MachinesPanels(nc)) InsertNcTextFile(nc, "ErgaenzEnde.DIN");
        return;
    case KindTurn: return TurnRotaryAxis(nc, record);
    case KindAngles:
        nc.CurrentAngles = record;
        nc.AxisCWarning |= nc.Dialect == 108 && std::fabs(record.z) > 0.01f;
        return;
    case KindToolShape: nc.CompensateThisPath = nc.Dialect12Answer && (record.y > 0 || record.z > 0); return;
    case KindToolPlunge:
        if (record.z >= 0) nc.PlungeFeed = record.z;
        return;
    case KindToolDepths: return TakePathDepths(nc, record);
    case KindToolNumber: return TakePathTool(walk, record);
    }
}

}  // namespace

void WritePathBody(TNcBlockWriter& nc)
{
    nc.ApproachPending = true;
    nc.DepthRestorePending = false;
    nc.ApproachDepth = nc.SurfaceZ;
    nc.PathIndex = -1;
    ProgressStartIfOn(VectorRecordCount(nc.PathFileName));

    TPathWalk walk{nc};
    int done = 0;
    auto paths = OpenVectorFile(nc.PathFileName);
    for (auto block = NextBlock(paths); !block.empty(); block = NextBlock(paths)) {
        SetDrawMode(CopyMode, 13);
        for (const auto& record : block) {
            DrawRecord(walk, record);
            WalkRecord(walk, record);
            nc.Way = WayOfPath;                          // a tool change and the way from there come with one record
            if (IsMove(record)) walk.newPath = walk.newTool = false;
        }
        done += int(block.size());
        ProgressStep(done);
        if (nc.Output.status != StatusDone || EscPressed()) break;
    }
    ClearProgressBox();
}
