// Contours as the areas that they stand for: letters that run into each other are one shape, and so is a contour that was
// drawn twice. Open contours count as closed by a straight line.
#pragma once
#include "paths/contour_areas.h"
#include "services/vector_records.h"

std::vector<TPolygon> PolygonsOf(const TVectorArray& contours);   // of those with three points or more

// Oriented (orientation.h), and none crosses another or itself. Where nothing overlaps, all points stay as they are.
TVectorArray WeldedContours(const TVectorArray& records);

// Both sets are oriented, or all their contours run the other way round. The contours that come back are oriented.
TVectorArray AreaWithout(const TVectorArray& area, const TVectorArray& removed);
TVectorArray LinesOutside(const TVectorArray& lines, const TVectorArray& area);

// Whether a way keeps to one side of closed paths, the side on which the free place lies. Told that this is their left or their
// right, it may cross paths that lead farther that way, as the rings of a clearing do.
class TFreeSide {
public:
    enum TSide { Right = -1, Unknown = 0, Left = 1 };
    TFreeSide(const TVectorArray& paths, TPlanePoint freePlace, TSide which = Unknown);
    bool allows(const TVectorArray& way) const;

private:
    TContourMap map;
    int side, winding;
};
