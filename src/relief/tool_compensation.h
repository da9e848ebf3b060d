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
    CompensateInFloat = 0x80,                                            // added to one of them: the result has float cells
};
// No cells: stopped by the user, or no such mode.
template <class TCell> TGrid<TCell> DilateGridByTool(const TGrid<TCell>& grid, const TToolShape& tool, int mode);
// What fails is in IoErrorCode, for TakeReliefErrorCode; the target is not written then.
bool OffsetReliefByTool(std::string_view source, std::string_view target, int mode, const TToolShape& tool);

// A cell more than strength raw units (float cells: hundredths) above or below all its neighbours takes the nearest of their heights.
template <class TCell> void RemoveGridSpikes(TGrid<TCell>& grid, int strength);
bool RemoveReliefSpikes(std::string_view source, std::string_view target, int strength);
