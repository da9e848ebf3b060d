#include "paths/welding.h"

#include <iterator>
#include <memory>
#include <numeric>

#include "paths/contours.h"
#include "paths/offset_engine.h"
#include "paths/orientation.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int Samples = 32;                   // of a contour, that tell what it lies in
constexpr double Hair = 0.05;                 // in rounded drawings a slot may end so far beyond its part's edge
constexpr size_t ShapesAtOnce = 64;           // between two looks at the keyboard

TPlanePoint Between(TPlanePoint a, TPlanePoint b, double share) { return {std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share)}; }

struct TShape {                               // one contour of the drawing
    std::vector<TPolygon> polygons;           // what it encloses; several where it crosses itself
    bool drawnClockwise = false;
    double area = 0;
    bool isHole = false;
    int weight = 1;
};

TShape ShapeOf(TPolygon polygon, bool meetsItself)
{
    const bool clockwise = SignedArea(polygon) < 0;
    if (clockwise) std::reverse(polygon.begin() + 1, polygon.end());
    auto filled = meetsItself ? FilledArea({&polygon, 1}, FillNotZero) : TFilledArea{};
    TShape shape{filled.overlaps() ? std::move(filled.contours) : std::vector<TPolygon>{std::move(polygon)}, clockwise};
    shape.area = SignedArea(shape.polygons);
    return shape;
}

std::vector<TPlanePoint> SamplesOf(const TShape& shape)
{
    double length = 0;
    for (const auto& polygon : shape.polygons) length += Perimeter(polygon);
    std::vector<TPlanePoint> samples;
    const double step = length / Samples;
    double ahead = step / 2;
    for (const auto& polygon : shape.polygons)
        for (size_t i = 0; i < polygon.size(); i++) {
            const auto a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            const double edge = Length(b.x - a.x, b.y - a.y);
            for (; ahead < edge; ahead += step) samples.push_back(Between(a, b, ahead / edge));
            ahead -= edge;
        }
    return samples;
}

struct TShare { int inside = 0, on = 0; };    // of a shape's samples, seen from another

std::map<int, TShare> SharesOf(const std::vector<TPlanePoint>& samples, const TContourMap& map, const std::vector<int>& owners)
{
    std::map<int, TShare> shares;
    for (const auto& sample : samples) {
        std::map<int, int> windings, touched;
        for (const auto& [polygon, winding] : map.windings(sample)) windings[owners[polygon]] += winding;
        for (const int polygon : map.near(sample, Hair)) touched[owners[polygon]] = 1;
        for (const auto& [shape, one] : touched) shares[shape].on += one, windings.erase(shape);
        for (const auto& [shape, winding] : windings) shares[shape].inside += winding != 0;
    }
    return shares;
}

// What sticks out of a shape of its own direction adds to it. But a letter that runs into the border around it is still an island.
bool LiesIn(const TShape& shape, const TShape& around, TShare share, int samples)
{
    const int outside = samples - share.inside - share.on;
    return share.inside > 3 * outside && (outside == 0 || around.isHole || around.drawnClockwise != shape.drawnClockwise);
}

struct TSurroundings {                        // the shapes that others lie in
    int winding = 0;
    const TShape* smallest = nullptr;

    void add(const TShape& shape)
    {
        winding += shape.weight;
        if (!smallest || shape.area < smallest->area) smallest = &shape;
    }
};

// Shapes that cross or touch each other, or one that is alone. Whatever else is in the drawing lies around all of them, or around none.
struct TCluster {
    std::vector<TShape> shapes;
    TSurroundings around;
    std::vector<TPolygon> polygons;           // of all shapes
    std::vector<int> owners;                  // their numbers
    std::unique_ptr<TContourMap> map;

    void add(TShape&& shape)
    {
        Append(polygons, shape.polygons);
        owners.resize(polygons.size(), int(shapes.size()));
        shapes.push_back(std::move(shape));
    }
};

// In the order of the drawing.
std::vector<TCluster> ClustersOf(std::vector<TPolygon> drawn, const std::vector<int>& groups)
{
    std::vector<TCluster> clusters;
    std::map<int, size_t> clusterOfGroup;
    for (size_t i = 0; i < drawn.size(); i++) {
        const bool alone = groups[i] == Alone;
        const size_t cluster = alone ? clusters.size() : clusterOfGroup.try_emplace(groups[i], clusters.size()).first->second;
        if (cluster == clusters.size()) clusters.emplace_back();
        clusters[cluster].add(ShapeOf(std::move(drawn[i]), !alone));
    }
    for (auto& cluster : clusters) cluster.map = std::make_unique<TContourMap>(cluster.polygons);
    return clusters;
}

bool IsCovered(const TShape& shape, const std::vector<int>& others, const TCluster& cluster)
{
    constexpr double most = 0.999;
    std::vector<TPolygon> joined;
    for (const int other : others) std::ranges::copy(cluster.shapes[other].polygons, std::back_inserter(joined));
    return others.size() > 1 && SignedArea(CommonArea(joined, shape.polygons)) > most * shape.area;
}

TSurroundings SurroundingsAt(TPlanePoint place, const TCluster& cluster)
{
    auto around = cluster.around;
    std::map<int, int> windings;
    for (const auto& [polygon, winding] : cluster.map->windings(place)) windings[cluster.owners[polygon]] += winding;
    for (const auto& [shape, winding] : windings)
        if (winding != 0) around.add(cluster.shapes[shape]);
    return around;
}

// From the largest on: a shape is the opposite of the smallest one around it, and weighs so much that it outdoes all of them. A hole goes through
// all that is joined there, as in the ear of a tag. Only the counter of a letter, which runs the other way round, is its letter's own.
bool Nest(TCluster& cluster)
{
    auto& shapes = cluster.shapes;
    std::vector<std::map<int, TShare>> shares(shapes.size());
    std::vector<int> samples(shapes.size());
    for (size_t i = 0; i < shapes.size() && shapes.size() > 1; i++) {
        const auto places = SamplesOf(shapes[i]);
        samples[i] = int(places.size());
        shares[i] = SharesOf(places, *cluster.map, cluster.owners);
        if (i % ShapesAtOnce == 0 && EscPressed()) return false;
    }
    const auto crosses = [&](int i, int other) {
        const auto share = shares[i].find(other);
        return share != shares[i].end() && share->second.inside > 0 && !LiesIn(shapes[i], shapes[other], share->second, samples[i]);
    };
    const auto liesIn = [&](int i, int other) {
        const auto share = shares[i].find(other);
        return share != shares[i].end() && LiesIn(shapes[i], shapes[other], share->second, samples[i]);
    };
    const auto runsThrough = [&](int ring, int hole) {     // so does its own opening: as links of a chain, they hold each other
        return std::ranges::any_of(shares[hole], [&](const auto& other) { return crosses(hole, other.first) && liesIn(other.first, ring); });
    };
    std::vector<int> order(shapes.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, std::ranges::greater{}, [&](int i) { return shapes[i].area; });
    for (const int i : order) {
        auto& shape = shapes[i];
        auto around = cluster.around;
        std::vector<int> crossed;
        for (const auto& [number, share] : shares[i]) {
            if (shapes[number].area <= shape.area) continue;
            if (liesIn(i, number)) around.add(shapes[number]);
            else if (crosses(i, number) && !shapes[number].isHole) crossed.push_back(number);
        }
        const bool liesInOne = around.smallest && !around.smallest->isHole, isOverJoint = !liesInOne && IsCovered(shape, crossed, cluster);
        shape.isHole = liesInOne || isOverJoint;
        if (isOverJoint || (liesInOne && around.smallest->drawnClockwise == shape.drawnClockwise))
            for (const int other : crossed)
                if (!runsThrough(other, i)) around.winding += shapes[other].weight;
        shape.weight = shape.isHole ? std::min(-around.winding, -1) : std::max(1 - around.winding, 1);
    }
    return true;
}

// Each lies in what its neighbour on the left lies in, and perhaps in that as well. So they are nested from left to right.
bool NestAll(std::vector<TCluster>& clusters)
{
    struct TLeftmost { TPlanePoint place; size_t cluster; };
    std::vector<TLeftmost> order;
    std::vector<TPolygon> polygons;
    std::vector<size_t> clusterOf;
    for (size_t i = 0; i < clusters.size(); i++) {
        order.push_back({{1e30, 0}, i});
        for (const auto& polygon : clusters[i].polygons) {
            const auto place = *std::ranges::min_element(polygon, {}, &TPlanePoint::x);
            if (place.x < order.back().place.x) order.back().place = place;
            polygons.push_back(polygon);
            clusterOf.push_back(i);
        }
    }
    std::ranges::sort(order, {}, [](const TLeftmost& leftmost) { return leftmost.place.x; });
    const TContourMap map(polygons);
    ProgressStartIfOn(int(order.size()));
    bool goesOn = true;
    for (size_t i = 0; i < order.size() && goesOn; i++) {
        auto& cluster = clusters[order[i].cluster];
        if (const auto neighbour = map.leftOf(order[i].place)) cluster.around = SurroundingsAt(order[i].place, clusters[clusterOf[*neighbour]]);
        goesOn = Nest(cluster);
        if (i % ShapesAtOnce != 0) continue;
        ProgressUpdate(int(i));
        goesOn = goesOn && !EscPressed();
    }
    ClearProgressBox();
    return goesOn;
}

std::vector<TPolygon> Welded(const TCluster& cluster)
{
    std::vector<int> weights;
    for (const int owner : cluster.owners) weights.push_back(cluster.shapes[owner].weight);
    if (cluster.shapes.size() > 1) {
        auto welded = FilledArea(cluster.polygons, FillAboveZero, weights, cluster.around.winding);
        if (welded.overlaps()) return std::move(welded.contours);
    }
    auto polygons = cluster.polygons;         // they only touch
    for (size_t i = 0; i < polygons.size(); i++)
        if (weights[i] < 0) std::reverse(polygons[i].begin() + 1, polygons[i].end());
    return polygons;
}

int SenseOf(const std::vector<TPolygon>& polygons) { return SignedArea(polygons) < 0 ? -1 : 1; }

}  // namespace

std::vector<TPolygon> PolygonsOf(const TVectorArray& contours)
{
    std::vector<TPolygon> polygons;
    for (const auto& contour : SplitContours(contours)) {
        TPolygon polygon;
        for (const auto& r : contour) polygon.push_back(PlaceOf(r));
        if (contour.front().x == contour.back().x && contour.front().y == contour.back().y) polygon.pop_back();
        if (polygon.size() > 2) polygons.push_back(std::move(polygon));
    }
    return polygons;
}

TVectorArray WeldedContours(const TVectorArray& records)
{
    auto drawn = PolygonsOf(records);
    const auto groups = MeetingGroups(drawn);
    if (std::ranges::all_of(groups, [](int group) { return group == Alone; })) return OrientedContours(records);
    auto clusters = ClustersOf(std::move(drawn), groups);
    if (!NestAll(clusters)) return {};
    std::vector<TPolygon> welded;
    for (const auto& cluster : clusters) std::ranges::move(Welded(cluster), std::back_inserter(welded));
    return RecordsOfCurves(welded, OffsetLeft);
}

TVectorArray AreaWithout(const TVectorArray& area, const TVectorArray& removed)
{
    auto polygons = PolygonsOf(area);
    const auto others = PolygonsOf(removed);
    std::vector<int> weights(polygons.size(), SenseOf(polygons));
    Append(polygons, others);
    weights.resize(polygons.size(), -SenseOf(others));
    return RecordsOfCurves(FilledArea(polygons, FillAboveZero, weights).contours, OffsetLeft);
}

TVectorArray LinesOutside(const TVectorArray& lines, const TVectorArray& area)
{
    const TContourMap map(PolygonsOf(area));
    TVectorArray kept;
    bool goesOn = false;
    for (size_t i = 1; i < lines.size(); i++) {
        if (lines[i].kind == KindContour) {
            goesOn = false;
            continue;
        }
        const auto from = PlaceOf(lines[i - 1]), to = PlaceOf(lines[i]);
        const auto add = [&](uint8_t kind, double share) { kept.push_back({kind, float(Between(from, to, share).x), float(Between(from, to, share).y)}); };
        const auto cuts = map.cuts(from, to);
        for (size_t k = 1; k < cuts.size(); k++) {
            const bool outside = map.winding(Between(from, to, (cuts[k - 1] + cuts[k]) / 2)) == 0;
            if (outside && !goesOn) add(KindContour, cuts[k - 1]);
            if (outside) add(KindPoint, cuts[k]);
            goesOn = outside;
        }
    }
    return kept;
}

TFreeSide::TFreeSide(const TVectorArray& paths, TPlanePoint freePlace, TSide which) : map(PolygonsOf(paths)), side(which), winding(map.winding(freePlace)) {}

bool TFreeSide::allows(const TVectorArray& way) const
{
    constexpr double onPath = 0.002;
    for (size_t i = 1; i < way.size(); i++) {
        const auto from = PlaceOf(way[i - 1]), to = PlaceOf(way[i]);
        const auto cuts = map.cuts(from, to);
        for (size_t k = 1; k < cuts.size(); k++)
            for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
                const auto place = Between(from, to, std::lerp(cuts[k - 1], cuts[k], share));
                const int crossed = map.winding(place) - winding;
                if (crossed != 0 && crossed * side <= 0 && map.near(place, onPath).empty()) return false;
            }
    }
    return true;
}
