#include "relief/combining.h"

#include "services/file_handles.h"
#include "tools/object_properties.h"

constinit int64_t SnapshotReserve = 0;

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

bool RoomForSnapshot()
{
    constexpr int64_t keptFree = 500 << 20;
    return SnapshotReserve <= 0 || FreeDiskBytes(DataFolder) - keptFree >= SnapshotReserve;
}

bool CombineIntoRelief(const TReliefGrid& grid, int mode)
{
    auto relief = LoadReliefGridAsWork(ReliefFileName);
    if (relief.empty() || relief.rows() != grid.rows() || relief.columns() != grid.columns()) return false;
    CombineGrids(relief, grid, mode);
    return SaveWorkGrid(relief, ReliefFileName);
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

bool FinishReliefGrid(const TReliefGrid& grid, int mode, bool snapshot)
{
    if (snapshot) DeleteFileIfThere(ObjectSnapshotFile);
    if (ErrorCode > 0 || !CombineIntoRelief(grid, mode)) return false;
    if (snapshot && RoomForSnapshot()) SaveReliefGrid(grid, ObjectSnapshotFile, false);
    return true;
}

bool FinishReliefGrid(const TFloatReliefGrid& grid, int mode, bool snapshot)
{
    const auto relief = ReadCurrentReliefHeader();
    return FinishReliefGrid(ToInt16Grid(grid, relief.ZFactor, relief.ZOffset), mode, snapshot);
}

bool LoadReliefLayer(int objectNumber, int mode)
{
    DeleteFileIfThere(ObjectSnapshotFile);
    if (objectNumber <= 0) return false;
    const auto file = ReliefObjectBackupName(objectNumber);
    const auto header = ReadReliefHeader(file);
    const auto whole = int64_t(sizeof header + size_t(header.Rows) * header.Columns * sizeof(int16_t));
    if (!SameCells(header, ReadCurrentReliefHeader()) || FileByteSize(file) != whole) return false;
    return CombineIntoRelief(LoadReliefGrid(file), mode);
}
