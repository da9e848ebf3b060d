#include "machining/drill_patterns.h"

#include <algorithm>
#include <cmath>

#include "edit/element_frame.h"
#include "edit/rubber_band.h"
#include "machining/hole_jobs.h"
#include "machining/line_styles.h"
#include "machining/machined_path.h"
#include "paths/contours.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/widgets/operation_menu.h"
#include "ui/work_area.h"

namespace {

constexpr int MessageTooFew = 6856, TitleMatrix = 2665, TitlePlate = 2666, TitleContour = 2667;
constexpr size_t MostHoles = 65536;

TVectorRecord At(double x, double y) { return {KindPoint, float(x), float(y), 0}; }

std::optional<THoleJob> DrillHoleDialog(std::string_view title, const std::vector<THoleValue>& firstLines = {})
{
    return AskHoleJob(title, {"BohrungBild", 160, 128}, GetParam(CutOutBlock), {HoleDiameterLine}, firstLines);
}

void Drill(std::string_view title, const TVectorArray& points, bool ofSelection = false)
{
    if (points.size() > MostHoles) return ErrorBox(MessageBeyondLimits);
    if (points.empty()) return;
    if (const auto job = DrillHoleDialog(title)) StoreHolePath(DrillAtPoints(points, *job), *job, ofSelection);
}

// The point stays marked while the pattern is asked for.
void FromPoint(int prompt, void (*pattern)(const TVectorRecord& point))
{
    const auto point = InputPointWithSnap(GetProgramText(prompt));
    if (!point) return;
    TOverlay overlay;
    Mark(overlay, *point);
    pattern(*point);
}

void DrillOne(const TVectorRecord& point) { Drill(GetProgramText(2663), {point}); }

void DrillCircle(const TVectorRecord& centre)
{
    float count = 8, angle = 0, diameter = 50;
    const auto job = DrillHoleDialog(GetProgramText(2664), {
        {GetProgramText(2670), count, 1, 20000, true}, {GetProgramText(2669), angle, -360, 360}, {GetProgramText(2668), diameter, 0.01f, 10000},
    });
    if (job) StoreHolePath(DrillAtPoints(HolesOnCircle(centre, int(std::lround(count)), angle, diameter), *job), *job, false);
}

// --- rows -----------------------------------------------------------------------------------------

enum TMatrixKind { SingleRow, PlainMatrix, StaggeredMatrix };

std::string StaggeredTitle() { return GetProgramText(TitleMatrix) + " spec."; }

bool MakesSense(const THoleMatrix& m)
{
    constexpr float largest = 10000;
    return (m.dx != 0 || m.dy != 0) && (m.columns > 1 || m.rows > 1) && std::abs(m.dx * float(m.columns)) < largest &&
           std::abs(m.dy * float(m.rows)) < largest && size_t(m.columns) * size_t(m.rows) <= MostHoles;
}

std::optional<THoleMatrix> RowDialog(TMatrixKind kind)
{
    using T = THoleMatrix;
    const bool row = kind == SingleRow, staggered = kind == StaggeredMatrix;
    const auto count = Row::Whole(1, staggered ? 9999 : 999), distance = Row::Number(-9999, 9999);
    T matrix = staggered ? T{.shiftPercent = 50, .order = RowsDownwards} : T{};
    if (!EditSettings(matrix, staggered ? StaggeredTitle() : GetProgramText(row ? 2786 : TitleMatrix), {
        {row ? 580 : 575, &T::columns, count},
        {576,  &T::rows, count, {}, !row},
        {577,  &T::dx, distance},
        {578,  &T::dy, distance},
        {3983, &T::shiftPercent, Row::Number(0, 99.999f), {}, staggered},
        {GetProgramText(1303) + " X:", &T::direction, Row::Choice({3984, 3985, 3986}), {}, staggered},
        {GetProgramText(1303) + " Y:", &T::order, Row::Choice({3987, 3988}), {}, staggered},
    }, {.Picture = {row ? "ReiheBild" : "KachelBild", 80, 64}})) return {};
    if (MakesSense(matrix)) return matrix;
    ErrorBox(matrix.columns > 1 || matrix.rows > 1 ? MessageBeyondLimits : MessageTooFew);
    return {};
}

void DrillRow(const TVectorRecord& first)
{
    const auto row = RowDialog(SingleRow);
    TVectorArray points;
    for (int i = 0; row && i < row->columns; i++) points.push_back(At(first.x + i * double(row->dx), first.y + i * double(row->dy)));
    Drill(GetProgramText(TitleMatrix), points);
}

template <TMatrixKind kind>
void DrillMatrix(const TVectorRecord& first)
{
    if (const auto matrix = RowDialog(kind)) Drill(GetProgramText(TitleMatrix), HolesInMatrix(first, *matrix));
}

// --- on the plate ---------------------------------------------------------------------------------

std::string PlateTitle(int place) { return GetProgramText(TitlePlate) + ' ' + GetProgramText(place); }

void DrillPlateCentre()
{
    const auto& [min, max] = PlateExtents;
    Drill(PlateTitle(1980), {At((min.x + max.x) / 2, (min.y + max.y) / 2)});
}

void DrillPlateCorners(bool withEdges)
{
    using T = TGeneralSettings;
    auto settings = GetParam(GeneralBlock);
    if (!EditSettings(settings, 2639, {{2637, &T::PlateOffsetX, Row::Number(0, 10000)}, {2638, &T::PlateOffsetY, Row::Number(0, 10000)}})) return;
    PutParam(GeneralBlock, settings);
    const auto& [min, max] = PlateExtents;
    const float left = min.x + settings.PlateOffsetX, right = max.x - settings.PlateOffsetX;
    const float bottom = min.y + settings.PlateOffsetY, top = max.y - settings.PlateOffsetY;
    const TVectorRecord corners[] = {At(left, bottom), At(right, bottom), At(right, top), At(left, top)};
    TVectorArray points;
    for (size_t i = 0; i < std::size(corners); i++) {
        points.push_back(corners[i]);
        if (withEdges) points.push_back(MidpointRecord(corners[i], corners[(i + 1) % std::size(corners)]));
    }
    Drill(PlateTitle(withEdges ? 2641 : 2640), points);
}

// --- along the selection --------------------------------------------------------------------------

void DrillAlongContours()
{
    if (!RequireSelectionConfirmed()) return;
    auto dots = AskDotsAlong(ContoursToMachine()).value_or(TVectorArray{});
    std::erase_if(dots, [](const auto& r) { return r.kind != KindContour; });
    Drill(GetProgramText(TitleContour), dots, true);
}

void DrillAtVertices()
{
    constexpr float atStart = 0.1f;
    if (!RequireSelectionConfirmed()) return;
    TVectorArray points;
    for (const auto& contour : SplitContours(ContoursToMachine())) {
        points.push_back(contour[0]);
        std::ranges::copy_if(contour, std::back_inserter(points), [&](const auto& r) { return PointDistance(r, contour[0]) > atStart; });
    }
    // Imported contours may have a point twice, and neighbours share their corners.
    Drill(GetProgramText(TitleContour), EachPlaceOnce(points, SamePointDistance), true);
}

}  // namespace

TVectorArray HolesOnCircle(const TVectorRecord& centre, int count, float startAngle, float diameter)
{
    TVectorArray points;
    for (int i = 0; i < count; i++) {
        const double angle = (startAngle + 360.0 * i / count) * Degree;
        points.push_back(At(centre.x + diameter / 2 * std::cos(angle), centre.y + diameter / 2 * std::sin(angle)));
    }
    return points;
}

TVectorArray HolesInMatrix(const TVectorRecord& first, const THoleMatrix& matrix)
{
    constexpr double margin = 0.1 + 1e-9;     // of dx
    TVectorArray points;
    for (int row = 0; row < matrix.rows; row++) {
        const double y = first.y + double(matrix.dy) * (matrix.order == RowsUpwards ? row : matrix.rows - 1 - row);
        const double shift = std::fmod(row * double(matrix.shiftPercent) / 100, 1.0);
        const auto before = ptrdiff_t(points.size());
        for (int column = -1; column < matrix.columns; column++)
            if (column + shift >= -margin && column + shift <= matrix.columns - 1 + margin) points.push_back(At(first.x + (column + shift) * matrix.dx, y));
        if (matrix.direction == RowsToLeft || (matrix.direction == RowsToAndFro && row % 2 == 1)) std::reverse(points.begin() + before, points.end());
    }
    return points;
}

void DrillRowCommand()
{
    auto menu = MenuAtCursor(2660);
    menu.HintLines = {GetProgramText(2660), GetProgramText(2661), GetProgramText(2662)};
    RunOperationMenu(menu, {
        {2663,             "ZeBohrung",      [] { FromPoint(2663, DrillOne); }},
        {2664,             "ReihePolar",     [] { FromPoint(2664, DrillCircle); }},
        {2786,             "_BORREIHE",      [] { FromPoint(TitleMatrix, DrillRow); }},
        {TitleMatrix,      "_BOHRMATRIX",    [] { FromPoint(TitleMatrix, DrillMatrix<PlainMatrix>); }},
        {StaggeredTitle(), "_BOHRMATRIX",    [] { FromPoint(TitleMatrix, DrillMatrix<StaggeredMatrix>); }},
        {PlateTitle(1980), "BohrungZentr",   DrillPlateCentre},
        {PlateTitle(2640), "BohrungEcke",    [] { DrillPlateCorners(false); }},
        {PlateTitle(2641), "BohrungRand",    [] { DrillPlateCorners(true); }},
        {TitleContour,     "Linientyp",      DrillAlongContours},
        {2787,             "_BOHRANPOLYGON", DrillAtVertices},
        {1456,             "Parameter",      EditDrillRowSettings},
    });
    EndMachining();
}
