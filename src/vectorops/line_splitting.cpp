#include "vectorops/line_splitting.h"

#include "edit/element_frame.h"
#include "paths/contours.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "vectorops/outline.h"

namespace {

// A contour that is one point, a hole to drill, keeps it.
TVectorArray Cleaned(const TVectorArray& records)
{
    constexpr float nearest = 0.002f;
    TVectorArray cleaned;
    for (const auto& contour : SplitContours(records)) {
        if (contour.size() < 2) continue;
        const size_t start = cleaned.size();
        cleaned.push_back(contour[0]);
        for (size_t i = 1; i < contour.size(); i++) {
            const auto &r = contour[i], &last = cleaned.back();
            const bool newDepth = r.kind == KindLine ? last.kind != KindLine || r.z != last.z : last.kind == KindLine;
            if (newDepth || (i == 1 && StartsFlat(contour)) || PointDistance(r, last) >= nearest) cleaned.push_back(r);
        }
        if (cleaned.size() == start + 1) cleaned.push_back(contour[1]);
    }
    return cleaned;
}

}  // namespace

std::optional<TVectorArray> SplitLinesAtCrossings(const TVectorArray& records)
{
    const auto lines = Cleaned(records);
    std::vector<size_t> starts;               // of the contour that each record belongs to
    for (size_t i = 0; i < lines.size(); i++) starts.push_back(BeginsContour(lines[i]) ? i : starts.back());

    // Neighbours meet at their common point, also with a plunge between them.
    const auto areNeighbours = [&](size_t a, size_t b) {
        const auto [earlier, later] = std::minmax(a, b);
        size_t joint = earlier;
        while (joint + 1 < later && SamePoint(lines[joint + 1], lines[earlier])) joint++;
        return starts[a] == starts[b] && joint + 1 >= later;
    };
    const TOutline outline(lines);
    return CutLines(lines, [&](size_t from, size_t to) {
        auto cuts = outline.crossings(lines[from], lines[to]);
        std::erase_if(cuts, [&](const TOutline::TCrossing& cut) {
            const auto other = size_t(cut.record);
            const TVectorRecord place{KindPoint, std::lerp(lines[from].x, lines[to].x, float(cut.at)), std::lerp(lines[from].y, lines[to].y, float(cut.at)), 0};
            return areNeighbours(to, other) || SamePoint(place, lines[starts[other]]);
        });
        return cuts;
    });
}

void SplitSelectionAtCrossings()
{
    if (!MayBecomeContours(SelectionFile) || !ConfirmVectorFileEdit(SelectionFile, EditClearsMarkers)) return;
    auto lines = ReadVectorFile(SelectionFile);
    ClearContourStartMarkers(lines);
    const auto pieces = SplitLinesAtCrossings(lines);
    if (!pieces || ErrorCode > 0) return;
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, *pieces)) return;
    RedrawInMode(ModeDrawing);
    TVectorArray cuts;
    for (size_t i = 1; i < pieces->size(); i++)
        if ((*pieces)[i].kind == KindContour && SamePoint((*pieces)[i], (*pieces)[i - 1])) cuts.push_back((*pieces)[i]);
    ShowCuts(cuts);
}
