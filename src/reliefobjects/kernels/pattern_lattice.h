// The places at which a pattern repeats over an area: rows from the top down, columns from the left, and all of it turned
// about the area's centre. The same values always give the same places, at random too.
#pragma once
#include <cstddef>
#include <cstdint>
#include <optional>

#include "reliefobjects/kernels/random_numbers.h"
#include "services/vector_records.h"

struct TPatternLattice {                      // millimetres
    float spacingX = 10, spacingY = 10;       // above 0
    float growthX = 1, growthY = 1;           // from 1: of each step over the one before; with a seed, how much they vary
    float offsetX = 0, offsetY = 0;
    int seed = 0;                             // 0: regular
    float degrees = 0;

    float radians() const;
};

constexpr size_t MostPatternPoints = 4'000'000;
using TPatternPoints = std::optional<TVectorArray>;        // none: they would be more than that

// Early: it begins a row higher and a column further left, for motifs that reach into their neighbours.
TPatternPoints BuildPatternPointLattice(const TExtentsRecord& area, const TPatternLattice& lattice, bool early = false);
// For reliefs as motifs. Its offsets wrap around, and only a negative seed scatters it.
TPatternPoints BuildReliefSymbolLattice(const TExtentsRecord& area, const TPatternLattice& lattice);

// --- for those who lay out other things along a lattice ---
class TLatticeWalk {
public:
    TLatticeWalk(const TExtentsRecord& area, const TPatternLattice& lattice);

    double left, bottom, right, top;          // before it is turned: large enough to cover the area afterwards
    TVectorArray points;

    bool isFull() const { return points.size() > MostPatternPoints; }
    void add(uint8_t kind, double x, double y, float z = 0) { points.push_back({kind, float(x), float(y), z}); }
    TPatternPoints turnedPoints();

    double nextRandom() { return random.next(); }
    double scatter(float spacing, float growth);           // 0 in a regular lattice
    double nextStep(double step, float spacing, float growth);
    double grownIfRegular(double step, float growth) const { return regular ? step * growth : step; }

private:
    bool regular;
    TRandomNumbers random;
    float angle;
};

// How far a row may run on behind the area. Steps that grow would take it to infinity, and no motif is that large.
constexpr double MostOverrun = 1000;
