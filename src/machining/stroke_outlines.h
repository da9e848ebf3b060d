// Lines as closed contours around them. Nothing comes back after Esc.
#pragma once
#include "services/vector_records.h"

// Half the width away on both sides, round at ends and corners. Outlines that meet become one; outer ones run counter-clockwise.
TVectorArray StrokeOutline(const TVectorArray& strokes, float width);
// The same with square ends and pointed corners, unless a line all but turns back.
TVectorArray SharpStrokeOutline(const TVectorArray& strokes, float width);
