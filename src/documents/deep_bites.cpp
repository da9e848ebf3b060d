#include "documents/deep_bites.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

#include "paths/contours.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "vectorops/layout_files.h"

namespace {

struct TCut { TVectorRecord from, to; };      // z is the depth; a plunge stays where it is

// Calls visit(tool, cut) for all that tools cut, with the tool of its path.
template <class TVisit>
void VisitCuts(const TVectorArray& paths, TVisit visit)
{
    TToolRecord tool;
    TVectorRecord at;
    bool inPath = false;
    for (const auto& r : paths) {
        if (IsToolRecord(r)) ApplyPathHeaderRecord(r, tool);
        if (IsPathBorder(r)) inPath = r.kind == KindToolShape;
        const bool starts = BeginsContour(r);
        if (!starts && !IsLineTo(r)) continue;
        const TVectorRecord to{KindLine, r.x, r.y, starts ? 0 : r.kind == KindPoint ? tool.FEt : +r.z};
        if (r.kind == KindPoint) at.z = to.z; // straight down, or along the bottom
        if (!starts && inPath) visit(tool, TCut{at, to});
        at = to;
    }
}

// What breaks is the thinnest part that cuts: of a pointed tool its shank, as the point only scratches.
float ThicknessOf(const TToolRecord& tool) { return 2 * (tool.FWi > 0 ? +tool.SnR : tool.FrS + tool.FrK); }

bool IsCutter(const TToolRecord& tool)        // and no laser beam or knife
{
    constexpr float widestBeam = 0.2f;
    return ThicknessOf(tool) > widestBeam;
}

bool IsDeep(float bite, const TToolRecord& tool) { return bite > ThicknessOf(tool) * 0.8f; }         // passes that spare the cutter aren't asked about

class TGround {                               // how deep it has been cut so far, in small squares
public:
    TGround(const TExtentsRecord& box, float square)
        : left(box.min.x), bottom(box.min.y), size(square), columns(int(WidthOf(box) / size) + 1), rows(int(HeightOf(box) / size) + 1)
    {
        depths.resize(size_t(columns) * size_t(rows));
    }
    float at(double x, double y) const { return depths[size_t(index(y - bottom, rows)) * size_t(columns) + size_t(index(x - left, columns))]; }
    void cut(const TVectorRecord& place, float radius)
    {
        for (int row = index(place.y - radius - bottom, rows); row <= index(place.y + radius - bottom, rows); row++) {
            const double dy = (row + 0.5) * size + bottom - place.y, reach = std::sqrt(std::max(0.0, double(radius) * radius - dy * dy));
            const auto line = depths.begin() + row * columns;
            for (int column = index(place.x - reach - left, columns); column <= index(place.x + reach - left, columns); column++)
                line[column] = std::max(line[column], +place.z);
        }
    }

private:
    int index(double offset, int count) const { return int(std::clamp(offset / size, 0.0, double(count - 1))); }
    double left, bottom, size;
    int columns, rows;
    std::vector<float> depths;
};

// Follows the tools through a job.
class TBites {
public:
    TBites(const TVectorArray& paths, const TVectorArray& cutBefore)
    {
        constexpr double mostSquares = 4e6, none = 1e9;
        double thinnest = none;               // of those that go deep enough to break
        VisitCuts(paths, [&](const TToolRecord& tool, const TCut& cut) {
            if (IsCutter(tool) && IsDeep(cut.to.z, tool)) thinnest = std::min<double>(thinnest, CuttingRadius(tool));
        });
        if (thinnest == none) return;
        const TVectorArray* const inTurn[] = {&cutBefore, &paths};
        const auto box = UnionExtents(VectorArrayExtents(paths), VectorArrayExtents(cutBefore));
        square = float(std::max({thinnest / 5, 0.02, std::sqrt(double(WidthOf(box)) * HeightOf(box) / mostSquares)}));
        ground.emplace(box, square);
        for (const auto* cuts : inTurn) {
            deepest.clear();
            VisitCuts(*cuts, [&](const TToolRecord& tool, const TCut& cut) { if (IsCutter(tool)) follow(tool, cut); });
        }
    }
    std::map<TToolName, TBite> deepest;

private:
    struct TStep { TVectorRecord place; float radius, way; };

    void follow(const TToolRecord& tool, const TCut& cut)
    {
        radius = std::max(CuttingRadius(tool), 5 * square);
        near = radius - square;
        if (trail.empty() || trail.back().place.x != cut.from.x || trail.back().place.y != cut.from.y) enter(cut.from);
        const float length = PointDistance(cut.from, cut.to);
        const bool dives = length > SamePointDistance && cut.to.z - cut.from.z > near;       // on the short line in a corner, where rows begin
        const int pieces = 1 + int(length / (radius / 5));
        for (int i = 1; i <= pieces; i++) {
            const float share = float(i) / float(pieces);
            const TVectorRecord place{KindLine, std::lerp(+cut.from.x, +cut.to.x, share), std::lerp(+cut.from.y, +cut.to.y, share),
                                      std::lerp(+cut.from.z, +cut.to.z, share)};
            advance(place, length / float(pieces));
            if (PointDistance(looked, place) > (dives && i == pieces ? SamePointDistance : near / 2)) lookAhead(tool, place);
        }
    }
    void enter(const TVectorRecord& place)    // somewhere else: all that was cut before is gone there
    {
        cutWhile([](const TStep&) { return true; });
        looked = place;
        way = 0;
        trail.push_back({place, radius, way});
    }
    void advance(const TVectorRecord& place, float step)
    {
        way += step;
        cutWhile([&](const TStep& before) { return PointDistance(before.place, place) > near || way - before.way > 3 * near; });
        trail.push_back({place, radius, way});
    }
    void lookAhead(const TToolRecord& tool, const TVectorRecord& place)
    {
        const float ahead = (radius - 3 * square) / PointDistance(looked, place);
        const float bite = place.z - ground->at(place.x + (place.x - looked.x) * ahead, place.y + (place.y - looked.y) * ahead);
        auto& most = deepest[NameOf(tool)];
        if (bite > most.depth) most = {bite, ThicknessOf(tool)};
        looked = place;
    }
    template <class TIsLeft>
    void cutWhile(TIsLeft isLeft)             // the trail's end counts as cut once the tool has left it
    {
        for (; !trail.empty() && isLeft(trail.front()); trail.pop_front()) ground->cut(trail.front().place, trail.front().radius);
    }

    float square = 0, radius = 0, near = 0;   // near: the last steps within it wait, as cutting them would hide what lies before the tool
    std::optional<TGround> ground;
    std::deque<TStep> trail;                  // of the last steps; a narrow helix comes round to it
    float way = 0;
    TVectorRecord looked;                     // from where lookAhead looked last
};

}  // namespace

TToolName NameOf(const TToolRecord& tool) { return {tool.WSt, TrimTrailingBlanks(tool.FrText.str())}; }

std::map<TToolName, TBite> DeepestBites(const TVectorArray& paths, const TVectorArray& cutBefore) { return TBites(paths, cutBefore).deepest; }
