// A relief divided into rectangles of which each can be shown by one simple surface: few where it is plain, many where it
// has detail. The grids here have the order of a file, row 0 at the highest y.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "relief/relief_grid.h"

struct TGridRectangle {                       // its corners are cells
    int left, top, right, bottom;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
};

struct TSubdivisionRule {
    int blockWidth, blockHeight;
    std::function<bool(const TGridRectangle&)> fits;
    int smallest = 1;                         // one whose sides are no longer is taken without asking
    int facesOfRectangle = 1;                 // for the count that shows meanwhile
};
std::optional<std::vector<TGridRectangle>> SubdivideGrid(const TReliefGrid& grid, const TSubdivisionRule& rule);      // nothing: stopped by the user
std::string FaceCountText(size_t count);

inline TVectorRecord PointOfNode(const TReliefHeader& header, double column, double row, double raw)
{
    return {KindLine, float(XOfColumn(header, column)), float(YOfRow(header, header.Rows - 1 - row)), HeightOfRaw(header, raw)};
}
inline int BlockSideOf(int cells) { return (cells + 5) / 6; }     // the division begins with six blocks along a side
