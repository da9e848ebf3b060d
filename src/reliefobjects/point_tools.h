// Tools of an object's dialog for points with heights, the records of KindLine. The user clicks near one after the other,
// until a cancel. The view is drawn anew after each change, so the object's marks follow.
#pragma once
#include <functional>
#include <optional>

#include "services/vector_records.h"

struct TEditedPoints {
    TVectorArray& records;                    // a start follows the point behind it
    std::function<void()> changed = [] {};
};
using TBandOfPoint = std::function<TVectorArray(const TVectorArray& records, size_t index)>;     // what goes along with it

std::optional<size_t> PickHeightPoint(const TVectorArray& records, int promptText);        // once
void MoveHeightPoints(const TEditedPoints& points, const TBandOfPoint& bandOf);
void WheelPointHeights(const TEditedPoints& points, float step);       // a click ends it for a point, F1 goes on to typing
void TypePointHeights(const TEditedPoints& points);
