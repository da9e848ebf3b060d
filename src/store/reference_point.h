// A selection may begin with the point by which it was inserted, a lone start with this z. It is no element of the drawing.
#pragma once
#include <optional>

#include "services/vector_arrays.h"
#include "store/file_contents.h"

constexpr float ReferencePointMark = -3;

inline std::optional<TVectorRecord2D> ReadReferencePointMarker(const TVectorArray& selection)
{
    if (selection.size() < 2 || selection[0].kind != KindContour || selection[0].z != ReferencePointMark) return {};
    const auto& next = selection[1];
    if (next.kind == KindLine || (next.kind == KindPoint && !StartsGroupShape(next))) return {};      // a contour begins with it
    return TVectorRecord2D{KindPoint, selection[0].x, selection[0].y};
}
