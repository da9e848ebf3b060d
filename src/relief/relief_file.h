// Relief files by their headers: fill one, read and write it, and find the cell of a place and the place of a cell.
// Rows count from the lowest y here, as in work grids; a file holds them the other way round. What fails is in ErrorCode.
#pragma once
#include <algorithm>
#include <cmath>
#include <string_view>

#include "services/drawing_state.h"
#include "services/relief_header.h"

constexpr int16_t EmptyCell = -32767;
constexpr float EmptyFloatCell = -9999.999f;              // and everything below it
constexpr int LowestRaw = -32766, HighestRaw = 32767;     // of a cell that is set
constexpr int MostCellsOfSide = 32768;

enum TReliefErrorCode { ErrorReliefExtension = 1020, ErrorReliefMemory = 1080 };

struct TReliefShape {
    int rows = 0, columns = 0;
    int rawMin = 0, rawMax = 0;
    float spacingX = 1, spacingY = 1, zFactor = 1;
    float originX = 0, originY = 0, zOffset = 0;
    std::string_view name = {};
};
TReliefHeader InitReliefHeader(const TReliefShape& shape);
void SetRawRange(TReliefHeader& header, int lowest, int highest);        // and the millimetres that go with it
bool SameCells(const TReliefHeader& a, const TReliefHeader& b);          // counts, spacings, origin and height scale
float ZStepForDepth(float depth);                                        // a z factor with which that depth fits into the cells

TReliefHeader ReadReliefHeader(std::string_view file);                   // repaired; a missing or empty file has no cells, and is no error
TReliefHeader ReadCurrentReliefHeader();
bool WriteReliefHeaderTo(std::string_view file, const TReliefHeader& header);       // the cells stay
bool ReliefFileHasData(std::string_view file);
bool RequireRelief();                                     // tells the user when there is none
bool IsSaneReliefHeader(const TReliefHeader& header);     // within ten metres, and one metre of height
void CheckReliefFileSanity();                             // sets a damaged current relief aside, and says so

// --- cells and places ---
constexpr bool IsEmptyCell(int16_t cell) { return cell <= EmptyCell; }
constexpr bool IsEmptyCell(float cell) { return cell <= EmptyFloatCell; }

inline int NearestWithin(double value, int low, int high)                // halves to even; what isn't a number gives low
{
    return value > low ? int(std::nearbyint(std::min(value, double(high)))) : low;
}
inline int16_t CellOfRaw(double raw) { return int16_t(NearestWithin(raw, LowestRaw, HighestRaw)); }      // never an empty one
inline int16_t RawOfHeight(const TReliefHeader& h, double z) { return CellOfRaw((z - h.ZOffset) / h.ZFactor); }
inline float HeightOfRaw(const TReliefHeader& h, double raw) { return float(raw * h.ZFactor + h.ZOffset); }

inline double XOfColumn(const TReliefHeader& h, double column) { return h.OriginX + column * h.SpacingX; }
inline double YOfRow(const TReliefHeader& h, double row) { return h.OriginY + row * h.SpacingY; }
// The nearest ones, held inside the grid.
inline int GridColumnOfX(const TReliefHeader& h, double x) { return NearestWithin((x - h.OriginX) / h.SpacingX, 0, std::max(h.Columns - 1, 0)); }
inline int GridRowOfY(const TReliefHeader& h, double y) { return NearestWithin((y - h.OriginY) / h.SpacingY, 0, std::max(h.Rows - 1, 0)); }
inline float SnapXToGridColumn(const TReliefHeader& h, double x) { return float(XOfColumn(h, GridColumnOfX(h, x))); }
inline float SnapYToGridRow(const TReliefHeader& h, double y) { return float(YOfRow(h, GridRowOfY(h, y))); }
