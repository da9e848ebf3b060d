#include "paths/path_optimisation.h"

#include <cmath>
#include <optional>

#include "shell/services/not_built.h"
#include "shell/services/vector_arrays.h"
#include "store/layer_files.h"

TVectorArray OptimisedPaths(const TVectorArray&, const TPathThinning&) { NotBuilt("OptimisedPaths"); return {}; }
bool OptimisePaths(std::string_view, const TPathThinning&) { NotBuilt("OptimisePaths"); return false; }
bool OptimisePathsShown(std::string_view, int, float) { NotBuilt("OptimisePathsShown"); return false; }
bool OptimisePathsFine(std::string_view, float) { NotBuilt("OptimisePathsFine"); return false; }
bool OptimiseAndTestCrossings(std::string_view, float) { NotBuilt("OptimiseAndTestCrossings"); return false; }
void OptimisePathsCommand() { NotBuilt("OptimisePathsCommand"); }
int OptimisePathsDialog() { NotBuilt("OptimisePathsDialog"); return 0; }
bool SmoothShortSegments(std::string_view, float) { NotBuilt("SmoothShortSegments"); return false; }
void RemoveClosePoints(TVectorArray&, float) { NotBuilt("RemoveClosePoints"); }

bool SnapPathsToGrid(std::string_view file, int flags, float gridSize)
{
    const auto records = ReadVectors(file);
    if (!records || !(gridSize > 0)) return false;
    const double step = std::round(gridSize * 1e7) / 1e7;      // 0.001 itself, not the float next to it
    const auto onGrid = [step](float value) { return float(std::nearbyint(value / step) * step); };

    TVectorArray kept;
    kept.reserve(records->size());
    TVectorRecord before;                                      // the last point; kind 0: none to compare with
    std::optional<TVectorRecord> second;                       // of an element that so far has one place only
    const auto keepSecond = [&] {
        if (second) kept.push_back({KindPoint, second->x, second->y, second->z});
        second.reset();
    };
    for (auto r : *records) {
        if (r.kind == KindLayer && (flags & SnapDropsLayerMarkers)) continue;
        const bool point = r.kind == KindPoint || r.kind == KindContour, line = r.kind == KindLine || r.kind == KindPenUp;
        if (!point && !line) {
            keepSecond();
            kept.push_back(r);
            before = {};
            continue;
        }
        r.x = onGrid(r.x), r.y = onGrid(r.y);
        const bool moved = before.kind == KindEmpty || r.x != before.x || r.y != before.y;
        if (moved || (point ? before.kind == KindLine : before.kind == KindContour || r.z != before.z)) {
            if (r.kind == KindContour) keepSecond();
            second.reset();
            kept.push_back(r);
        } else if (point && before.kind == KindContour) second = r;
        before = r;
    }
    keepSecond();
    return WriteVectorFile(file, kept);
}
