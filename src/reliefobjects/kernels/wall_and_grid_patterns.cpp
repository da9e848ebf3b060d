#include "reliefobjects/kernels/wall_and_grid_patterns.h"

#include <algorithm>
#include <cmath>

#include "store/curve_points.h"
#include "store/plane_geometry.h"

namespace {

constexpr double MostPoints = 4e6;
constexpr int CurveSteps = 10;

// Where a pattern is laid straight, so that it covers the box once it is turned.
struct TPatternArea {
    TPatternArea(const TExtentsRecord& box, float margin, float degrees)
        : centre{KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2}, angle(std::fmod(degrees, 360) * Degree)
    {
        const double boxWidth = double(box.max.x) - box.min.x + 2.0 * margin, boxHeight = double(box.max.y) - box.min.y + 2.0 * margin;
        const double cosine = std::abs(std::cos(angle)), sine = std::abs(std::sin(angle));
        width = boxWidth * cosine + boxHeight * sine;
        height = boxWidth * sine + boxHeight * cosine;
    }

    // To the right of its top left corner, and below it.
    TVectorRecord at(uint8_t kind, double right, double down, float z = 0) const
    {
        const TVectorRecord straight{kind, float(centre.x - width / 2 + right), float(centre.y + height / 2 - down), z};
        return angle == 0 ? straight : RotatePointAround(straight, centre, float(angle));
    }

    bool holds(double spacingX, double spacingY, int pointsEach) const
    {
        return width >= 0 && height >= 0 && (width / spacingX + 2) * (height / spacingY + 2) * pointsEach <= MostPoints;
    }

    TVectorRecord centre;
    double angle, width = 0, height = 0;
};

struct TStrandForm { double length, spacing, halfWidth; float weaveHeight; bool startsHigh; };

// A strand from the side: x runs along it, z is its height. For each crossing, where the strand arrives and where it leaves.
std::vector<TVectorArray> StrandCrossings(const TStrandForm& form, double reach)
{
    std::vector<TVectorArray> crossings;
    for (int i = 0; i * form.spacing <= form.length + reach; i++) {
        const double middle = i * form.spacing;
        const float z = (i % 2 == 0) == form.startsHigh ? form.weaveHeight : 0;
        auto& points = crossings.emplace_back(TVectorArray{{KindLine, float(i == 0 ? form.halfWidth : middle - form.halfWidth), 0, z}});
        if (i > 0 && form.halfWidth > 0 && middle + form.halfWidth < form.length) points.push_back({KindLine, float(middle + form.halfWidth), 0, z});
    }
    return crossings;
}

TVectorArray KinkedStrand(const TStrandForm& form)
{
    TVectorArray strand;
    for (const auto& points : StrandCrossings(form, form.halfWidth)) Append(strand, points);
    return strand;
}

// From the middle of one slope to that of the next, with the crossing between them as control points.
TVectorArray RoundedStrand(const TStrandForm& form)
{
    const auto crossings = StrandCrossings(form, form.spacing);
    TVectorArray strand = crossings.front();
    for (size_t i = 0; i + 1 < crossings.size(); i++) {
        const auto &leaving = crossings[i].back(), &arriving = crossings[i + 1].front();
        const TVectorRecord middle{KindLine, (leaving.x + arriving.x) / 2, 0, (leaving.z + arriving.z) / 2};
        if (i == 0) {
            strand.push_back(middle);
            continue;
        }
        TVectorArray controls{strand.back()};
        Append(controls, crossings[i]);
        controls.push_back(middle);
        BezierToPoints3D(strand, controls, CurveSteps);
    }
    strand.push_back(crossings.back().front());
    return strand;
}

}  // namespace

std::optional<TVectorArray> BrickWallPattern(const TExtentsRecord& box, const TBrickWall& wall)
{
    const double brick = std::max(wall.brickLength, LeastPatternSpacing), rowHeight = std::max(wall.rowHeight, LeastPatternSpacing);
    const TPatternArea area(box, 0, wall.angle);
    if (!area.holds(brick, rowHeight, 2)) return {};

    TVectorArray joints;
    for (int row = 0; row * rowHeight <= area.height; row++) {
        const double top = row * rowHeight, first = row % 2 ? brick / 2 : 0;
        joints.insert(joints.end(), {area.at(KindContour, 0, top), area.at(KindPoint, area.width, top)});
        for (double x = first; x == first || x <= area.width; x += brick)
            joints.insert(joints.end(), {area.at(KindContour, x, top), area.at(KindPoint, x, top + rowHeight)});
    }
    return joints;
}

std::optional<TVectorArray> WovenGridPattern(const TExtentsRecord& box, const TWovenGrid& grid)
{
    const float spacing = std::max(grid.spacing, LeastPatternSpacing), crossingWidth = std::max(grid.crossingWidth, 0.0f);
    const TPatternArea area(box, crossingWidth, grid.angle);
    if (!area.holds(spacing, spacing, grid.rounded ? 2 * CurveSteps : 4)) return {};

    TVectorArray strands;
    for (const bool level : {true, false}) {
        const double length = level ? area.width : area.height, across = level ? area.height : area.width;
        for (int i = 1; i * double(spacing) < across; i++) {
            const TStrandForm form{length, spacing, std::min(crossingWidth, spacing) / 2.0, grid.weaveHeight, (i % 2 == 0) == level};
            const auto place = [&](uint8_t kind, const TVectorRecord& point) {
                const double aside = i * double(spacing);
                return level ? area.at(kind, point.x, aside, point.z) : area.at(kind, aside, point.x, point.z);
            };
            const auto strand = grid.rounded ? RoundedStrand(form) : KinkedStrand(form);
            strands.push_back(place(KindContour, {KindContour, strand.front().x}));
            for (const auto& point : strand) strands.push_back(place(KindLine, point));
        }
    }
    return strands;
}
