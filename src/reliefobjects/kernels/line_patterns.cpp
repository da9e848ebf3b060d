#include "reliefobjects/kernels/line_patterns.h"

#include <algorithm>
#include <cmath>

namespace {

enum TLineForm { NoLines, StraightLines, WavyLines, RaisedLines };
constexpr struct { TLineForm rows, columns; } LinePatterns[LinePatternCount] = {
    {StraightLines, NoLines},     {NoLines, StraightLines}, {StraightLines, StraightLines},
    {WavyLines, NoLines},         {NoLines, WavyLines},     {WavyLines, WavyLines},
    {RaisedLines, StraightLines}, {StraightLines, RaisedLines},
};

struct TPlace { double x, y; };

class TLinePattern {
public:
    TLinePattern(const TExtentsRecord& area, const TPatternLattice& values, float raisedBy)
        : walk(area, values), lattice(values), dx(values.spacingX), dy(values.spacingY), raise(raisedBy), waveStep(dx) {}

    void addRows(TLineForm form)
    {
        double step = dy, y = walk.top - dy / 2 + lattice.offsetY;
        do {
            const double at = y + walk.scatter(dy, lattice.growthY), end = walk.right + std::min(waveStep, MostOverrun);
            if (form == WavyLines) addWavyRow(at, end);
            else addLine(form, {walk.left, at}, {end, at});
            y -= step;
            step = walk.grownIfRegular(step, lattice.growthY);
        } while (y >= walk.bottom - dy && !walk.isFull());
    }

    void addColumns(TLineForm form)
    {
        double step = dx, x = walk.left + dx / 2 + lattice.offsetX;
        do {
            const double at = x + walk.scatter(dx, lattice.growthX);
            if (form == WavyLines) addWavyColumn(at);
            else addLine(form, {at, walk.top}, {at, walk.bottom});
            x += step;
            step = walk.grownIfRegular(step, lattice.growthX);
        } while (x <= walk.right + dx && !walk.isFull());
    }

    TPatternPoints turnedPoints() { return walk.turnedPoints(); }

private:
    void addLine(TLineForm form, TPlace from, TPlace to)
    {
        const bool raised = form == RaisedLines;
        walk.add(raised ? KindPenUp : KindContour, from.x, from.y, raised ? raise : 0);
        walk.add(raised ? KindLine : KindPoint, to.x, to.y, raised ? raise : 0);
    }

    // A parabola, whose control point lies aside of the middle.
    void addHalfWave(TPlace from, TPlace to, TPlace aside)
    {
        constexpr int steps = 10;
        for (int i = 1; i <= steps; i++) {
            const double t = double(i) / steps, swing = 2 * t * (1 - t);
            walk.add(KindPoint, std::lerp(from.x, to.x, t) + swing * aside.x, std::lerp(from.y, to.y, t) + swing * aside.y);
        }
    }

    void addWavyRow(double y, double end)
    {
        double x = walk.left;
        walk.add(KindContour, x, y);
        waveStep = dx;
        do {
            const double middle = x + waveStep;
            waveStep = walk.nextStep(waveStep, dx, lattice.growthX);
            addHalfWave({x, y}, {middle, y}, {0, dy / 2});
            x = middle + waveStep;
            addHalfWave({middle, y}, {x, y}, {0, -dy / 2});
        } while (x <= end && !walk.isFull());
    }

    void addWavyColumn(double x)
    {
        double y = walk.top;
        walk.add(KindContour, x, y);
        do {
            walk.nextRandom();                // these waves don't vary, but where the later columns lie depends on the draw
            addHalfWave({x, y}, {x, y - dy}, {dx / 2, 0});
            addHalfWave({x, y - dy}, {x, y - 2 * dy}, {-dx / 2, 0});
            y -= 2 * dy;
        } while (y >= walk.bottom && !walk.isFull());
    }

    TLatticeWalk walk;
    TPatternLattice lattice;
    float dx, dy, raise;
    double waveStep;                          // the last half wave of a row; the next row runs on by that much
};

}  // namespace

TPatternPoints BuildLinePattern(int kind, const TExtentsRecord& area, const TPatternLattice& lattice, float raise)
{
    if (kind < 1 || kind > LinePatternCount) return TVectorArray();
    const auto [rows, columns] = LinePatterns[kind - 1];
    TLinePattern pattern(area, lattice, raise);
    if (rows != NoLines) pattern.addRows(rows);
    if (columns != NoLines) pattern.addColumns(columns);
    return pattern.turnedPoints();
}
