// What the tool does on its way along paths, told by depths alone. NC programs cut the same (post/path_body.cpp).
#pragma once
#include <optional>
#include <span>

#include "services/vector_records.h"

// Starts stay, as moves above the work. Whatever is cut is a KindLine, the flat points too, which lie at the depth that the
// path's head names; before the first head they lie at this one, and without it they stay as they are. Where the tool first has
// to go straight down or up, another KindLine stands before them: to the flat depth, or to the surface where a line slopes down.
// Arcs lie at the depth of the point that ends them. All other records stay.
TVectorArray MovesAtTrueDepths(std::span<const TVectorRecord> records, std::optional<float> flatDepth = std::nullopt);

// Rapids with a height of their own are mere starts for machines and most formats. A line that slopes down from one begins at that
// height all the same, or as high as the path flies: another KindLine says so.
TVectorArray WithHeightsOfRapids(TVectorArray records);

bool DescendsSteeply(const TVectorRecord& from, const TVectorRecord& to);        // so that it plunges rather than cuts
