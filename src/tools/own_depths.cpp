#include "tools/own_depths.h"

#include <algorithm>
#include <cmath>

#include "services/program_texts.h"
#include "store/elements.h"
#include "store/passes.h"

namespace {

enum TOwnDepths { NoDepths, TabDepths, PassDepths };

// Passes go down to the depth that the tool had.
TOwnDepths OwnDepthsOf(std::span<const TVectorRecord> element, float toolDepth)
{
    if (HasTabs(element)) return TabDepths;
    float deepest = -1;
    for (const auto& r : element)
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
    return deepest >= 0 && std::abs(deepest - toolDepth) < 0.002f ? PassDepths : NoDepths;
}

template <class TVisit>
void VisitElements(std::span<const TNewDepth> changes, TVisit visit)
{
    for (const auto& change : changes)
        for (const auto& [first, last] : ElementsOf(change.records)) visit(change.records.subspan(first, last - first), change);
}

}  // namespace

bool FollowNewDepths(std::span<const TNewDepth> changes)
{
    bool tabs = false, passes = false;
    VisitElements(changes, [&](std::span<TVectorRecord> element, const TNewDepth& change) {
        const auto depths = OwnDepthsOf(element, change.before);
        tabs |= depths == TabDepths, passes |= depths == PassDepths;
    });
    if (passes) InfoBox(TextLines({6182, 6183}));
    if (!tabs || !AskYesNo(TextLines({6180, 6181}))) return false;
    VisitElements(changes, [](std::span<TVectorRecord> element, const TNewDepth& change) {
        if (OwnDepthsOf(element, change.before) != TabDepths) return;
        for (auto& r : element)
            if (r.kind == KindLine) r.z = std::max(r.z + change.now - change.before, 0.0f);
    });
    return true;
}
