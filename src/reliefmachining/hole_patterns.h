// A picture as holes on a square raster: its greys are sorted into classes, and each class gets a layer of the drawing and
// a diameter of its own. The current relief isn't touched.
#pragma once
#include <cstddef>
#include <optional>

#include "relief/relief_grid.h"
#include "services/tool_record.h"

void HolePatternCommand();                    // 804

constexpr int MostHoleClasses = 16;
enum TCornerHoleKind { CornerCircles = 1, CornerDrilled = 2 };

#pragma pack(push, 1)
struct THolePatternParams {                   // block 79; the rhinestones own what is reserved here
    int16_t Tool = 0;
    uint8_t reserved2[34] = {};
    float Distance = 2;                       // of the raster
    uint8_t reserved40[26] = {};
    int16_t Classes = 6;
    float Diameters[MostHoleClasses + 1] = {1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f, 1.9f};
    float CornerDiameter = 3;
    int16_t CornerKind = CornerCircles;
    float CornerOffsetX = 10, CornerOffsetY = 10;
};
#pragma pack(pop)
static_assert(sizeof(THolePatternParams) == 150 && offsetof(THolePatternParams, Classes) == 66);

// One cell for each hole, the mean of what it covers; the lower left corner of the picture lies at 0, 0.
// No cells: there would be too many.
TReliefGrid RasterOfPicture(const TReliefGrid& picture, float width, float height, float distance);
// The middles of the cells, row by row from the top, for each class from the darkest on.
std::vector<TVectorArray> ClassifyPictureCells(const TReliefGrid& raster, int classes);

TVectorArray HoleCircles(const TVectorArray& centres, float diameter);
// One path. Holes that are no wider than the tool are drilled. Nothing: stopped by the user.
std::optional<TVectorArray> HolePaths(const TVectorArray& centres, float diameter, TToolRecord tool);
