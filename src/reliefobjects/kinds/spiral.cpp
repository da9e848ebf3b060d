// The spiral object: a profile winds around one point with even distances between its turns, and climbs or falls on its way.
#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kinds/centre_point.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/plane_geometry.h"

namespace {

constexpr int TextTooManyPoints = 4900;
constexpr double MostPoints = 1e6, LeastLength = 0.009, LeastAngleStep = 0.09, LeastCircle = 0.1;

enum TClosingCircles { NoCircle = 'N', OuterCircle = 'J', InnerCircle = 'E', BothCircles = 'K' };

struct TSpiral {
    float startRadius = 10, endRadius = 0, pitch = 1;      // the pitch lies between two turns
    float startAngle = 0, angleStep = 2;                   // degrees; a step below 0 turns clockwise
    float startZ = 0.1f, endZ = 4;
};

// None: it would have too many points. Empty: the values make no spiral.
std::optional<TVectorArray> BuildSpiralPath(const TSpiral& s, const TVectorRecord& centre, int circles)
{
    const double start = std::max(s.startRadius, 0.0f), end = std::max(s.endRadius, 0.0f), width = std::abs(end - start);
    const double pitch = std::abs(s.pitch), turnsPerStep = std::abs(s.angleStep) / 360.0;
    const double zPerTurn = width > 0 ? (s.endZ - s.startZ) * pitch / width : 0;
    const bool standsStill = width > 0 ? pitch <= LeastLength && std::abs(zPerTurn) <= LeastLength : start <= LeastLength;
    if (standsStill || std::abs(s.angleStep) <= LeastAngleStep) return TVectorArray();
    const double steps = width > 0 ? std::floor(width / (pitch * turnsPerStep) + 1e-4) : 0;
    if (steps > MostPoints) return {};

    TVectorArray path;
    double angle = s.startAngle * Degree;
    const auto append = [&](double radius, double z) {
        path.push_back({KindLine, float(centre.x + radius * std::cos(angle)), float(centre.y + radius * std::sin(angle)), float(z)});
    };
    const auto stepOn = [&](double radius, double z) {
        angle += s.angleStep * Degree;
        append(radius, z);
    };
    const auto circle = [&](int where, double radius, double z) {
        if ((circles != where && circles != BothCircles) || radius < LeastCircle) return;
        for (int i = 0; i * turnsPerStep <= 1; i++) stepOn(radius, z);
    };

    const bool inward = end < start;
    const double radiusStep = (inward ? -pitch : pitch) * turnsPerStep, zStep = zPerTurn * turnsPerStep;
    append(start, s.startZ);
    circle(inward ? OuterCircle : InnerCircle, start, s.startZ);
    for (int i = 0; i < steps; i++) stepOn(start + (i + 1) * radiusStep, s.startZ + i * zStep);
    circle(inward ? InnerCircle : OuterCircle, start + (steps + 1) * radiusStep, s.startZ + steps * zStep);
    path.insert(path.begin(), {KindContour, path.front().x, path.front().y, 0});
    return path;
}

void EditSpiralParameters(TSpiral& spiral)
{
    using T = TSpiral;
    const bool clockwise = spiral.angleStep < 0;           // it was mirrored
    EditSettings(spiral, 215, {
        {208, &T::startRadius, Row::Number(0, 10000)},
        {209, &T::endRadius, Row::Number(0, 10000)},
        {210, &T::pitch, Row::Number(0.1f, 100)},
        {211, &T::startAngle, Row::Number(-360, 360)},
        {2372, &T::angleStep, clockwise ? Row::Number(-30, -0.1f) : Row::Number(0.1f, 30)},
        {3470, &T::startZ, Row::Number(0, 100)},
        {3471, &T::endZ, Row::Number(0, 100)},
    });
}

struct TSpiralObject : TReliefObject {
    TSpiralObject() : TReliefObject(ObjectSpiral, CombineMax) {}

    std::string profile;
    TVectorRecord centre{KindPoint};
    TSpiral spiral;
    int circles = NoCircle;
    float baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        auto& s = spiral;
        float x = centre.x, y = centre.y;
        char letter = char(circles);
        line.File(profile);
        for (float* value : {&x, &y, &s.startRadius, &s.endRadius, &s.pitch, &s.startAngle, &s.angleStep, &s.startZ, &s.endZ}) line.Number(*value);
        line.Letter(letter);
        line.Number(baseHeight);
        line.Byte(combineMode);
        centre = {KindPoint, x, y, 0};
        circles = letter;
    }

    bool Begin() override
    {
        contours = ContourAtPlateCentre();
        centre = contours.back();
        return true;
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Point(TextCentre, centre).then([this] { contours = ContourAt(centre.x, centre.y); }),
            ObjectRow::Action(1410, "AbrSpirale", [this] { EditSpiralParameters(spiral); }),
            ObjectRow::Cycle(2950, "AbrKreise", circles, {{NoCircle, 101}, {OuterCircle, 3473}, {InnerCircle, 3472}, {BothCircles, 3474}}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const auto path = BuildSpiralPath(spiral, centre, circles);
        return path ? SweepPolylines(grid, {.profile = *table, .baseHeight = baseHeight}, *path) : Refuse(GetProgramText(TextTooManyPoints));
    }

    void Moved(const TPlaneMap& map) override
    {
        map.apply(centre);
        if (map.onlyMoves()) return;
        const double growth = std::sqrt(std::abs(map.xx * map.yy - map.xy * map.yx));
        for (float* length : {&spiral.startRadius, &spiral.endRadius, &spiral.pitch}) *length = float(*length * growth);
        spiral.startAngle = map.turned(spiral.startAngle);
        if (map.mirrors()) spiral.angleStep = -spiral.angleStep;
    }

    void DrawMarks() const override { DrawNumberedMarker(centre, ColorOfCentre, 0, baseHeight); }
    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSpiralObject() { return std::make_unique<TSpiralObject>(); }
