// The sculpting object: a small shape is pressed all along its paths, to build something up or to smooth what is there.
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "reliefobjects/kernels/stamping.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/plane_geometry.h"

namespace {

enum TSculptMethod { SculptDomes, SculptReliefs, SculptCushions, SculptSmoothing };
enum TPointMode { DepthIgnored, DepthScalesAll, DepthScalesHeight, DepthScalesBase };      // what the z of a path does

constexpr int TextNoRelief = 4467;
constexpr TValueRange SizeRange{0.01f, 100, 0.1f}, FlatRange{0, 0.9f, 0.1f}, AsymmetryRange{-0.9f, 0.9f, 0.1f};

std::vector<TRowChoice> Methods() { return {{SculptDomes, 4461}, {SculptReliefs, 697}, {SculptCushions, 4462}, {SculptSmoothing, 4463}}; }

struct TSculptingObject : TReliefObject {
    TSculptingObject() : TReliefObject(ObjectSculpting, CombineMax) {}

    int method = SculptDomes;
    std::string relief;
    float smoothingRadius = 1;                // for each millimetre of the shape's height
    int pointMode = DepthIgnored;
    float radiusX = 5, radiusY = 3, height = 1, flat = 0, degrees = 0;
    int turnsWithPath = 1, transition = TransitionLinear;
    float asymmetryX = 0, asymmetryY = 0, baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.Whole(method);
        line.File(relief);
        line.Number(smoothingRadius);
        line.Whole(pointMode);
        for (float* value : {&radiusX, &radiusY, &height, &flat, &degrees}) line.Number(*value);
        line.Whole(turnsWithPath);
        line.Whole(transition);
        for (float* value : {&asymmetryX, &asymmetryY, &baseHeight}) line.Number(*value);
        line.Byte(combineMode);
        for (float* size : {&smoothingRadius, &radiusX, &radiusY, &height}) *size = std::clamp(*size, SizeRange.min, SizeRange.max);
        flat = std::clamp(flat, FlatRange.min, FlatRange.max);
        method = std::clamp<int>(method, SculptDomes, SculptSmoothing);
    }

    TObjectRow TransitionRow()                // a click steps on
    {
        const int next = transition >= TransitionCubic ? TransitionStep
            : transition == TransitionRadius ? TransitionParabola : transition + 1;
        const auto name = transition == TransitionStep ? GetProgramText(101) : TransitionTypeName(transition);
        return ObjectRow::Value(1951, name, TransitionTypeIcon(transition), [this, next] { transition = next; });
    }

    TObjectRows Rows() override
    {
        const std::vector<TRowChoice> pointModes{{DepthIgnored, 4465}, {DepthScalesAll, 4466}, {DepthScalesHeight, 1954}, {DepthScalesBase, 1969}};
        const bool cushions = method == SculptCushions || method == SculptSmoothing;
        return {
            ObjectRow::Cycle(3462, "Relief", method, Methods()),
            ObjectRow::ReliefFile(relief).onlyIf(method == SculptReliefs),
            ObjectRow::Number(3113, "BAHNGLAE", smoothingRadius, SizeRange).onlyIf(method == SculptSmoothing),
            ObjectRow::Cycle(4464, "Relief", pointMode, pointModes),
            ObjectRow::Number(1982, "ProjER", radiusX, SizeRange),
            ObjectRow::Number(1983, "ProjER", radiusY, SizeRange),
            ObjectRow::Number(1954, "ProjEZ", height, SizeRange),
            ObjectRow::Number(703, "RelSpiegFla", flat, FlatRange).onlyIf(method != SculptReliefs),
            ObjectRow::Number(1000, "DreheWagger", degrees, {-180, 180, 1}).onlyIf(method != SculptDomes),
            ObjectRow::Switch(3467, "DREHEN", turnsWithPath).onlyIf(method != SculptDomes),
            TransitionRow().onlyIf(method != SculptReliefs),
            ObjectRow::Number(GetProgramText(1980) + " X", "PPosEingabe", asymmetryX, AsymmetryRange).onlyIf(cushions),
            ObjectRow::Number(GetProgramText(1980) + " Y", "PPosEingabe", asymmetryY, AsymmetryRange).onlyIf(cushions),
            ObjectRow::AnyHeight(1969, "GrenzeUnten", baseHeight),
            ObjectRow::CombineMode(combineMode, OfferInverse | OfferScale | OfferPressIn),
        };
    }

    bool Follows(const TPlaneMap& map) const override
    {
        const bool looksMirrored = method != SculptReliefs && asymmetryX == 0 && asymmetryY == 0 && (method == SculptDomes || std::fmod(degrees, 90) == 0);
        const bool turns = method != SculptDomes && turnsWithPath == 1;
        return map.onlyMoves() || (turns ? looksMirrored || !map.mirrors() : looksMirrored && map.xy == 0 && map.yx == 0);
    }

    TStampPlace PlaceAt(const TStation& station) const
    {
        const float depth = std::max(std::abs(station.z), 0.01f);
        const float size = pointMode == DepthScalesAll ? depth : 1, rise = pointMode == DepthScalesHeight ? depth : size;
        return {station.x, station.y, radiusX * size, radiusY * size, height * rise, baseHeight * (pointMode == DepthScalesBase ? depth : 1),
                Radians(degrees) + (turnsWithPath == 1 ? station.direction : 0)};
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid& below) override
    {
        std::vector<TStampPlace> places;
        for (const auto& station : MakeStations(contours, grid.header.SpacingX + grid.header.SpacingY)) places.push_back(PlaceAt(station));
        const auto unitProfile = [&](int shape) { return BuildShapeProfileTable(shape, 1, flat, 1 / (flat + 1)); };

        if (method == SculptDomes) return StampDomes(grid, places, unitProfile(ShapeLevelFirst + transition));
        if (method == SculptReliefs) {
            const auto placed = LoadPlacedRelief(ObjectFile(relief));
            return placed.empty() ? Refuse(GetProgramText(TextNoRelief)) : StampReliefs(grid, places, placed);
        }
        if (!StampCushions(grid, places, unitProfile(transition), asymmetryX, asymmetryY)) return false;
        return method == SculptCushions || SmoothReliefByMask(below, grid, {.transition = TransitionCubic, .radius = smoothingRadius});
    }

    TDependence Dependence() const override { return method == SculptSmoothing ? OnReliefBelow : OnItself; }
    bool HasPreview() const override { return false; }

    TObjectSummary Summary() override
    {
        return {Methods()[method].name.str() + ' ' + (method == SculptReliefs ? FileBaseName(relief) : "")};
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSculptingObject() { return std::make_unique<TSculptingObject>(); }
