// STL files, as text or binary. Normals aren't read; facets whose corners are no numbers are left out.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "services/vector_records.h"

struct TSolid {
    TVectorArray corners;                     // three for each facet, as facet files hold them
    TExtents3D box;                           // min above max without any
    std::string text;                         // what the file says about itself
};

std::optional<TSolid> ReadStlFile(std::string_view name);     // nothing: unreadable or stopped by the user, see ErrorCode
TExtents3D BoxOfCorners(const TVectorArray& corners);
