#include "machines/probing/surface_probing.h"

#include <cmath>

#include "formats/exported.h"
#include "machines/jogging.h"
#include "machines/machine_interface.h"
#include "machines/output/placement.h"
#include "relief/work_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int DiagonalCross = 6, TooManyPoints = 4616, RangeText = 5905, PointText = 5906;
constexpr double MostGridPoints = 4e6;        // weeks of probing

std::string Named(const char* name, float value) { return name + RealToText(0, 3, value); }

// --- the grid ---

int PointsAlong(float length, float spacing) { return int(std::min(std::ceil(std::abs(length) / spacing - 1e-4), MostGridPoints)); }

// Every other row runs backwards.
size_t ColumnOf(size_t point, size_t columns) { return point / columns % 2 ? columns - 1 - point % columns : point % columns; }

std::vector<TMachinePoint> GridPoints(const TSurfaceProbeSettings& grid, float level)
{
    const auto columns = size_t(grid.Columns);
    std::vector<TMachinePoint> points(columns * size_t(grid.Rows));
    for (size_t i = 0; i < points.size(); i++)
        points[i] = {grid.Corner0.x + float(ColumnOf(i, columns)) * grid.SpacingX, grid.Corner0.y + float(i / columns) * grid.SpacingY, level};
    return points;
}

bool ConvertProbeGridToRelief(const TSurfaceProbeSettings& grid, const std::vector<float>& depths)
{
    const float deepest = grid.Corner1.z;
    auto relief = AllocReliefGrid(InitReliefHeader({
        .rows = int(grid.Rows), .columns = int(grid.Columns), .spacingX = grid.SpacingX, .spacingY = grid.SpacingY,
        .zFactor = ZStepForDepth(deepest - grid.Corner0.z), .originX = grid.Corner0.x, .originY = grid.Corner0.y,
        .zOffset = grid.Corner0.z, .name = "RelTast",
    }));
    if (relief.empty()) return false;
    const auto columns = size_t(relief.columns());
    for (size_t i = 0; i < depths.size(); i++)
        relief.at(int(i / columns), int(ColumnOf(i, columns))) = CellOfRaw((deepest - depths[i]) / relief.header.ZFactor);
    return ReplaceRelief(relief);
}

// The file also keeps the points of a run that was broken off.
bool KeepGrid(TSurfaceProbeSettings grid, const std::vector<float>& depths, bool complete)
{
    if (depths.empty()) return false;
    grid.Corner0.z = std::ranges::min(depths);
    grid.Corner1.z = std::ranges::max(depths);
    std::string bytes;
    AddBytes(bytes, grid);
    for (const float depth : depths) AddBytes(bytes, depth);
    return WriteWholeFile("VekAR2.TMP", bytes) && complete && ConvertProbeGridToRelief(grid, depths);
}

// --- the menu ---

void EditProbingField(TSurfaceProbeSettings& settings)
{
    struct T : TSurfaceProbeSettings { float x0, y0, x1, y1; };
    T field{settings, settings.Corner0.x, settings.Corner0.y, settings.Corner1.x, settings.Corner1.y};
    const auto place = Row::Number(-10000, 10000, 3, 10), spacing = Row::Number(0.01f, 99.999f), travel = Row::Number(0.1f, 99.999f);
    const bool accepted = EditSettings(field, 4617, {
        {4618, &T::x0, place}, {4619, &T::y0, place}, {4620, &T::x1, place}, {4621, &T::y1, place},
        {3082, &T::SpacingX, spacing}, {4622, &T::SpacingY, spacing},
        {3083, &T::TravelMin, travel}, {3084, &T::TravelMax, travel},
    });
    if (!accepted) return;
    settings = field;
    settings.Corner0 = {field.x0, field.y0, field.Corner0.z};
    settings.Corner1 = {field.x1, field.y1, field.Corner1.z};
    KeepTravelsApart(settings);
}

// Along an axis that runs the other way, the lower left corner has the field's second value.
void TeachCorner(TMachineRecord& machine, TMachinePoint& corner, TMachinePoint& opposite)
{
    auto& ofX = machine.AxisLetters[0] == 'x' ? opposite : corner;
    auto& ofY = machine.AxisLetters[1] == 'y' ? opposite : corner;
    constexpr int enterPosition = 4623;
    const TJogOptions options{.Title = GetProgramText(enterPosition), .Axes = AxesXYZ, .Extra = JoystickIfFitted(machine)};
    const auto reached = MoveToEnteredPosition(machine, {ofX.x, ofY.y}, options, {.AsksToPark = false});
    if (!reached) return;
    ofX.x = reached->x;
    ofY.y = reached->y;
    corner.z = reached->z;
}

}  // namespace

// The start follows the surface: a touch that came too early lifts the next one, a long way lowers it.
std::optional<std::vector<float>> ProbePointList(TMachineRecord& machine, const TSurfaceProbeSettings& settings,
                                                 const std::vector<TMachinePoint>& points, const TProbedPointProc& show)
{
    const float nearby = 3 * std::max(+settings.SpacingX, +settings.SpacingY);
    std::vector<float> depths;
    float start = points.empty() ? 0 : points.front().z - settings.TravelMin, highestStart = start;
    for (const auto& point : points) {
        if (!UserGoesOn()) break;
        if (depths.empty() || std::hypot(point.x - machine.LastMachineX, point.y - machine.LastMachineY) > nearby) {
            MachineLift(machine);             // nothing is known of what lies between
            MachineTravelTo(machine, point.x, point.y);
            start = highestStart;
        }
        start = std::max(start, 0.0f);
        const auto travel = MachineProbeMove(machine, {point.x, point.y, start});
        if (!travel) break;
        depths.push_back(start + *travel - point.z);
        show(depths.size() - 1, depths.back());
        start += *travel - std::min(std::max(*travel, +settings.TravelMin), +settings.TravelMax);
        highestStart = std::min(highestStart, start);
        MachineMoveTo(machine, RapidMove, {point.x, point.y, std::max(start, 0.0f)});     // not sideways while it touches
    }
    const bool complete = depths.size() == points.size() && MachineError == 0;
    const TDespiteMachineError despite;
    MachineLift(machine);
    return complete ? std::optional(depths) : std::nullopt;
}

bool ProbeSurfaceGrid(TMachineRecord& machine, TSurfaceProbeSettings grid)
{
    const auto a = grid.Corner0, b = grid.Corner1;
    grid.Corner0 = {std::min(+a.x, +b.x), std::min(+a.y, +b.y)};
    grid.Corner1 = {std::max(+a.x, +b.x), std::max(+a.y, +b.y)};
    grid.Columns = float(PointsAlong(b.x - a.x, grid.SpacingX));
    grid.Rows = float(PointsAlong(b.y - a.y, grid.SpacingY));
    if (grid.Columns < 1 || grid.Rows < 1) return false;
    if (std::max(+grid.Columns, +grid.Rows) > MostCellsOfSide || grid.Columns * grid.Rows > MostGridPoints) {
        ErrorBox(TooManyPoints);
        return false;
    }

    const TExtentsRecord field{{KindBoxMin, grid.Corner0.x, grid.Corner0.y}, {KindBoxMax, grid.Corner1.x, grid.Corner1.y}};
    const TExtents3D box{{KindBoxMin, field.min.x, field.min.y}, {KindBoxMax, field.max.x, field.max.y}};
    MachineError = machine.CheckTravelLimits == 'J' ? ExceededLimit(machine, box) : 0;
    if (!ReportMachineError()) return false;
    ZoomToExtents(field);
    SetDrawMode(CopyMode, ColorRed);
    DrawWorldRect(field);

    const auto points = GridPoints(grid, std::min(+a.z, +b.z));
    const auto range = GetProgramText(RangeText) + Named(" x0=", a.x) + Named("  y0=", a.y) + Named("  x1=", b.x) + Named("  y1=", b.y);
    PrintStatusLine(-1, range);
    std::vector<float> depths;
    bool complete = false;
    WithOpenMachine(machine, [&] {
        NoteProbe(machine);
        complete = ProbePointList(machine, grid, points, [&](size_t i, float depth) {
            const auto point = points[i];
            depths.push_back(depth);
            MarkProbedPoint(point.x, point.y);
            PrintStatusLine(-1, range + "    " + GetProgramText(PointText) + Named(" px=", point.x) + Named("  py=", point.y) + Named("  pz=", depth));
        }).has_value();
        const TDespiteMachineError despite;
        MachineTravelTo(machine, machine.ParkX, machine.ParkY);
    });
    return KeepGrid(grid, depths, complete);
}

void MarkProbedPoint(float x, float y)
{
    SetDrawMode(CopyMode, ColorRed);
    DrawPointMarker(DiagonalCross, x, y);
}

void RunSurfaceProbing(TMachineRecord& machine)
{
    enum TEntry { Field = 1, FirstCorner, SecondCorner, Start };
    if (!RequireProbingMachine(machine)) return;
    auto settings = GetParam(SurfaceProbeBlock);
    auto menu = MenuAtCursor(4624);
    menu.Entries = {
        {GetProgramText(4625), "Parameter"}, {GetProgramText(4626), "MarkAbLi"}, {GetProgramText(4627), "MarkHochR"}, {GetProgramText(4628), "TasteOberfl"},
    };
    while (ShowPopupMenu(menu) > 0 && menu.Chosen != Start) {
        if (menu.Chosen == Field) EditProbingField(settings);
        else if (menu.Chosen == FirstCorner) TeachCorner(machine, settings.Corner0, settings.Corner1);
        else TeachCorner(machine, settings.Corner1, settings.Corner0);
    }
    PutParam(SurfaceProbeBlock, settings);
    if (menu.Chosen == Start && ProbeSurfaceGrid(machine, settings)) RedrawToExtents("", PlateExtents, ModeRelief);
}

bool RequireProbingMachine(const TMachineRecord& machine)
{
    constexpr int onlyWithMcg = 4629;
    if (machine.MachineType != TypeLangMcg) ErrorBox(onlyWithMcg);
    return machine.MachineType == TypeLangMcg;
}

void KeepTravelsApart(TSurfaceProbeSettings& settings)
{
    if (settings.TravelMax <= settings.TravelMin) settings.TravelMax = settings.TravelMin + 0.01f;
}
