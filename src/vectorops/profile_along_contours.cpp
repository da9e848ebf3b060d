#include "vectorops/profile_along_contours.h"

#include <cmath>

#include "paths/hatch_fill.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "vectorops/outline.h"

std::optional<TVectorArray> ProfileAlongLines(const TVectorArray& lines, const TVectorArray& contours, const TProfileTable& profile, float step)
{
    const TOutline outline(contours);
    TVectorArray path;
    const auto pointAt = [&](double x, double y) {
        return TVectorRecord{KindLine, float(x), float(y), ProfileHeightAt(profile, float(outline.distance(x, y, profile.length)))};
    };
    ProgressStartIfOn(int(lines.size()));
    for (size_t i = 0; i < lines.size(); i++) {
        if (EscPressed()) return {};
        ProgressUpdate(int(i));
        const auto& to = lines[i];
        if (BeginsContour(to)) path.insert(path.end(), {{KindContour, to.x, to.y, 0}, pointAt(to.x, to.y)});
        if (!DrawsLine(to) || path.empty()) continue;
        const auto from = path.back();
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
        const int steps = dx == 0 && dy == 0 ? 0 : int(std::max(std::abs(dx), std::abs(dy)) / step) + 1;
        for (int k = 1; k <= steps; k++) {
            const auto point = pointAt(from.x + dx * k / steps, from.y + dy * k / steps);
            if (k > 1 && point.z == path.back().z && point.z == path[path.size() - 2].z) path.pop_back();
            path.push_back(point);
        }
    }
    return path;
}

std::optional<TVectorArray> ApplyProfileAlongContours(const TVectorArray& contours, float spacing)
{
    constexpr size_t fewestRecords = 4;
    constexpr int pen = 13;
    ErrorCode = 0;
    if (contours.size() < fewestRecords) return TVectorArray{};
    const auto lines = HatchLinesOf(contours, {.Spacing = spacing, .Clearance = spacing / 10, .LinkPaths = 1}, pen);
    if (!lines) return {};
    auto path = ProfileAlongLines(*lines, contours, LoadProfileTable(ChosenProfileFile), 1.01f * spacing);
    if (path) DrawVectors(*path, CurrentLayerColor());
    return path;
}
