// A relief in another size, mirrored, cropped, cut to a slab or with a margin.
#pragma once
#include <optional>
#include "relief/relief_grid.h"

enum TReliefScaling : char { ScaleToSize = 'M', ScaleByPercent = 'S' };
struct TReliefSize { float x = 1, y = 1, z = 1; };        // millimetres over all, or percent
float ScaleReliefHeader(TReliefHeader& header, TReliefScaling kind, TReliefSize size);  // returns new height / old height
bool ScaleActiveRelief(TReliefScaling kind, TReliefSize size);
std::optional<TReliefSize> AskReliefSize(TReliefScaling kind, const TExtents3D& box);      // of a relief that has this box
bool ScaleReliefCommand(TReliefScaling kind);                 // asks, scales and redraws

enum TReliefMirror { MirrorReliefX = 1, MirrorReliefY = 2, InvertRelief = 3, MirrorReliefXAndInvert = 4 };
void MirrorGrid(TReliefGrid& grid, TReliefMirror mode);   // empty cells stay empty
void RotateGrid(TReliefGrid& workGrid, bool counterClockwise);           // by a quarter; the lower left corner stays

struct TCellRectangle { int firstColumn = 0, firstRow = 0, lastColumn = 0, lastRow = 0; };       // held inside the grid
TCellRectangle CellsOfBox(const TReliefHeader& header, const TExtentsRecord& box);  // rows from the bottom
TReliefGrid CropGrid(const TReliefGrid& workGrid, TCellRectangle cells);            // cells and their places stay as they are

void ExtractGridSlab(TReliefGrid& grid, int lowRaw, int highRaw, bool markBelow);   // 0 to high - low; marked cells are -1

// Whole cells on every side, at least one; the relief stays where it is. The level is in millimetres without the z offset,
// from the relief's top while the projection is on.
struct TReliefMargin { float width = 0, level = 0; bool repeatsEdge = false; };
TReliefGrid ExtendGridMargin(const TReliefGrid& grid, const TReliefMargin& margin);
