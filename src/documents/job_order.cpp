#include "documents/job_order.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <vector>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/property_cuts.h"
#include "documents/tool_cuts.h"
#include "services/parameter_store.h"
#include "store/elements.h"
#include "store/export_settings.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "text/text_layout.h"

// Layers that cut parts out come after those that hold something in them. Paths don't where another order was typed.
void PutPartsLast(const TTextStore& texts, TLayersToMill& job)
{
    const bool isTyped = !GetParam(ExportSettingsBlock).LayerOrder.str().empty();
    std::vector<TMadePath> made;
    for (const auto& layer : job)
        for (auto& path : isTyped ? std::vector<TMadePath>() : MadePathsIn(layer.records)) path.layer = layer.number, made.push_back(std::move(path));
    const auto cuts = CutsThatFree(made);
    for (size_t i = job.size(); i-- > 0;) {
        auto loose = PartsIn(job[i].records);
        for (const auto* cut : cuts)
            if (cut->layer == job[i].number) Add(loose, cut->milled);
        const TPartsWithin parts(loose);
        size_t last = i;
        for (size_t later = i + 1; later < job.size() && !loose.empty(); later++) {
            auto others = job[later].records;
            for (const size_t text : job[later].texts)
                std::ranges::copy(LettersOfLine(texts.header, texts.lines[text].line), std::back_inserter(others));
            if (parts.goRoundSomeOf(ContoursIn(others))) last = later;
        }
        std::rotate(job.begin() + i, job.begin() + i + 1, job.begin() + last + 1);
    }
}

static bool MillsCoreHole(std::span<const TVectorRecord> way, const TMadePath& cut, const TMadePath& thread)
{
    const auto [low, high] = VectorArrayExtents({way.begin(), way.end()});
    return std::ranges::any_of(thread.contoursBeside(), [&](const TKnownContour& hole) {
        return low.x > hole.left && low.y > hole.bottom && high.x < hole.right && high.y < hole.top && IsAmong(cut.milled, hole);
    });
}

// The cut that frees a part mills the core holes of its threads, too. These are milled while the plate still holds it: the holes come before all of
// them, as paths of their own.
TVectorArray WithCoreHolesFirst(const TVectorArray& job)
{
    if (!CutsThreads(job)) return job;
    constexpr size_t headLength = sizeof(TPathHeader) / sizeof(TVectorRecord);
    const auto made = MadePathsIn(job);
    TVectorArray coreHoles;
    std::vector<bool> isMoved(job.size());
    const auto move = [&](TVectorArray& records, size_t first, size_t last) {
        records.insert(records.end(), job.begin() + first, job.begin() + last);
        std::fill(isMoved.begin() + first, isMoved.begin() + last, true);
    };
    for (const auto& thread : made)
        for (const auto& cut : made) {
            if (!thread.settings().cutsThread() || cut.settings().shapesEdge() || cut.first < thread.last) continue;
            TVectorArray holes;
            const size_t start = cut.first + headLength;
            const auto ways = std::span(job).subspan(start, cut.last - start);
            const auto elements = ElementsOf(ways);
            for (const auto& [first, last] : elements)
                if (!isMoved[start + first] && MillsCoreHole(ways.subspan(first, last - first), cut, thread)) move(holes, start + first, start + last);
            if (holes.empty()) continue;
            coreHoles.insert(coreHoles.end(), job.begin() + cut.first, job.begin() + start);
            coreHoles.insert(coreHoles.end(), holes.begin(), holes.end());
            coreHoles.push_back(job[cut.last - 1]);
            const bool isEmpty = std::ranges::all_of(elements, [&](const TElementRange& way) { return isMoved[start + way.first]; });
            if (isEmpty) std::fill(isMoved.begin() + cut.first, isMoved.begin() + cut.last, true);
        }
    const auto firstThread = std::ranges::find_if(made, [](const TMadePath& path) { return path.settings().cutsThread(); });
    TVectorArray ordered;
    for (size_t i = 0; i < job.size(); i++) {
        if (firstThread != made.end() && i == firstThread->first) ordered.insert(ordered.end(), coreHoles.begin(), coreHoles.end());
        if (!isMoved[i]) ordered.push_back(job[i]);
    }
    UpdatePathBoxes(ordered);
    return ordered;
}
