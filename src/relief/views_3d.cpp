#include "relief/views_3d.h"

#include <utility>

#include "relief/heights_and_boxes.h"
#include "relief/levels.h"
#include "relief/relief_settings.h"
#include "relief/work_files.h"
#include "reliefobjects/kernels/paths_and_facets.h"
#include "services/current_command.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/relief_path_settings.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

TVectorArray (*AskSolidProc)() = nullptr;

namespace {

constexpr int MostCellsOfFaces = 1200, MostCellsOfLines = 100;           // along a side
constexpr uint32_t Paper = 0xFFFFFF, Ink = 0x1F4E8C;

using TCorner = TSpacePicture::TCorner;

// Cells at even distances, from the first to the last.
TReliefGrid Thinned(const TReliefGrid& grid, int most)
{
    auto h = grid.header;
    const double step = std::max(double(std::max(grid.columns(), grid.rows())) / most, 1.0);
    const auto countOf = [&](int cells) { return std::min(cells, std::max(int(cells / step), 2)); };
    h.Columns = uint16_t(countOf(grid.columns()));
    h.Rows = uint16_t(countOf(grid.rows()));
    const double across = (grid.columns() - 1.0) / std::max(h.Columns - 1, 1), up = (grid.rows() - 1.0) / std::max(h.Rows - 1, 1);
    h.SpacingX *= float(std::max(across, 1.0));
    h.SpacingY *= float(std::max(up, 1.0));
    auto thin = AllocReliefGrid(h);
    for (int row = 0; row < thin.rows(); row++)
        for (int column = 0; column < thin.columns(); column++) thin.at(row, column) = grid.at(int(std::lround(row * up)), int(std::lround(column * across)));
    return thin;
}

// The relief's block stands on a foot, so that even a flat one is a plate.
TExtents3D BlockBox(const TReliefHeader& header)
{
    auto box = ReliefHeaderBox(header, true);
    box.min.z -= std::max(box.max.x - box.min.x, box.max.y - box.min.y) / 50;
    return box;
}

// The cells of a grid as they lie in the picture.
struct TMesh {
    const TReliefGrid& grid;
    std::vector<TCorner> corners = {};

    const TCorner* at(int row, int column) const          // none for an empty cell, and outside
    {
        const bool there = grid.contains(row, column) && !IsEmptyCell(grid.at(row, column));
        return there ? &corners[size_t(row) * size_t(grid.columns()) + size_t(column)] : nullptr;
    }
};

TMesh MeshOf(const TSpacePicture& picture, const TReliefGrid& grid, const TCanvas& colors)
{
    const auto& h = grid.header;
    TMesh mesh{grid};
    mesh.corners.reserve(grid.cells.size());
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++)
            mesh.corners.push_back(picture.corner(float(XOfColumn(h, column)), float(YOfRow(h, row)), HeightOfRaw(h, grid.at(row, column)),
                                                  colors.Row(row)[column]));
    return mesh;
}

void DrawFaces(TSpacePicture& picture, const TMesh& mesh)
{
    for (int row = 1; row < mesh.grid.rows(); row++)
        for (int column = 1; column < mesh.grid.columns(); column++) {
            const auto *first = mesh.at(row - 1, column - 1), *last = mesh.at(row, column);
            for (const auto* third : {mesh.at(row - 1, column), mesh.at(row, column - 1)})
                if (first && last && third) picture.triangle(*first, *third, *last);
        }
}

void DrawWalls(TSpacePicture& picture, const TReliefGrid& grid, float bottom, const TViewTurn& turn)
{
    const auto& h = grid.header;
    const int lastRow = grid.rows() - 1, lastColumn = grid.columns() - 1;
    const struct { int row, column, up, across; float outX, outY; } walls[] = {
        {0, 0, 0, 1, 0, -1}, {lastRow, 0, 0, 1, 0, 1}, {0, 0, 1, 0, -1, 0}, {0, lastColumn, 1, 0, 1, 0},
    };
    for (const auto& wall : walls) {
        const uint32_t color = LitPixel(PixelOfHeight(0.5f), turn(wall.outX, wall.outY, 0));
        const auto edge = [&](int row, int column) {
            const auto x = float(XOfColumn(h, column)), y = float(YOfRow(h, row));
            const auto cell = grid.at(row, column);
            return std::pair{picture.corner(x, y, bottom, color), picture.corner(x, y, IsEmptyCell(cell) ? bottom : HeightOfRaw(h, cell), color)};
        };
        for (int row = wall.row, column = wall.column; grid.contains(row + wall.up, column + wall.across); row += wall.up, column += wall.across) {
            const auto [foot, top] = edge(row, column);
            const auto [nextFoot, nextTop] = edge(row + wall.up, column + wall.across);
            picture.triangle(foot, top, nextTop);
            picture.triangle(foot, nextTop, nextFoot);
        }
    }
}

void DrawLines(TSpacePicture& picture, TMesh& mesh, int kind)
{
    for (auto& corner : mesh.corners) corner.color = Ink;
    for (int row = 0; row < mesh.grid.rows(); row++)
        for (int column = 0; column < mesh.grid.columns(); column++) {
            const auto *here = mesh.at(row, column), *left = mesh.at(row, column - 1), *below = mesh.at(row - 1, column);
            if (here && kind == ViewAsPoints) picture.dot(*here);
            if (here && left && kind != ViewAsPoints) picture.line(*left, *here);
            if (here && below && kind == ViewAsGrid) picture.line(*below, *here);
        }
}

void DrawSolid(TSpacePicture& picture, const TVectorArray& corners, const TViewAngles& view)
{
    const TViewTurn turn(view.turn, view.tilt);
    const uint32_t color = PixelOfHeight(0.5f);
    const auto seen = [&](size_t i, uint32_t shade) { return picture.corner(corners[i].x, corners[i].y, corners[i].z, shade); };
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto side = [&](size_t to) { return turn(corners[to].x - corners[i].x, corners[to].y - corners[i].y, corners[to].z - corners[i].z); };
        const auto u = side(i + 1), v = side(i + 2);
        const float facing = u.x * v.y < u.y * v.x ? -1 : 1;            // files don't agree on which side is outside
        const TDirection normal{facing * (u.y * v.z - u.z * v.y), facing * (u.z * v.x - u.x * v.z), facing * (u.x * v.y - u.y * v.x)};
        const uint32_t shade = view.kind == ViewAsFaces ? LitPixel(color, normal) : Paper;
        picture.triangle(seen(i, shade), seen(i + 1, shade), seen(i + 2, shade));
    }
    for (size_t i = 0; i < corners.size() && view.kind != ViewAsFaces; i++)
        if (view.kind == ViewAsPoints) picture.dot(seen(i, Ink));
        else picture.line(seen(i, Ink), seen(i % 3 == 2 ? i - 2 : i + 1, Ink));
}

// --- a view with its panel ---

struct TLines {
    TVectorArray records;                     // z upwards
    int color;
};

struct TScene {
    const TReliefGrid& relief;
    std::vector<TLines> lines = {};
    TVectorArray solid = {};                  // shown in place of the relief
};

TExtents3D BoxOf(const TScene& scene)
{
    auto box = scene.solid.empty() ? BlockBox(scene.relief.header) : TExtents3D{scene.solid[0], scene.solid[0]};
    for (const auto& corner : scene.solid) WidenExtents(box, corner);
    for (const auto& lines : scene.lines)
        for (const auto& r : lines.records) WidenExtents(box, r);
    return box;
}

// The box with some room around it, in the middle of the work area.
TExtentsRecord Centred(const TExtentsRecord& box)
{
    const auto width = float(WorkRight - WorkLeft), height = float(WorkBottom - WorkTop);
    const float half = 0.53f * std::max((box.max.x - box.min.x) / width, (box.max.y - box.min.y) / height);
    const float x = (box.min.x + box.max.x) / 2, y = (box.min.y + box.max.y) / 2;
    return {{KindBoxMin, x - half * width, y - half * height}, {KindBoxMax, x + half * width, y + half * height}};
}

void DrawScene(const TScene& scene, const TViewAngles& view, std::optional<TExtentsRecord> part)
{
    const auto box = BoxOf(scene);
    const auto projection = ProjectionOf(box, view.turn, view.tilt);
    ZoomToExtents(Centred(part ? *part : ProjectedBox(projection, box)));
    TSpacePicture picture(projection);
    if (scene.solid.empty()) DrawReliefBlock(picture, scene.relief, view);
    else DrawSolid(picture, scene.solid, view);
    for (const auto& lines : scene.lines) {
        const uint32_t color = SwapRedBlue(ColorOfIndex(lines.color));
        std::optional<TCorner> pen;
        for (const auto& r : lines.records) {
            const auto to = picture.corner(r.x, r.y, r.z, color);
            if (pen && r.kind != KindContour) picture.line(*pen, to);
            pen = to;
        }
    }
    picture.show();
}

TViewAngles StoredView()
{
    const auto settings = GetParam(ReliefPathBlock);
    return {settings.Turn, settings.Tilt, GetParam(NewReliefBlock).ViewKind};
}

void StoreView(const std::optional<TViewAngles>& view)
{
    if (!view) return;
    auto angles = GetParam(ReliefPathBlock);
    angles.Turn = view->turn;
    angles.Tilt = view->tilt;
    PutParam(ReliefPathBlock, angles);
    auto settings = GetParam(NewReliefBlock);
    settings.ViewKind = uint8_t(view->kind);
    PutParam(NewReliefBlock, settings);
}

TViewOutcome PlainPanel(TScene&, TViewAngles& view) { return Run3DViewPanel(view, false); }

TViewOutcome PanelWithSolids(TScene& scene, TViewAngles& view)
{
    bool wantsSolid = false;
    const auto outcome = RunReliefViewPanel(view, wantsSolid);
    if (wantsSolid && AskSolidProc) scene.solid = AskSolidProc();        // without one the relief is back
    return outcome;
}

// The view as it was accepted; none after a cancel.
std::optional<TViewAngles> RunView(TScene scene, const std::function<TViewOutcome(TScene&, TViewAngles&)>& runPanel)
{
    const int module = std::exchange(ActiveModule, ModuleView3D);
    const auto zoomed = LastZoomExtents;
    auto view = StoredView();
    std::optional<TExtentsRecord> part;
    ApplyPaletteSetting();
    WaitMouseRelease();
    auto outcome = ViewRedraw;
    while (outcome == ViewRedraw || outcome == ViewWantsRectangle) {
        if (view.kind == ViewPlain) view.kind = ViewAsFaces;
        DrawScene(scene, view, part);
        outcome = runPanel(scene, view);
        part = outcome == ViewWantsRectangle ? PickRectangle() : std::nullopt;
        if (outcome == ViewWantsRectangle) RestoreButtonBar();
    }
    LastZoomExtents = zoomed;
    ActiveModule = module;
    return outcome == ViewAccepted ? std::optional(view) : std::nullopt;
}

TReliefGrid LoadReliefToShow()
{
    if (!RequireReliefCells()) return {};
    auto grid = LoadReliefGridAsWork(ReliefFileName);
    UpdateGridRange(grid);
    return grid;
}

// Their z is a depth below the height that is given. Rapid moves are left out.
TLines PathsOf(const std::string& file, int layer, float top)
{
    TLines lines{{}, LayerColor(layer)};
    bool starts = false;
    for (const auto& r : ReadVectorFile(file)) {
        const bool cuts = r.kind == KindLine || r.kind == KindPoint;
        if (!cuts && r.kind != KindContour && r.kind != KindPenUp) continue;
        const float z = top - (r.kind == KindLine ? r.z : 0);
        if (cuts && starts) lines.records.back().z = z;
        lines.records.push_back({uint8_t(cuts ? KindLine : KindContour), r.x, r.y, z});
        starts = !cuts;
    }
    return lines;
}

}  // namespace

void DrawReliefBlock(TSpacePicture& picture, const TReliefGrid& relief, const TViewAngles& view)
{
    const TViewTurn turn(view.turn, view.tilt);
    const bool lines = view.kind >= ViewAsGrid && view.kind <= ViewAsPoints;
    const auto grid = Thinned(relief, lines ? MostCellsOfLines : MostCellsOfFaces);
    auto mesh = MeshOf(picture, grid, lines ? TCanvas(grid.columns(), grid.rows(), Paper) : LitCells(grid, turn));
    DrawFaces(picture, mesh);
    DrawWalls(picture, grid, BlockBox(relief.header).min.z, turn);
    if (lines) DrawLines(picture, mesh, view.kind);
}

void ShowGridIn3DView(const TReliefGrid& grid)
{
    if (!grid.empty()) StoreView(RunView({grid}, PlainPanel));
}

void ShowRelief3DView()
{
    if (const auto relief = LoadReliefToShow(); !relief.empty()) StoreView(RunView({relief}, PanelWithSolids));
}

void ShowReliefVolumeView(std::string_view paths)
{
    const auto zoomed = LastZoomExtents;
    if (const auto box = VectorArrayExtents(ReadVectorFile(paths)); !IsEmptyExtents(box)) ZoomToExtents(box);     // cells count in pixels
    MoveReliefToBackup();
    const bool made = ComputeReliefFromVectors(paths, {.resolution = GetParam(ReliefPathBlock).PathResolution, .draw = false});
    const auto grid = made ? LoadReliefToShow() : TReliefGrid();
    RestoreRelief();
    ShowGridIn3DView(grid);
    LastZoomExtents = zoomed;
}

void ShowVectorsIn3DView(std::string_view file)
{
    const auto relief = LoadReliefToShow();
    if (relief.empty()) return;
    const bool allLayers = file == "PLayer";
    const float top = ProjectionOn() ? 0 : HeightOfRaw(relief.header, relief.header.RawMax);
    TScene scene{relief};
    for (int layer = 0; layer < (allLayers ? PathLayerCount : 1); layer++) {
        const auto name = allLayers ? PLayerFileName(layer) : std::string(file);
        if (VectorRecordCount(name) > 1) scene.lines.push_back(PathsOf(name, allLayers ? layer : CurrentLayer, top));
    }
    RunView(std::move(scene), [=](TScene&, TViewAngles& view) { return Run3DViewPanel(view, allLayers); });
}

void ShowLevelLines3D()
{
    constexpr int color = 4, fewestLevels = 10, mostLevels = 100;
    const auto relief = LoadReliefToShow();
    if (relief.empty()) return;
    const auto& h = relief.header;
    const double height = double(h.ZFactor) * (h.RawMax - h.RawMin), step = double(h.SpacingX) * (h.Columns - 1) / 100;
    const auto curves = TraceReliefLevels(relief, float(std::clamp(step, height / mostLevels, height / fewestLevels)));
    if (ErrorCode == 0) StoreView(RunView({relief, {{curves, color}}}, PlainPanel));
}
