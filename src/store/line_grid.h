// Finds the lines that pass near a place, however many there are: a grid whose cells know the lines in them.
#pragma once
#include <algorithm>
#include <optional>
#include <span>
#include <vector>

struct TPlaneLine { double x1, y1, x2, y2; };

struct TLineCrossing { double onFirst, onSecond; };            // 0 at a line's start, 1 at its end; beyond them outside of it
std::optional<TLineCrossing> CrossingOf(const TPlaneLine& first, const TPlaneLine& second);     // none: they are parallel

class TLineGrid {
public:
    explicit TLineGrid(std::span<const TPlaneLine> lines);
    int cellCount() const { return columns * rows; }
    int cellAt(double x, double y) const;
    std::span<const int> linesIn(int cell) const { return {entries.data() + firsts[cell], entries.data() + firsts[cell + 1]}; }

    // Calls visit(cell) for the cells that the line runs through, until one answers true.
    template <class TVisit>
    bool visitCells(const TPlaneLine& line, TVisit visit) const
    {
        const double margin = size * 1e-6;                     // a crossing on a border belongs to either side
        const double low = std::min(line.y1, line.y2), high = std::max(line.y1, line.y2);
        for (int r = row(low - margin); r <= row(high + margin); r++) {
            // What the line covers between the borders of this row.
            const double from = std::max(low, bottom + r * size - margin), to = std::min(high, bottom + (r + 1) * size + margin);
            const double x1 = xAt(line, from), x2 = xAt(line, to);
            const int last = column((high > low ? std::max(x1, x2) : std::max(line.x1, line.x2)) + margin);
            for (int c = column((high > low ? std::min(x1, x2) : std::min(line.x1, line.x2)) - margin); c <= last; c++)
                if (visit(r * columns + c)) return true;
        }
        return false;
    }

private:
    int column(double x) const;
    int row(double y) const;
    static double xAt(const TPlaneLine& line, double y)
    {
        if (line.y1 == line.y2) return line.x1;
        return line.x1 + std::clamp((y - line.y1) / (line.y2 - line.y1), 0.0, 1.0) * (line.x2 - line.x1);
    }

    double left = 0, bottom = 0, size = 1;                     // of a cell
    int columns = 1, rows = 1;
    std::vector<int> firsts, entries;                          // a cell's lines begin at firsts[cell]
};
