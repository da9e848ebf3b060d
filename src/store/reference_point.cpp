#include "store/reference_point.h"

#include <algorithm>
#include <cstring>

#include "store/extents.h"

namespace {

struct TPlace { TExtentsRecord box; TVectorRecord2D point; };
std::vector<TPlace> Places;                   // the last counts; undo goes back to those before

}  // namespace

void KeepReferencePoint(const TVectorRecord2D& point, const TVectorArray& selection) { Places.push_back({VectorArrayExtents(selection), point}); }

std::optional<TVectorRecord2D> ReadReferencePointMarker(const TVectorArray& selection)
{
    if (Places.empty()) return {};
    const auto box = VectorArrayExtents(selection);
    const auto place = std::find_if(Places.rbegin(), Places.rend(), [&](const TPlace& p) { return std::memcmp(&p.box, &box, sizeof box) == 0; });
    if (place == Places.rend()) return {};
    return place->point;
}

void ForgetReferencePoint() { Places.clear(); }
