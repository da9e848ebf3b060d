#include "text/scales/scale_ticks.h"

#include <algorithm>
#include <cmath>

#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "text/text_layout.h"

namespace {

constexpr size_t MostTicks = 200000;

struct TTick {
    double position;                          // along the scale: millimetres, or degrees
    TScaleLevel level;
    bool labelled;
};

// Empty: too many.
std::vector<TTick> LinearTicks(const TScaleSettings& settings, double length)
{
    struct TRunningLevel {
        TScaleLevel level;
        double passed = 1;
        double Next() const { return passed * level.Step; }
    };
    std::vector<TRunningLevel> levels;
    double samePlace = 0.05;
    for (const auto& level : settings.Levels) {
        if (level.Step <= 0) continue;
        levels.push_back({level});
        samePlace = std::min(samePlace, 0.4 * level.Step);
    }
    const double end = length + std::min(length * 1e-6, samePlace);       // steps such as 0.1 aren't exact
    std::vector<TTick> ticks{{0, settings.Levels[0], IsLabelled(settings.Levels[0])}};
    while (ticks.size() <= MostTicks) {
        std::erase_if(levels, [=](const auto& running) { return running.Next() > end; });
        if (levels.empty()) return ticks;
        const double nearest = std::ranges::min(levels, {}, &TRunningLevel::Next).Next();
        const size_t before = ticks.size();
        for (auto& running : levels) {
            if (running.Next() > nearest + samePlace) continue;
            if (ticks.size() == before) ticks.push_back({running.Next(), running.level, false});
            ticks.back().labelled |= IsLabelled(running.level);
            running.passed++;
        }
    }
    return {};
}

// From half the length before the origin to half the length behind it, the levels in turn.
std::vector<TTick> ArcSineTicks(const TScaleSettings& settings, double length)
{
    const auto levels = std::ranges::find_if(settings.Levels, [](const auto& level) { return level.Step <= 0; }) - settings.Levels;
    const int count = settings.AsinCount;
    std::vector<TTick> ticks;
    for (int e = -count; e <= count; e++) {
        const auto& level = settings.Levels[std::abs(e) % levels];
        ticks.push_back({std::asin(double(e) / count) / Pi * length, level, IsLabelled(level)});
    }
    return ticks;
}

std::vector<TTick> TicksOf(const TScaleSettings& settings)
{
    const bool circular = settings.ScaleKind == CircularScale;
    if (settings.Division == DivisionArcSine) return ArcSineTicks(settings, circular ? 180 : -settings.Length);
    if (!circular) return LinearTicks(settings, settings.Length);
    constexpr double fullTurn = 360, sameAngle = 0.001;
    const double sweep = settings.StartAngle - settings.EndAngle;
    auto ticks = LinearTicks(settings, sweep < 0 ? std::fmod(sweep, fullTurn) + fullTurn : std::min(sweep, fullTurn));
    if (!ticks.empty() && ticks.back().position > fullTurn - sameAngle) ticks.pop_back();      // there the first one stands
    return ticks;
}

// A tick stands upright at its foot, and is then turned about the scale's origin.
struct TTickPlace {
    double footX, footY, angle;               // from the origin; radians
    TVectorRecord2D origin;

    TVectorRecord operator()(uint8_t kind, double across, double along) const
    {
        const double x = footX + across, y = footY + along, cosine = std::cos(angle), sine = std::sin(angle);
        return {kind, float(origin.x + x * cosine - y * sine), float(origin.y + x * sine + y * cosine)};
    }
};

TTickPlace PlaceOf(const TScaleSettings& settings, const TTick& tick)
{
    const TVectorRecord2D origin{KindPoint, settings.OriginX, settings.OriginY};
    if (settings.ScaleKind == CircularScale) return {0, settings.Radius, (settings.StartAngle - tick.position - 90) * Degree, origin};
    return {tick.position, 0, settings.Angle * Degree, origin};
}

void AppendTick(TVectorArray& records, const TScaleLevel& level, char side, const TTickPlace& place)
{
    for (const auto& point : TickShape(level)) {
        const float along = side == 'I' || side == 'U' ? -point.y : side == 'Z' ? point.y - level.TickLength / 2 : point.y;
        records.push_back(place(point.kind, point.x, along));
    }
}

void PlaceLabel(TTextLineRecord& line, const TScaleSettings& settings, const TTickPlace& place)
{
    constexpr uint8_t centred = 'Z', topCentre = 218, middleLeft = 140, middleRight = 146;
    const auto point = place(KindPoint, 0, settings.TextDistance);
    const bool turned = settings.TextDirection != 'N', onArc = settings.TextPlacement == 'K' && settings.ScaleKind == CircularScale;
    const double tickAngle = place.angle / Degree, half = turned ? 180 : 0;
    const auto set = [&](double angle, uint8_t alignment) {
        line.angle = float(std::fmod(angle, 360));
        line.alignment = alignment;
    };
    line.x = point.x;
    line.y = point.y;
    line.lineSpacing = float(place.angle);    // labels have no use for it, and files keep the tick's angle there
    line.radius = onArc ? settings.Radius + settings.TextDistance : 0;
    line.side = onArc ? 'N' : 'P';
    switch (settings.TextPlacement) {
    case 'V': return set(90 - half, centred);
    case 'K': return set(tickAngle, centred);
    case 'Z': case 'T': return set(tickAngle + half, turned ? topCentre : centred);
    case 'S': return set(tickAngle + 90 + half, turned ? middleRight : middleLeft);
    default: return set(half, centred);
    }
}

// A label that doesn't turn with its tick touches its place with the edge that faces the tick.
void PushLabelOffTick(TTextLineRecord& line, const TTextFrame& frame, float textDistance)
{
    const auto corner = [&](int i) { return TVectorRecord{KindPoint, frame.corners[i % 4].x, frame.corners[i % 4].y}; };
    const auto centre = MidpointRecord(corner(0), corner(2));
    const float reach = std::copysign(PointDistance(corner(0), corner(2)) + PointDistance(corner(1), corner(3)), textDistance), angle = line.lineSpacing;
    const TVectorRecord towardsTick{KindPoint, centre.x + reach * std::sin(angle), centre.y - reach * std::cos(angle)};
    for (int i = 0; i < 4; i++) {
        const auto edge = IntersectSegments(centre, towardsTick, corner(i), corner(i + 1));
        if (!edge) continue;
        line.x = 2 * line.x - edge->x;
        line.y = 2 * line.y - edge->y;
        return;
    }
}

}  // namespace

bool IsLabelled(const TScaleLevel& level) { return std::string_view("JjYy").find(level.Labelled) != std::string_view::npos; }

TVectorArray TickShape(const TScaleLevel& level)
{
    const float half = level.TickWidth / 2, length = level.TickLength;
    switch (level.TickStyle) {
    case TickLine: return {{KindContour, 0, 0}, {KindPoint, 0, length}};
    case TickRectangle: return {{KindContour, -half, 0}, {KindPoint, half, 0}, {KindPoint, half, length}, {KindPoint, -half, length}, {KindPoint, -half, 0}};
    case TickPointedAtEnd: return {{KindContour, -half, 0}, {KindPoint, half, 0}, {KindPoint, 0, length}, {KindPoint, -half, 0}};
    case TickPointedAtFoot: return {{KindContour, 0, 0}, {KindPoint, half, length}, {KindPoint, -half, length}, {KindPoint, 0, 0}};
    case TickEllipse: {
        const TVectorRecord start{KindContour, half, length / 2};
        TVectorArray ellipse{start};
        ArcToPoints(ellipse, start, half, length / 2, 0, 2 * Pi);
        if (ellipse.size() > 1) ellipse.pop_back();
        ellipse.push_back({KindPoint, start.x, start.y});
        return ellipse;
    }
    default: return {};
    }
}

std::optional<TVectorArray> ScaleTicks(TScale& scale)
{
    const auto& settings = scale.settings;
    TVectorArray records;
    scale.labelCount = 0;
    if (settings.Levels[0].Step <= 0 || (settings.Division == DivisionArcSine && settings.AsinCount <= 0)) return records;
    const auto ticks = TicksOf(settings);
    if (ticks.empty()) return {};
    for (const auto& tick : ticks) {
        const auto place = PlaceOf(settings, tick);
        AppendTick(records, tick.level, settings.ScaleKind == CircularScale ? settings.CircularTickSide : settings.StraightTickSide, place);
        if (tick.labelled && scale.labelCount < scale.labels.size()) PlaceLabel(scale.labels[scale.labelCount++], settings, place);
    }
    return records;
}

TTextSlot LayoutScaleLabel(const TScale& scale, size_t label)
{
    auto line = scale.labels[label];
    auto frame = LayoutTextLine(scale.textSettings, line);
    if (scale.settings.TextPlacement == 'H' || scale.settings.TextPlacement == 'V') {
        PushLabelOffTick(line, frame, scale.settings.TextDistance);
        frame = LayoutTextLine(scale.textSettings, line);
    }
    return {line, frame};
}

bool AppendScaleLabels(const TScale& scale, TVectorArray& records)
{
    for (size_t i = 0; i < scale.labelCount; i++) {
        const auto [line, frame] = LayoutScaleLabel(scale, i);
        if (!WriteTextLineVectors(scale.textSettings, line, frame, records)) return false;
    }
    return true;
}
