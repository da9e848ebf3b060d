// A relief raised by the shape of a tool: a tip that follows the result touches the relief and never cuts into it.
#pragma once
#include <optional>

#include "relief/relief_grid.h"
#include "services/tool_record.h"

struct TToolShape {                           // millimetres and degrees, as in TToolRecord
    float FrS = 0, FWi = 0, FrK = 0, SnR = 0;
};
inline TToolShape ShapeOfTool(const TToolRecord& tool) { return {tool.FrS, tool.FWi, tool.FrK, tool.SnR}; }
double ToolKernelRadius(const TToolShape& tool, double height);          // how far from its axis the tool reaches at that height
std::optional<double> ToolProfileHeight(const TToolShape& tool, double radius);     // above the tip; none beside the tool
void SetToolShapeName(TReliefHeader& header, const TToolShape& tool);

enum TCompensationMode {
    CompensateAlongAxes = 0, CompensateWithDiagonals = 1,                // quick, and too low between these directions
    CompensateExact = 2, CompensatePointed = 3,                          // the whole tool
};
TReliefGrid DilateGridByTool(const TReliefGrid& grid, const TToolShape& tool, int mode);      // no cells: stopped by the user, or no such mode

// A cell more than strength raw units above or below all its neighbours takes the nearest of their heights.
void RemoveGridSpikes(TReliefGrid& grid, int strength);
