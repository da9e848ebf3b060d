// Drawn lines that have a tool path among those that go out: cut too, they would take the cutter's radius off the part.
#pragma once
#include <memory>
#include <span>
#include <vector>

#include "services/vector_records.h"
#include "store/line_grid.h"

class TMilledLines {
public:
    explicit TMilledLines(std::span<const TVectorArray> layers, const TVectorArray& others = {});      // others count as milled, too
    bool hold(std::span<const TVectorRecord> drawn) const;
    TVectorArray without(const TVectorArray& layer) const;           // what is left of it to be milled

private:
    void add(const TVectorRecord& from, const TVectorRecord& to, float radius);
    void addContours(TVectorArray contours);
    bool reach(double x, double y, double acrossX, double acrossY) const;

    std::vector<TPlaneLine> lines;            // the contours that paths were made from, and ways
    std::vector<float> radii;                 // of the cutter on each
    float widest = 0;
    std::unique_ptr<TLineGrid> grid;
};
