#include "relief/combining.h"

namespace {

// Where the grid is set, the rule says what a set cell of the relief becomes, and what an empty one does.
template <class TRule>
void Combine(TReliefGrid& relief, const TReliefGrid& grid, TRule rule, int emptyTakes)
{
    for (size_t i = 0; i < relief.cells.size(); i++) {
        int16_t& c = relief.cells[i];
        const int g = grid.cells[i];
        if (IsEmptyCell(grid.cells[i])) continue;
        if (!IsEmptyCell(c)) c = int16_t(std::clamp<int>(rule(c, g), LowestRaw, HighestRaw));
        else if (emptyTakes != 0) c = int16_t(std::max(emptyTakes * g, LowestRaw));
    }
}

}  // namespace

void CombineGrids(TReliefGrid& relief, const TReliefGrid& grid, int mode)
{
    constexpr int staysEmpty = 0, takesIt = 1, takesItsNegative = -1;
    mode &= ~CombineInactive;
    switch (mode) {
    case CombineCopy: return Combine(relief, grid, [](int, int g) { return g; }, takesIt);
    case CombineMax: return Combine(relief, grid, [](int c, int g) { return std::max(c, g); }, takesIt);
    case CombineMin: return Combine(relief, grid, [](int c, int g) { return std::min(c, g); }, takesIt);
    case CombineAdd: return Combine(relief, grid, [](int c, int g) { return c + g; }, takesIt);
    case CombineSubtract: return Combine(relief, grid, [](int c, int g) { return c - g; }, staysEmpty);
    case CombineInverse: return Combine(relief, grid, [](int c, int g) { return g - c; }, staysEmpty);
    case CombineScale: return Combine(relief, grid, [&](int c, int g) { return CellOfRaw(c * double(HeightOfRaw(grid.header, g))); }, staysEmpty);
    case CombinePressIn: return Combine(relief, grid, [](int c, int g) { return std::min(c, -g); }, takesItsNegative);
    }
    if (mode < CombineClear) return;
    for (size_t i = 0; i < relief.cells.size(); i++)
        relief.cells[i] = std::min(relief.cells[i], IsEmptyCell(grid.cells[i]) ? int16_t(0) : grid.cells[i]);
}
