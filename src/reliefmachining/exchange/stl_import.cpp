#include "reliefmachining/exchange/stl_import.h"

#include <algorithm>
#include <cmath>

#include "formats/format_text.h"
#include "formats/imported.h"
#include "relief/facets.h"
#include "relief/filters.h"
#include "relief/gap_filling.h"
#include "relief/open_and_save.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "relief/shading.h"
#include "relief/views_3d.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/dxf_faces.h"
#include "reliefmachining/exchange/solid_dialog.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "ui/progress.h"
#include "ui/thumbnails.h"
#include "ui/work_area.h"
#include "vectorops/plate.h"

namespace {

constexpr std::string_view SolidMark = "STL #ZKORR ";     // and the height at which its lowest point lay

std::string SizeOf(const TExtents3D& box, int decimals)
{
    constexpr int textSize = 1119;
    const auto number = [=](float low, float high) { return FixedNumber(double(high) - low, decimals); };
    return GetProgramText(textSize) + " " + number(box.min.x, box.max.x) + " x " + number(box.min.y, box.max.y) + " x " + number(box.min.z, box.max.z);
}

double LongestSide(const TExtents3D& box)
{
    return std::max({double(box.max.x) - box.min.x, double(box.max.y) - box.min.y, double(box.max.z) - box.min.z});
}

void ScaleSolid(TSolid& solid, double factor)
{
    for (auto& r : solid.corners) r = {r.kind, float(r.x * factor), float(r.y * factor), float(r.z * factor)};
    solid.box = BoxOfCorners(solid.corners);
}

void ScaleLargeSolid(TSolid& solid)
{
    constexpr double largest = 9999, scaledTo = 1000;
    constexpr int textLimits = 27, textScaled = 5818;
    const double size = LongestSide(solid.box);
    if (size <= largest) return;
    InfoBox(GetProgramText(textLimits) + "\r\n" + SizeOf(solid.box, 0) + "\r\n" + GetProgramText(textScaled));
    ScaleSolid(solid, scaledTo / size);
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

float LongerSide(const TExtents3D& box) { return std::max(box.max.x - box.min.x, box.max.y - box.min.y); }
constexpr float Hair = 0.025f;                // of the longer side

// Ground where the cutter gets down beside the body. One that fills its plate needs none.
TExtents3D WithRoomAround(TExtents3D box)
{
    constexpr float least = 4;                // for a ball nose of 6 mm
    const auto [low, high] = PlateExtents;
    const auto room = [wanted = std::max(least, Hair * LongerSide(box))](float body, float plate) {
        const float beside = (plate - body) / 2;
        return beside > -0.01f && beside < wanted ? std::max(beside, 0.0f) : wanted;
    };
    const float x = room(box.max.x - box.min.x, high.x - low.x), y = room(box.max.y - box.min.y, high.y - low.y);
    box.min = {box.min.kind, box.min.x - x, box.min.y - y, box.min.z};
    box.max = {box.max.kind, box.max.x + x, box.max.y + y, box.max.z};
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

bool SomethingIsDrawn()
{
    const auto [layers, texts] = CheckDrawingContent();
    return layers || texts;
}

// With its zero elsewhere than in its corner, it was set up for the machine.
bool PlateStays(const TExtents3D& box)
{
    const auto [low, high] = PlateExtents;
    const bool isSetUp = std::max(std::abs(low.x), std::abs(low.y)) > 0.01f;
    return SomethingIsDrawn() || (isSetUp && box.max.x - box.min.x <= high.x - low.x && box.max.y - box.min.y <= high.y - low.y);
}

bool FillNewRelief(const TExtents3D& box, std::string_view name, const TRaiseCells& raise)
{
    auto grid = CreateNewRelief(box);
    std::ranges::fill(grid.cells, EmptyCell);
    if (grid.empty() || !raise(grid)) return false;
    std::ranges::replace(grid.cells, EmptyCell, int16_t(0));
    grid.header.Name = name;
    return ReplaceRelief(grid, PlateStays(box) ? PlateExtents : FlatExtents(box));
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
    auto solid = extension == ".DXF" ? ReadDxf3DFaces(ReadWholeFile(file)) : extension == ".STL" ? ReadStlFile(file).value_or(TSolid()) : TSolid();
    if (solid.corners.empty()) ErrorBox(MessageNothingThere);
    else BringWithinLimits(solid);
    return std::move(solid.corners);
}

}  // namespace

void AskUnitOf(TSolid& solid)
{
    constexpr double smallest = 10, inch = 25.4, metre = 1000;
    constexpr int textInches = 6991, textMetres = 6992;
    const double size = LongestSide(solid.box);
    if (size >= smallest || size <= 0) return;
    const bool inInches = size * inch >= smallest;
    if (AskYesNo(SizeOf(solid.box, 3) + "\r\n" + GetProgramText(inInches ? textInches : textMetres))) ScaleSolid(solid, inInches ? inch : metre);
}

void BringWithinLimits(TSolid& solid)
{
    ScaleLargeSolid(solid);
    MoveFarSolid(solid);
}

void MoveOntoPlate(TSolid& solid, TExtents3D& box)
{
    const bool isDrawn = SomethingIsDrawn();
    const auto [low, high] = PlateExtents;
    const auto body = solid.box;
    const float near = Hair * LongerSide(body);
    if (isDrawn && body.min.x >= low.x - near && body.min.y >= low.y - near && body.min.x < high.x && body.min.y < high.y) {
        box.min = {box.min.kind, std::max(+box.min.x, std::min(+low.x, +body.min.x)), std::max(+box.min.y, std::min(+low.y, +body.min.y)), box.min.z};
        box.max = {box.max.kind, std::min(+box.max.x, std::max(+high.x, +body.max.x)), std::min(+box.max.y, std::max(+high.y, +body.max.y)), box.max.z};
        return;
    }
    const auto startOf = [isDrawn, stays = PlateStays(box)](float size, float from, float to) {
        return isDrawn ? from : stays ? (from + to - size) / 2 : -size * std::clamp(-from / std::max(to - from, 1.0f), 0.0f, 1.0f);
    };
    const float right = startOf(box.max.x - box.min.x, low.x, high.x) - box.min.x, up = startOf(box.max.y - box.min.y, low.y, high.y) - box.min.y;
    for (auto* r : {&box.min, &box.max}) *r = {r->kind, r->x + right, r->y + up, r->z};
    for (auto& r : solid.corners) r = {r.kind, r.x + right, r.y + up, r.z};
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
    const auto before = PlateExtents.max;
    const bool built = FillNewRelief(box, name, raise);
    if (built) BeginOtherRelief();
    ClearProgressBox();
    RedrawToExtents("", PlateExtents, ModeRelief);
    if (PlateExtents.max.x > before.x || PlateExtents.max.y > before.y) TellPlateSize();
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
    AskUnitOf(*solid);
    if (!StlImportDialog(*solid)) {
        RedrawToExtents("", PlateExtents, ModeRelief);
        return false;
    }
    MoveFarSolid(*solid);
    auto box = WithRoomAround(solid->box);
    MoveOntoPlate(*solid, box);
    return BuildReliefFromFacets(solid->corners, box, std::string(SolidMark) + "0.0");
}

void OfferReliefZeroShift()
{
    if (ActiveModule == ModuleReliefEditor) ShowReliefInfo();     // of the relief that the question is about
    if (!AskYesNo(GetProgramText(5817))) return;
    auto header = ReadCurrentReliefHeader();
    header.Name = std::string(SolidMark) + FixedNumber(HeightOfRaw(header, header.RawMin), 4);
    header.ZOffset = -header.RawMin * header.ZFactor;
    WriteReliefHeaderTo(ReliefFileName, header);            // the relief projection wants it below Z=0, so it stays off
}

void InstallSolidViews()
{
    ThumbnailSources.stlRelief = StlThumbnailRelief;
    AskSolidProc = AskSolidToShow;
}
