// The chain: along each of its paths, flat links, which show as oval rings, take turns with upright ones, which show as bars.
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/measured_paths.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

namespace {

constexpr int TextTooFine = 4950, TextTooShort = 4952, TextUnfitWire = 4953;
constexpr float ThinnestWire = 0.05f, WiresPerRadius = 3;
constexpr double MostLinks = 50'000;

enum TJoin { JoinFlat, JoinLevel, JoinRamps, JoinArcs };           // how an upright link rises from its neighbours
enum TBalance { BalanceNone, BalanceNearest, BalanceWider, BalanceCloser };    // to an even number of links on each path

// Links are drawn about their centre, along x.
struct TLinkSize { float radius, straight, wire; };

TVectorArray FlatLink(const TLinkSize& link)
{
    const float half = link.straight / 2;
    TVectorArray ring{{KindContour, -half, link.radius}};
    for (const float side : {1.0f, -1.0f}) {
        const TVectorRecord corner{KindPoint, side * half, side * link.radius};
        ring.push_back(corner);
        ArcToPoints(ring, corner, link.radius, link.radius, side * Pi / 2, -Pi);
    }
    return ring;
}

TVectorArray Stud(const TLinkSize& link) { return {{KindContour, 0, link.radius}, {KindPoint, 0, -link.radius}}; }

// From the end of an upright link to where it has its whole height of two wires: x counts from that end.
TVectorArray RiseOfJoin(int join, const TLinkSize& link)
{
    constexpr int arcSteps = 10;
    switch (join) {
    case JoinFlat: return {{KindLine, 0, 0, 0}};
    case JoinLevel: return {{KindLine, 0, 0, 2 * link.wire}};
    case JoinRamps: return {{KindLine, 0, 0, link.wire}, {KindLine, link.radius / 2, 0, 2 * link.wire}};
    case JoinArcs: break;
    default: return {};
    }
    TVectorArray arc;
    for (int i = 0; i <= arcSteps; i++) {
        const double angle = Pi / 2 * i / arcSteps;
        arc.push_back({KindLine, float(link.radius * (1 - std::cos(angle))), 0, float(2 * link.wire * std::sin(angle))});
    }
    return arc;
}

TVectorArray UprightLink(int join, const TLinkSize& link)
{
    const float half = link.radius + link.straight / 2;
    const auto rise = RiseOfJoin(join, link);
    TVectorArray bar{{KindContour, -half}};
    for (const auto& point : rise) bar.push_back({KindLine, point.x - half, 0, point.z});
    for (auto point = rise.rbegin(); point != rise.rend(); ++point) bar.push_back({KindLine, half - point->x, 0, point->z});
    return bar;
}

void PlaceBetween(TVectorArray& placed, const TVectorArray& shape, const TVectorRecord& from, const TVectorRecord& to)
{
    const auto centre = MidpointRecord(from, to);
    const float angle = std::atan2(to.y - from.y, to.x - from.x);
    for (const auto& point : shape) placed.push_back(RotatePointAround({point.kind, centre.x + point.x, centre.y + point.y, point.z}, centre, angle));
}

struct TChainLines { TVectorArray rings, studs, bars; };

struct TChainObject : TReliefObject {
    TChainObject() : TReliefObject(ObjectChain, CombineMax) {}

    TLinkSize link{.radius = 3, .straight = 2, .wire = 0.5f};
    float stud = 0.5f;                        // of the wire; 0: none
    int join = JoinRamps;
    int balance = BalanceNearest;
    float baseHeight = 0;
    int wireShape = ShapeFallingArcThenLevel;

    void Values(TPropertyValues& line) override
    {
        for (float* value : {&link.radius, &link.straight, &link.wire, &stud}) line.Number(*value);
        line.Whole(join);
        line.Whole(balance);
        line.Number(baseHeight);
        line.Byte(combineMode);
        line.Whole(wireShape);
        link.straight = std::max(link.straight, 0.0f);
    }

    bool Reopen() override                    // what the rows have no name for
    {
        if (join < JoinLevel || join > JoinArcs) join = JoinRamps;
        if (balance < BalanceNone || balance > BalanceCloser) balance = BalanceNearest;
        if (wireShape == ShapeRisingSlope) wireShape = ShapeFallingSlope;
        if (wireShape != ShapeLevel && wireShape != ShapeFallingSlope) wireShape = ShapeFallingArcThenLevel;
        return true;
    }

    float ThickestWire() const { return std::max(link.radius / WiresPerRadius, ThinnestWire); }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Number(4171, "_RELKETTERAD", link.radius, {WiresPerRadius * ThinnestWire, 100, 0.5f})
                .then([this] { link.wire = std::min(link.wire, ThickestWire()); }),
            ObjectRow::Number(3322, "_RELKETTESTRECK", link.straight, {0, 100, 0.5f}),
            ObjectRow::Number(3323, "_RELKETTESTARK", link.wire, {ThinnestWire, ThickestWire(), 0.2f}),
            ObjectRow::Number(3324, "_RELKETTEMITT", stud, {0, 1, 0.2f}),
            ObjectRow::Cycle(3325, "_RELKETTEVERB", join, {{JoinLevel, 446}, {JoinRamps, 3316}, {JoinArcs, 3317}}),
            ObjectRow::Cycle(1848, "_RELKETTTYP", wireShape, {{ShapeLevel, 2458}, {ShapeFallingSlope, 1728}, {ShapeFallingArcThenLevel, 2459}}),
            ObjectRow::Cycle(3326, "_RELKETTEAUSGL", balance, {{BalanceNone, 3318}, {BalanceNearest, 6005}, {BalanceWider, 3319}, {BalanceCloser, 3320}}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    double Pitch() const { return 2.0 * (link.radius - link.wire) + link.straight; }   // from one centre to the next
    bool IsBalanced() const { return balance >= BalanceNearest && balance <= BalanceCloser; }

    double LinksOn(double length) const
    {
        constexpr double tolerated = 0.05;    // of a pair, before another one is squeezed in
        constexpr double rounding = 1e-4;     // of sizes that make a path exactly so many pairs long
        const double pairs = length / Pitch() / 2;
        switch (balance) {
        case BalanceNearest: return 2 * std::nearbyint(pairs);
        case BalanceWider: return 2 * std::floor(pairs + rounding);
        case BalanceCloser: return 2 * std::max(std::ceil(pairs - tolerated), 0.0);
        default: return std::floor((length + link.wire / 2) / Pitch());
        }
    }

    TLinkSize SizeForPitch(double pitch) const             // the straight part gives way first, then the radius
    {
        const auto straight = float(link.straight + pitch - Pitch());
        return {link.radius + std::min(straight, 0.0f) / 2, std::max(straight, 0.0f), link.wire};
    }

    void LayLinks(TChainLines& lines, const TMeasuredPath& path, int count) const
    {
        const double pitch = IsBalanced() ? path.length() / count : Pitch();
        const auto size = SizeForPitch(pitch);
        const auto ring = FlatLink(size), across = Stud(size), bar = UprightLink(join, size);
        for (int i = 0; i < count; i++) {
            const auto from = path.pointAt(i * pitch), to = path.pointAt((i + 1) * pitch);
            if (i % 2) PlaceBetween(lines.bars, bar, from, to);
            else {
                PlaceBetween(lines.rings, ring, from, to);
                PlaceBetween(lines.studs, across, from, to);
            }
        }
    }

    bool Raise(TReliefGrid& grid, const TChainLines& lines) const
    {
        const auto wire = BuildShapeProfileTable(wireShape, link.wire, 0);
        const auto studWire = BuildShapeProfileTable(wireShape, link.wire * std::clamp(stud, 0.0f, 1.0f), 0);
        const bool rises = join != JoinFlat;
        return SweepPolylines(grid, {.profile = wire, .baseHeight = baseHeight, .valley = false}, lines.rings)
            && (stud <= 0 || SweepPolylines(grid, {.profile = studWire, .baseHeight = baseHeight, .valley = false}, lines.studs))
            && SweepPolylines(grid, {.profile = wire, .baseHeight = baseHeight + (rises ? 0 : link.wire), .subtract = rises, .valley = false}, lines.bars);
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        constexpr float rounding = 0.001f;    // of the property line
        if (link.wire < ThinnestWire || link.wire > link.radius / WiresPerRadius + rounding) return Refuse(GetProgramText(TextUnfitWire));
        TChainLines lines;
        double links = 0;
        for (const auto& path : MeasurePaths(contours)) {
            const double count = LinksOn(path.length());
            links += count;
            if (!(links <= MostLinks)) return Refuse(GetProgramText(TextTooFine));
            if (count > 0) LayLinks(lines, path, int(count));
        }
        return links > 0 ? Raise(grid, lines) : Refuse(GetProgramText(TextTooShort));
    }

    TObjectSummary Summary() override { return {ListNumbers({link.radius, link.straight, link.wire})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewChainObject() { return std::make_unique<TChainObject>(); }
