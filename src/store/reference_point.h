// The point by which the selection was inserted. It is no element of the drawing, and moves with the selection.
#pragma once
#include <optional>

#include "services/vector_records.h"

// Holds for the selection at this place, until another one is made.
void KeepReferencePoint(const TVectorRecord2D& point, const TVectorArray& selection);
std::optional<TVectorRecord2D> ReadReferencePointMarker(const TVectorArray& selection);
void ForgetReferencePoint();
