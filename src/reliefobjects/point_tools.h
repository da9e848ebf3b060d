// Tools of an object's dialog for points with heights, the records of KindLine. The user clicks near one after the other,
// until a cancel. The view is drawn anew after each change, so the object's marks follow.
#pragma once
#include <functional>
#include <optional>

#include "services/vector_records.h"

struct TEditedPoints {
    TVectorArray& records;                    // a start follows the point behind it
    std::function<void()> changed = [] {};
    std::function<void()> drawn = [] {};      // after the view
    bool onlyNear = false;                    // a click picks nothing beyond the cursor's box
};
struct TWheelEdit {
    float step = 0.1f;
    bool typesAfterF1 = false;                // else F1 ends it for a point, as a click does
    std::function<void(size_t index)> drawMore = [](size_t) {};
};
using TBandOfPoint = std::function<TVectorArray(const TVectorArray& records, size_t index)>;     // what goes along with it

std::optional<size_t> PickHeightPoint(const TEditedPoints& points, int promptText);        // once
void MoveHeightPoints(const TEditedPoints& points, const TBandOfPoint& bandOf);
void WheelPointHeights(const TEditedPoints& points, const TWheelEdit& how);
void TypePointHeights(const TEditedPoints& points);
