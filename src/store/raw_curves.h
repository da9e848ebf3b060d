// Imports, fonts and tracing write curves as one record or a few. Here they become lines.
#pragma once
#include <string_view>

#include "services/vector_records.h"

enum TRawCurveFlags {
    RawCurvesWithDepth = 1,                   // points of curves become kind 12
    RawArcsCloseContours = 2,                 // an arc that ends within 0.02 mm of its contour's start ends on it
    RawStartsStay = 4,                        // also where the last contour ended, which else goes on while it is open
    RawArcsLeadToPoints = 8,                  // an arc lies as deep as the point behind it, and ends there where only three decimals part them
};
TVectorArray ResolveRawRecords(const TVectorArray& records, float tolerance = 0.001f, int flags = 0);

TVectorArray SmoothPolyline(const TVectorArray& points, int steps);       // 3-D, kind 12
TVectorRecord PhantomEndPoint(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c, bool atStart);

bool FileContourClosed(std::string_view name, bool showMessage);
bool AllTurnsSameDirection(const TVectorArray& records);
