#include "store/path_moves.h"

#include <algorithm>
#include <utility>

#include "store/elements.h"
#include "store/plane_geometry.h"

namespace {

class TMoveResolver {
public:
    explicit TMoveResolver(std::optional<float> depth) : flatDepth(depth) {}
    void Take(const TVectorRecord& r, const TVectorRecord& next);
    TVectorArray moves;

private:
    void Start(const TVectorRecord& start);
    void GoTo(float depth);
    void CutTo(const TVectorRecord& to);

    std::optional<float> flatDepth;
    float tool = 0;
    TVectorRecord at;                         // of KindLine while the tool is down; KindEmpty: it has still to come
};

void TMoveResolver::Start(const TVectorRecord& start)
{
    at = {KindContour, start.x, start.y, 0};
    moves.push_back(start);
}

void TMoveResolver::GoTo(float depth)
{
    if (at.kind == KindLine && at.z == depth) return;
    at = {KindLine, at.x, at.y, depth};
    moves.push_back(at);
}

void TMoveResolver::CutTo(const TVectorRecord& to)
{
    if (at.kind == KindEmpty) Start({KindContour, to.x, to.y, 0});
    if (to.kind == KindPoint) GoTo(*flatDepth);
    else if (at.kind == KindContour && to.z > 0 && !SamePoint(at, to)) GoTo(0);
    at = {KindLine, to.x, to.y, to.kind == KindPoint ? *flatDepth : +to.z};
    moves.push_back(at);
}

void TMoveResolver::Take(const TVectorRecord& r, const TVectorRecord& next)
{
    const bool arc = r.kind == KindArc || r.kind == KindArcCentre;
    if (StartsElement(r.kind)) return Start(r);
    if (r.kind == KindLine || (r.kind == KindPoint && flatDepth)) return CutTo(r);
    if (arc && next.kind == KindLine) GoTo(next.z);
    else if (arc && flatDepth) GoTo(*flatDepth);
    if (r.kind == KindPoint) at = r;
    if (r.kind == KindToolDepths) flatDepth = +r.y;
    if (r.kind == KindToolNumber && std::exchange(tool, +r.z) != r.z) at = {};       // it comes from above
    moves.push_back(r);
}

}  // namespace

TVectorArray MovesAtTrueDepths(std::span<const TVectorRecord> records, std::optional<float> flatDepth)
{
    TMoveResolver resolver(flatDepth);
    resolver.moves.reserve(records.size());
    for (size_t i = 0; i < records.size(); i++) resolver.Take(records[i], i + 1 < records.size() ? records[i + 1] : TVectorRecord{});
    return std::move(resolver.moves);
}

TVectorArray WithHeightsOfRapids(TVectorArray records)
{
    const auto slopes = [](const TVectorRecord& from, const TVectorRecord& to) {
        return from.kind == KindPenUp && from.z < 0 && to.kind == KindLine && to.z > from.z && !SamePoint(from, to);
    };
    if (std::ranges::adjacent_find(records, slopes) == records.end()) return records;
    TVectorArray all;
    all.reserve(records.size() + records.size() / 8);
    float flyingHeight = 0;
    for (const auto& r : records) {
        if (r.kind == KindToolDepths) flyingHeight = r.z;
        if (!all.empty() && slopes(all.back(), r))
            all.push_back({KindLine, all.back().x, all.back().y, std::min(std::max(+all.back().z, -flyingHeight), 0.0f)});
        all.push_back(r);
    }
    return all;
}

bool DescendsSteeply(const TVectorRecord& from, const TVectorRecord& to)
{
    constexpr float least = 0.001f, steep = 5;
    return to.z - from.z > least && to.z - from.z > steep * PointDistance(from, to);
}
