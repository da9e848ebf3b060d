#include "reliefobjects/kernels/pattern_lattice.h"

#include <algorithm>
#include <cmath>

#include "store/plane_geometry.h"

float TPatternLattice::radians() const { return Radians(degrees); }

TLatticeWalk::TLatticeWalk(const TExtentsRecord& area, const TPatternLattice& lattice)
    : left(area.min.x), bottom(area.min.y), right(area.max.x), top(area.max.y),
      regular(lattice.seed == 0), random(std::abs(lattice.seed)), angle(lattice.radians())
{
    if (angle == 0) return;
    const double margin = lattice.spacingX + lattice.spacingY, x = (left + right) / 2, y = (bottom + top) / 2;
    const double halfX = x - left + margin, halfY = y - bottom + margin;
    const double cosine = std::abs(std::cos(angle)), sine = std::abs(std::sin(angle));
    left = x - halfX * cosine - halfY * sine;
    right = 2 * x - left;
    bottom = y - halfX * sine - halfY * cosine;
    top = 2 * y - bottom;
}

TPatternPoints TLatticeWalk::turnedPoints()
{
    if (isFull()) return {};
    const TVectorRecord centre{KindPoint, float((left + right) / 2), float((bottom + top) / 2), 0};
    if (angle != 0)
        for (auto& point : points) point = RotatePointAround(point, centre, angle);
    return std::move(points);
}

double TLatticeWalk::scatter(float spacing, float growth) { return regular ? 0 : (nextRandom() - 0.5) * (1 - growth) * spacing; }

double TLatticeWalk::nextStep(double step, float spacing, float growth) { return regular ? step * growth : spacing + scatter(spacing, growth); }

TPatternPoints BuildPatternPointLattice(const TExtentsRecord& area, const TPatternLattice& lattice, bool early)
{
    TLatticeWalk walk(area, lattice);
    const float dx = lattice.spacingX, dy = lattice.spacingY;
    double stepX = dx, stepY = dy, y = walk.top + (early ? dy : -dy) / 2 + lattice.offsetY;
    do {
        const double rowEnd = walk.right + std::min(stepX, MostOverrun);
        double x = walk.left + (early ? -dx : dx) / 2 + lattice.offsetX;
        stepX = dx;
        do {
            const double lift = walk.scatter(dy, lattice.growthY);
            walk.add(KindPoint, x, lattice.seed == 0 ? y : y + dy + lift);
            stepX = walk.nextStep(stepX, dx, lattice.growthX);
            x += stepX;
        } while (x <= rowEnd && !walk.isFull());
        y -= stepY;
        stepY = walk.grownIfRegular(stepY, lattice.growthY);
    } while (y >= walk.bottom - dy && !walk.isFull());
    return walk.turnedPoints();
}

static float WrappedOffset(float offset, float spacing)
{
    const float within = std::clamp(offset, -spacing, spacing);
    return within > 0 ? within - spacing : within;
}

TPatternPoints BuildReliefSymbolLattice(const TExtentsRecord& area, const TPatternLattice& lattice)
{
    TLatticeWalk walk(area, lattice);
    const float dx = lattice.spacingX, dy = lattice.spacingY;
    const bool scattered = lattice.seed < 0;
    const auto randomStep = [&] { return (walk.nextRandom() + 0.5) * dx; };
    double stepY = dy, y = walk.top - dy / 2 - WrappedOffset(lattice.offsetY, dy);
    do {
        double stepX = scattered ? randomStep() : dx;
        double x = walk.left + stepX / 2 + WrappedOffset(lattice.offsetX, dx);
        do {
            walk.add(KindPoint, x, scattered ? y + (walk.nextRandom() - 0.5) * dy : y);
            if (scattered) stepX = randomStep();
            x += stepX;
            if (!scattered) stepX *= lattice.growthX;
        } while (x <= walk.right + std::min(stepX, MostOverrun) && !walk.isFull());
        y -= stepY;
        if (!scattered) stepY *= lattice.growthY;
    } while (y >= walk.bottom - std::min(stepY, MostOverrun) && !walk.isFull());
    return walk.turnedPoints();
}
