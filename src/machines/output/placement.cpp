#include "machines/output/placement.h"

#include "machines/machine_interface.h"
#include "services/number_format.h"
#include "store/extents.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr TColor TableColor = RgbColor(190, 230, 190), OutsideColor = RgbColor(240, 120, 110);

TMachinePoint PointOf(const TVectorRecord& record) { return {record.x, record.y, record.z}; }

void Widen(TExtents3D& box, TMachinePoint point)
{
    box.min = {KindBoxMin, std::min(+box.min.x, +point.x), std::min(+box.min.y, +point.y), std::min(+box.min.z, +point.z)};
    box.max = {KindBoxMax, std::max(+box.max.x, +point.x), std::max(+box.max.y, +point.y), std::max(+box.max.z, +point.z)};
}

constexpr float Rounding = 0.0005f;

struct TDeepestCut { TToolRecord Tool; float Z; };            // of the job
std::vector<TDeepestCut> DeepestCuts(const TMachineRecord& machine, const TOutputJob& job)
{
    std::vector<TDeepestCut> cuts;
    const auto add = [&](const TToolRecord& tool, float depth) { cuts.push_back({tool, SurfaceLevel(machine, tool) + depth + job.Sinking}); };
    for (size_t i = 0; i < job.Paths.size(); i++) add(job.Tools[i], job.Paths[i].Depth);
    if (const auto marks = ToolOfMarks(machine)) add(*marks, marks->FEt);
    return cuts;
}

// A longer tool needn't go down as far. How long one is that will be measured, nobody knows before it is in the spindle.
float DeepestZ(const TMachineRecord& machine, const TOutputJob& job)
{
    const bool hasLengths = ProgramControlsZ(machine), measures = hasLengths && !ChangesToolsItself(machine) && machine.ToolLengthMode < LengthFromTable;
    const auto placement = PlacementOf(machine, job);
    float deepest = 0;
    for (const auto& cut : DeepestCuts(machine, job)) {
        const int tool = std::max(+cut.Tool.WSt, 1);
        if (measures && tool != machine.SpindleTool) continue;
        for (const float z : {0.0f, cut.Z})   // an axis may be reversed
            deepest = std::max(deepest, ToMachineCoordinates(machine, placement, {0, 0, z}).z - (hasLengths ? ToolLength(machine, tool) : 0));
    }
    return deepest;
}

void FillBox(const TExtentsRecord& box, TColor color)
{
    const TPixel low = WorldToScreen(box.min.x, box.min.y), high = WorldToScreen(box.max.x, box.max.y);
    FillRectRGB(low.x, high.y, high.x, low.y, color);
}

void LabelCorner(const TVectorRecord& corner)
{
    constexpr int plus = 2;
    DrawPointMarker(plus, corner.x, corner.y);
    DrawPointLabel(RealToText(0, 3, corner.x) + " / " + RealToText(0, 3, corner.y), ColorBlack, corner.x, corner.y);
}

}  // namespace

TPlacement PlacementOf(const TMachineRecord& machine, const TOutputJob& job, int column, int row)
{
    const auto& device = CurrentDevice(machine);
    TPlacement placement{{device.X, device.Y, device.Z}};
    if (OutputsArray(machine)) return {placement.Zero, float(column - 1) * machine.ArraySpacingX, float(row - 1) * machine.ArraySpacingY};

    const auto& box = job.Extents;
    const auto middle = AlongMachineAxes(machine, {(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0});
    if (device.CentreInX == 'J') placement.Zero.x -= middle.x;
    if (device.CentreInY == 'J') placement.Zero.y -= middle.y;
    return placement;
}

TMachinePoint ToMachineCoordinates(const TMachineRecord& machine, const TPlacement& placement, TMachinePoint ofJob)
{
    const auto point = AlongMachineAxes(machine, {ofJob.x + placement.CopyX, ofJob.y + placement.CopyY, ofJob.z});
    return {point.x + placement.Zero.x, point.y + placement.Zero.y, point.z + placement.Zero.z};
}

float SurfaceLevel(const TMachineRecord& machine, const TToolRecord& tool) { return machine.UseZOffset == 'J' ? 0 : tool.Off; }
bool OutputsArray(const TMachineRecord& machine) { return machine.ArrayMode == 'J' && machine.RepeatCount == 0; }

TExtents3D JobBox(const TMachineRecord& machine, const TOutputJob& job)
{
    auto box = OutputsArray(machine) ? job.HeaderExtents : job.Extents;
    box.min.z = box.max.z = 0;
    for (const auto& cut : DeepestCuts(machine, job)) box.max.z = std::max(+box.max.z, cut.Z);
    return box;
}

std::optional<TToolRecord> ToolOfMarks(const TMachineRecord& machine)
{
    return OutputsArray(machine) && machine.MarkKind != MarkNone ? std::optional(ReadToolRecord(machine.MarkTool)) : std::nullopt;
}

int CountToolChanges(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start)
{
    int changes = 1;
    size_t last = size_t(start.Path);
    for (; !start.OnlyThisPath && last + 1 < job.Tools.size(); last++) changes += job.Tools[last + 1].WSt != job.Tools[last].WSt;
    const auto marks = ToolOfMarks(machine);
    return changes + (marks && marks->WSt != job.Tools[last].WSt);
}

TExtents3D BoxOnMachine(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start)
{
    const auto copy = JobBox(machine, job);
    const bool firstChangeShifts = start.Path > 0 && job.Tools[start.Path].WSt != machine.SpindleTool;
    const int otherHeads = machine.ToolMagazine == 'J' ? 0 : CountToolChanges(machine, job, start) - 1 + firstChangeShifts;
    TExtents3D box;
    box.min.z = box.min.x;                    // empty in depth too
    box.max.z = box.max.x;
    for (auto placement : {PlacementOf(machine, job), PlacementOf(machine, job, machine.ArrayColumns, machine.ArrayRows)}) {
        for (const float headShift : {0.0f, float(otherHeads) * machine.HeadSpacingX}) {
            placement.Zero.x += headShift;
            for (const auto& corner : {copy.min, copy.max}) Widen(box, ToMachineCoordinates(machine, placement, PointOf(corner)));
        }
    }
    box.max.z = DeepestZ(machine, job);
    return box;
}

bool GoesTooDeep(const TMachineRecord& machine, const TOutputJob& job) { return DeepestZ(machine, job) > machine.TravelZ + Rounding; }

int ExceededLimit(const TMachineRecord& machine, const TExtents3D& box)
{
    const float excess[] = {-box.min.x, -box.min.y, -box.min.z, box.max.x - machine.TravelX, box.max.y - machine.TravelY, box.max.z - machine.TravelZ};
    for (int limit = int(std::size(excess)); limit > 0; limit--)
        if (excess[limit - 1] > Rounding) return MachineErrorOf(MachineBeyondLimit, limit);
    return 0;
}

void ShowLimitPicture(const TMachineRecord& machine, const TOutputJob& job, const TExtents3D& box)
{
    const TExtentsRecord table{{KindBoxMin, 0, 0}, {KindBoxMax, machine.TravelX, machine.TravelY}};
    ZoomToExtents(UnionExtents(table, FlatExtents(box)));
    FillBox(FlatExtents(box), OutsideColor);
    FillBox(table, TableColor);
    SetDrawMode(CopyMode, ColorBlack);
    DrawWorldRect(FlatExtents(box));
    const auto placement = PlacementOf(machine, job);
    for (const auto& record : job.Records) {
        const auto point = ToMachineCoordinates(machine, placement, {record.x, record.y, 0});
        if (IsMoveRecord(record)) WorldMoveTo(point.x, point.y);
        else if (IsCutRecord(record)) WorldLineTo(point.x, point.y);
    }
    LabelCorner(box.min);
    LabelCorner(box.max);
    ClearStatusLine();
    CellLabelRGB(1, 2, "   OK   ", TableColor, 0, false);
    CellLabelRGB(10, 2, " Error! ", OutsideColor, 0, false);
}
