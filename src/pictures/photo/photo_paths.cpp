#include "pictures/photo/photo_paths.h"

#include "edit/path_collection.h"
#include "machining/simulation/milled_relief.h"
#include "relief/relief_drawing.h"
#include "relief/relief_results.h"
#include "relief/scaling_and_cropping.h"
#include "relief/work_files.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/draping.h"
#include "reliefmachining/strategies/relief_depth_passes.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/path_moves.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

namespace {

constexpr int PhotoToolNeeds = NeedsEverything & ~NeedsDepth;
constexpr float LeastFlankAngle = 5;

bool Cuts(const TVectorRecord& r) { return r.kind == KindPoint || r.kind == KindLine; }
float PathTolerance() { return GetParam(GeneralBlock).PathTolerance; }

// Starts and lines, each with its depth.
TVectorArray MovesOfPath(TVectorArray path)
{
    path = MovesAtTrueDepths(path);
    std::erase_if(path, [](const TVectorRecord& r) { return !StartsElement(r.kind) && r.kind != KindLine; });
    for (auto& r : path)
        if (r.kind != KindLine) r = {KindContour, r.x, r.y, 0};
    return path;
}

}  // namespace

TReliefGrid LoadPhoto() { return RequireReliefCells() ? LoadReliefFromItsTop() : TReliefGrid{}; }

TReliefGrid PhotoAsSet(TReliefGrid photo, const TPhotoCutParams& params)
{
    if (params.Invert) MirrorGrid(photo, InvertRelief);
    return photo;
}

bool CheckPhotoTool(const TToolRecord& tool)
{
    constexpr int textTooSteep = 3948;
    if (!ValidateTool(tool, PhotoToolNeeds)) return false;
    if (tool.FWi < LeastFlankAngle) InfoBox(GetProgramText(textTooSteep));
    return tool.FWi >= LeastFlankAngle;
}

void PreparePhotoTool()
{
    const auto serves = [](int number) {
        const auto tool = ReadToolRecord(number);
        return IsEmptyTool(tool) || (CheckTool(tool, PhotoToolNeeds) == 0 && tool.FWi >= LeastFlankAngle);
    };
    auto params = ReadPhotoParams();
    int number = params.ToolNumber;
    if (number < 0 || number >= ToolCount || !serves(number)) number = 0;
    while (number < ToolCount - 1 && !serves(number)) number++;
    if (IsEmptyTool(ReadToolRecord(number))) EnsureRasterCutTool(number);
    params.ToolNumber = int16_t(number);
    StorePhotoParams(params);
}

float HatchSpacing(TToolRecord tool, float percent, float depth)
{
    tool.FEt = depth;
    return CuttingRadius(tool) * percent / 100;
}

std::optional<TVectorArray> DrapeOnPhoto(const TVectorArray& lines, const TReliefGrid& photo, float greyCurve)
{
    auto draped = DrapePathsOnRelief(lines, TReliefSurface(photo, false), PathTolerance(), 0);
    if (draped) RemapPathDepths(*draped, greyCurve);
    return draped;
}

int PhotoPassCount(float depth, float passDepth)
{
    constexpr int mostPasses = 99;
    return NearestWithin(std::floor(depth / passDepth) + 1, 1, mostPasses);
}

std::optional<TVectorArray> CutPhotoInPasses(const TVectorArray& draped, const TReliefGrid& photo, float passDepth)
{
    const float depth = PhotoDepth(photo.header);
    return CutDepthPassesOnRelief(draped, {.bottom = depth, .count = PhotoPassCount(depth, passDepth), .skipsTop = true, .tolerance = PathTolerance()});
}

bool GoesOnAt(int progress)
{
    ProgressUpdate(progress);
    return !EscPressed();
}

bool WritePhotoPaths(const TToolRecord& tool, const std::optional<TVectorArray>& paths, const std::optional<TExtents3D>& box)
{
    constexpr int textNothingToCut = 5100;
    if (!paths) return false;
    if (std::ranges::none_of(*paths, Cuts)) {
        ClearProgressBox();
        InfoBox(GetProgramText(textNothingToCut));
        return false;
    }
    TVectorArray records;
    StartPathHeader(records, 0, tool, 0);
    Append(records, *paths);
    FinishPathHeader(records, 0);
    if (box) {
        records[0] = {KindBoxMin, box->min.x, box->min.y, records[0].z};       // its z counts the records
        records[1] = box->max;
    }
    RecordSource(records, MadeFromPicture);
    if (!WriteVectorFile(WLayerFileName(0), records)) return false;
    TakePathLayer(0);
    return true;
}

void ClearOtherPathLayers()
{
    constexpr int lastLayer = 15;
    for (int layer = 1; layer <= lastLayer; layer++) CreateEmptyFile(WLayerFileName(layer));
}

// A pixel shows the mean of its cells: lines about as fine as a pixel would beat with it.
static TReliefGrid CellsOfPixels(const TReliefGrid& fine)
{
    const int side = NearestWithin(1 / (std::min(ScaleX, ScaleY) * fine.header.SpacingX), 1, 100);
    auto header = fine.header;
    header.Columns = uint16_t(std::max(fine.columns() / side, 1));
    header.Rows = uint16_t(std::max(fine.rows() / side, 1));
    header.SpacingX *= float(side);
    header.SpacingY *= float(side);
    auto pixels = AllocReliefGrid(header, 0);
    for (int row = 0; row < pixels.rows(); row++)
        for (int column = 0; column < pixels.columns(); column++) {
            int64_t sum = 0, count = 0;
            for (int r = row * side; r < std::min((row + 1) * side, fine.rows()); r++)
                for (int c = column * side; c < std::min((column + 1) * side, fine.columns()); c++, count++) sum += fine.at(r, c);
            pixels.at(row, column) = int16_t(sum / count);
        }
    UpdateGridRange(pixels);
    return pixels;
}

void ShowPathsAsRelief(const TVectorArray& path, bool lit, bool byLaser)
{
    constexpr int finest = 0;
    if (path.size() <= PathHeaderLength) return;
    auto tool = ToolFromHeaderRecords(path);
    if (byLaser) tool.FWi = LeastFlankAngle;  // its lines lie closer together than that tool is wide, which takes minutes to mill
    const auto moves = MovesOfPath(path);
    const auto photo = ReadCurrentReliefHeader();
    TExtents3D box{{KindBoxMin, photo.OriginX, photo.OriginY, 0},
                   {KindBoxMax, photo.OriginX + PhotoWidth(photo), photo.OriginY + PhotoHeight(photo), 0.01f}};
    for (const auto& move : moves) box.max.z = std::max(+box.max.z, +move.z);

    TMilledRelief work(box, finest, finest);
    if (work.surface().empty() || !work.takeTool(ShapeOfTool(tool))) return;
    constexpr size_t movesAtOnce = 100'000;
    ProgressStartIfOn(int(moves.size()));
    for (size_t first = 0; first < moves.size() && GoesOnAt(int(first)); first += movesAtOnce) {
        auto part = TVectorArray(moves.begin() + first, moves.begin() + std::min(first + movesAtOnce + 1, moves.size()));
        if (part[0].kind != KindContour) part.insert(part.begin(), {KindContour, part[0].x, part[0].y, 0});
        work.cut(part);
    }
    ClearProgressBox();
    DrawWorkGrid(CellsOfPixels(work.surface()), FlatExtents(box), lit);
}
