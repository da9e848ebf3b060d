#include "reliefmachining/exchange/stl_import.h"

#include <algorithm>
#include <cmath>

#include "formats/format_text.h"
#include "formats/imported.h"
#include "relief/facets.h"
#include "relief/filters.h"
#include "relief/gap_filling.h"
#include "relief/open_and_save.h"
#include "relief/relief_info.h"
#include "relief/shading.h"
#include "relief/views_3d.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/dxf_faces.h"
#include "reliefmachining/exchange/solid_dialog.h"
#include "reliefmachining/projection.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/text_records.h"
#include "services/whole_files.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "ui/progress.h"
#include "ui/thumbnails.h"
#include "ui/work_area.h"
#include "vectorops/plate.h"

namespace {

constexpr std::string_view SolidMark = "STL #ZKORR ";     // and the height at which its lowest point lay

void ScaleLargeSolid(TSolid& solid)
{
    constexpr double largest = 9999, scaledTo = 1000;
    const double x = double(solid.box.max.x) - solid.box.min.x, y = double(solid.box.max.y) - solid.box.min.y,
        z = double(solid.box.max.z) - solid.box.min.z;
    if (std::max({x, y, z}) <= largest) return;
    InfoBox(TextLines({27, 1119}) + " " + FixedNumber(x, 0) + " x " + FixedNumber(y, 0) + " x " + FixedNumber(z, 0) +
            "\r\n" + GetProgramText(5818));
    const double factor = scaledTo / std::max({x, y, z});
    for (auto& r : solid.corners) r = {r.kind, float(r.x * factor), float(r.y * factor), float(r.z * factor)};
    solid.box = BoxOfCorners(solid.corners);
}

void MoveFarSolid(TSolid& solid)
{
    constexpr float farthest = 9500, highest = 1000;
    constexpr int messageMoved = 1120;
    const auto low = solid.box.min, high = solid.box.max;
    if (std::max({-low.x, -low.y, +high.x, +high.y}) <= farthest && std::abs(low.z) <= highest) return;
    InfoBox(TextLines({27, messageMoved}));
    for (auto& r : solid.corners) r = {r.kind, r.x - low.x, r.y - low.y, r.z - low.z};
    solid.box = BoxOfCorners(solid.corners);
}

TExtents3D WithMargin(TExtents3D box)
{
    constexpr float share = 0.025f;
    const float margin = share * std::max(box.max.x - box.min.x, box.max.y - box.min.y);
    box.min = {box.min.kind, box.min.x - margin, box.min.y - margin, box.min.z};
    box.max = {box.max.kind, box.max.x + margin, box.max.y + margin, box.max.z};
    return box;
}

bool RaiseFacets(TReliefGrid& grid, const TVectorArray& corners)
{
    constexpr int longestGap = 3;
    if (!RasterizeFacets(corners, grid, {}, {}, true)) return false;
    FillReliefGridGaps(grid, longestGap);
    SmoothReliefGrid3(grid);
    MedianFilterReliefGrid(grid);
    return true;
}

bool FillNewRelief(const TExtents3D& box, std::string_view name, const TRaiseCells& raise)
{
    auto grid = CreateNewRelief(box);
    std::ranges::fill(grid.cells, EmptyCell);
    if (grid.empty() || !raise(grid)) return false;
    std::ranges::replace(grid.cells, EmptyCell, int16_t(0));
    grid.header.Name = name;
    return ReplaceRelief(grid, FlatExtents(box));
}

// Facets that lie over each other by the thousand get a coarser grid, or the picture would take minutes.
int ThumbnailCells(const TSolid& solid)
{
    constexpr double most = 200, fewest = 8, mostVisits = 5e7;
    const double side = std::max(double(solid.box.max.x) - solid.box.min.x, double(solid.box.max.y) - solid.box.min.y);
    double layers = 1;
    for (size_t i = 0; i + 2 < solid.corners.size(); i += 3) {
        const auto &a = solid.corners[i], &b = solid.corners[i + 1], &c = solid.corners[i + 2];
        const auto [left, right] = std::minmax({+a.x, +b.x, +c.x});
        const auto [bottom, top] = std::minmax({+a.y, +b.y, +c.y});
        layers += (double(right) - left) * (double(top) - bottom) / (side * side);
    }
    return int(std::fmin(std::fmax(std::sqrt(mostVisits / layers), fewest), most));
}

std::optional<TExtents3D> StlThumbnailRelief(std::string_view stlFile, std::string_view reliefFile)
{
    const auto solid = ReadStlFile(stlFile);
    if (!solid || !HasArea(solid->box)) return {};
    auto grid = QuickReliefOfFacets(solid->corners, solid->box, ThumbnailCells(*solid));
    if (grid.empty()) return {};
    grid = RenderRelief(std::move(grid), {.scaleMode = 4, .reduce = 2, .smoothing = 3, .light = {KindContour, -4999, 4999, 9999}});
    if (!SaveWorkGrid(grid, reliefFile)) return {};
    return solid->box;
}

TVectorArray AskSolidToShow()
{
    constexpr int solidFiles = 30;
    const auto file = AskImportFileName("", solidFiles);
    if (file.empty()) return {};
    const auto extension = UpperCaseGerman(ExtractFilePart(file, 'E'));
    auto solid = extension == ".DXF" ? ReadDxf3DFaces(ReadWholeFile(file))
        : extension == ".STL" ? ReadStlFile(file).value_or(TSolid()) : TSolid();
    if (solid.corners.empty()) ErrorBox(MessageNothingThere);
    else BringWithinLimits(solid);
    return std::move(solid.corners);
}

}  // namespace

void BringWithinLimits(TSolid& solid)
{
    ScaleLargeSolid(solid);
    MoveFarSolid(solid);
}

void MoveToZero(TSolid& solid, TExtents3D& box)
{
    if (const auto [layers, texts] = CheckDrawingContent(); layers || texts) return;
    const int origin = PlateOriginCode();
    const float x = (origin & AlignColumn) == AlignCentre ? (box.min.x + box.max.x) / 2 : box.min.x;
    const float y = (origin & AlignRow) == AlignMiddle ? (box.min.y + box.max.y) / 2 : box.min.y;
    for (auto& r : solid.corners) r = {r.kind, r.x - x, r.y - y, r.z};
    for (auto* r : {&box.min, &box.max}) *r = {r->kind, r->x - x, r->y - y, r->z};
}

TReliefGrid QuickReliefOfFacets(const TVectorArray& corners, const TExtents3D& box, int cellsOfLongerSide)
{
    constexpr float rawSteps = 30000, lowest = 0.001f;
    const double width = double(box.max.x) - box.min.x, height = double(box.max.y) - box.min.y;
    const double spacing = std::max(width, height) / (cellsOfLongerSide - 1);
    const auto cellsOf = [&](double side) { return NearestWithin(side / spacing, 1, cellsOfLongerSide) + 1; };
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = cellsOf(height), .columns = cellsOf(width),
                                                  .spacingX = float(spacing), .spacingY = float(spacing),
                                                  .zFactor = std::max(box.max.z - box.min.z, lowest) / rawSteps,
                                                  .originX = box.min.x, .originY = box.min.y, .zOffset = box.min.z}), 0);
    if (grid.empty() || !RasterizeFacets(corners, grid, {}, {}, false)) return {};
    UpdateGridRange(grid);
    return grid;
}

bool BuildReliefInBox(const TExtents3D& box, std::string_view name, const TRaiseCells& raise)
{
    const bool built = FillNewRelief(box, name, raise);
    if (built) DeleteTmrFilesWithRO();
    ClearProgressBox();
    RedrawToExtents("", PlateExtents, ModeRelief);
    return built;
}

bool BuildReliefFromFacets(const TVectorArray& corners, const TExtents3D& box, std::string_view name)
{
    return BuildReliefInBox(box, name, [&](TReliefGrid& grid) { return RaiseFacets(grid, corners); });
}

bool ImportStlAsRelief(std::string_view name)
{
    const auto file = name.empty() ? AskImportFileName(".STL") : std::string(name);
    auto solid = file.empty() ? std::nullopt : ReadStlFile(file);
    if (!solid) return false;
    if (!HasArea(solid->box)) {
        ErrorBox(MessageNothingThere);
        return false;
    }
    ScaleLargeSolid(*solid);
    if (!StlImportDialog(*solid)) {
        RedrawToExtents("", PlateExtents, ModeRelief);
        return false;
    }
    MoveFarSolid(*solid);
    auto box = WithMargin(solid->box);
    MoveToZero(*solid, box);
    return BuildReliefFromFacets(solid->corners, box, std::string(SolidMark) + "0.0");
}

void OfferReliefZeroShift()
{
    if (ActiveModule == ModuleReliefEditor) ShowReliefInfo();     // of the relief that the question is about
    if (!AskYesNo(GetProgramText(5817))) return;
    auto header = ReadCurrentReliefHeader();
    header.Name = std::string(SolidMark) + FixedNumber(HeightOfRaw(header, header.RawMin), 4);
    header.ZOffset = -header.RawMin * header.ZFactor;
    if (WriteReliefHeaderTo(ReliefFileName, header)) EnableProjectionWithNotice();
}

void InstallSolidViews()
{
    ThumbnailSources.stlRelief = StlThumbnailRelief;
    AskSolidProc = AskSolidToShow;
}
