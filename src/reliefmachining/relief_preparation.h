// What every command that machines a relief begins and ends with: the relief at a resolution that suits the tool and
// raised by its shape, and the finished paths in their layer.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "relief/tool_compensation.h"
#include "services/tool_record.h"

// The current relief with its range made true. No cells: there is none, or it doesn't suit the projection; the user was told.
TReliefGrid LoadReliefToMachine();
TReliefGrid LoadReliefFromItsTop();           // for what pays no heed to the projection

// The highest cell of each block, in the block's middle: the coarse relief never lies below the fine one.
TReliefGrid ReduceReliefGrid(const TReliefGrid& workGrid, int columnsInBlock, int rowsInBlock);
TReliefGrid ReduceReliefResolution(const TReliefGrid& workGrid, float cellSize);      // about 600 cells stay on each side

// Keeps it clear of what lies between cells, and of all that a coarse one stands for.
TToolShape EnlargeToolByCell(TToolShape tool, const TReliefGrid& relief, const TReliefGrid& reduced);
TReliefGrid CompensatedRelief(const TReliefGrid& workGrid, const TToolShape& tool);   // no cells: stopped by the user

inline float ToolWidth(const TToolRecord& tool) { return tool.FrS + tool.FrK; }
inline float ToolPercentDistance(const TToolRecord& tool, float percent) { return ToolWidth(tool) * percent / 100; }
bool PathDistanceUsable(float distance, const TReliefHeader& header);                 // else the user is told

TVectorArray FlatContours(const TVectorArray& records);                               // as a boundary: each shape of a group by itself

// Paths without a point leave no file.
bool WriteReliefPathLayer(int layer, const TToolRecord& tool, std::span<const TVectorRecord> paths);
void ShowReliefPaths(const TVectorArray& paths);
void BeginReliefMachining();                          // the old paths go; undo brings them back
void EndReliefMachining(bool done, float depth);      // notes that there are paths and tells the time, or removes what there is of them
void StoreMachinedDepth(float depth);
void ShowPlateWithRelief();
