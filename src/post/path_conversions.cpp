#include "post/path_conversions.h"

#include <algorithm>
#include <utility>

#include "paths/arc_fitting.h"
#include "paths/path_optimisation.h"
#include "post/path_body.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"

namespace {

constexpr std::string_view PathCopy = "NcPath.TMP";

bool StartsContour(const TVectorRecord& record) { return record.kind == KindContour || record.kind == KindPenUp; }

bool GoesOnWithContour(const TVectorRecord& record)
{
    constexpr uint8_t kinds[] = {KindPoint, KindLine, KindArcCentre, KindAngles, KindToolPlunge, KindToolDepths};
    return std::ranges::find(kinds, record.kind) != std::end(kinds);
}

void AppendPanel(TVectorArray& panels, std::span<const TVectorRecord> contour, float degreesPerMm)
{
    TExtents3D box;
    for (const auto& record : contour)
        if (IsMove(record)) WidenExtentsXY(box, record);
    const float x = (box.min.x + box.max.x) / 2, y = (box.min.y + box.max.y) / 2;
    panels.push_back({KindTurn, y * degreesPerMm, y, 0});
    panels.push_back({KindPanelStart, x, y, 0});
    Append(panels, contour);
    panels.push_back({KindPanelEnd, 0, 0, 0});
}

bool UsePaths(TNcBlockWriter& nc, const TVectorArray& paths)
{
    nc.PathFileName = PathCopy;
    return WriteVectorFile(PathCopy, paths);
}

}  // namespace

TVectorArray PathsTurnedBy90(TVectorArray paths)
{
    for (auto& record : paths)
        if (IsMove(record) || record.kind == KindArcCentre) record = {record.kind, -record.y, record.x, record.z};
    return paths;
}

TVectorArray PathsInPanels(const TVectorArray& paths, float degreesPerMm)
{
    TVectorArray panels;
    for (auto record = paths.begin(); record != paths.end();) {
        if (!StartsContour(*record)) {
            panels.push_back(*record++);
            continue;
        }
        const auto end = std::find_if_not(record + 1, paths.end(), GoesOnWithContour);
        if (end - record > 1) AppendPanel(panels, {record, end}, degreesPerMm);
        record = end;
    }
    return panels;
}

bool ConvertPathsForDialect(TNcBlockWriter& nc)
{
    if (nc.Dialect == 46) return UsePaths(nc, PathsTurnedBy90(ReadVectorFile(nc.PathFileName)));
    if (nc.Dialect == 55 && nc.Settings.NcMindSwitch == 1 && nc.RotaryActive)
        return UsePaths(nc, PathsInPanels(ReadVectorFile(nc.PathFileName), nc.RotaryFactor));
    return true;
}

bool FitArcsForDialect(TNcBlockWriter& nc)
{
    constexpr TDialects keepsPoints{100, 102}, fineGrid{25, 26, 45, 81, 113, 120};
    constexpr float fullTurn = 6.2831855f, almostQuarterTurn = 1.5629814f;
    const float tolerance = GetParam(GeneralBlock).ArcTolerance;
    if (nc.RotaryActive || nc.Options().AngleAxesOn == 1 || keepsPoints.Has(nc.Dialect) || !(tolerance > 0)) return true;

    auto paths = ReadVectors(nc.PathFileName);
    if (!paths) return false;
    paths = SnapPathsToGrid(*paths, 0, fineGrid.Has(nc.Dialect) ? 0.0001f : 0.001f);       // the memory may not hold both beside the arcs
    const float sweep = nc.Dialect == 4 ? almostQuarterTurn : fullTurn;
    const auto arcs = FitArcsInRecords(*paths, {.mode = ArcsWithDirection, .tolerance = tolerance, .maxSweep = sweep}, GetParam(FeedTableBlock));
    return ErrorCode != ErrorAborted && UsePaths(nc, arcs);
}

void DeletePathCopy() { DeleteFileIfThere(PathCopy); }
