// Lines as closed contours around them, at the depth that the lines have. Nothing comes back, with ErrorAborted, after Esc and for
// lines whose depth changes, of which the user is told.
#pragma once
#include "services/vector_records.h"

// Half the width away on both sides, round at ends and corners. Outlines that meet become one; outer ones run counter-clockwise.
TVectorArray StrokeOutline(const TVectorArray& strokes, float width);
// The same with square ends and pointed corners, unless a line all but turns back.
TVectorArray SharpStrokeOutline(const TVectorArray& strokes, float width);
