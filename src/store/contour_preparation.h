// Contours as clearing, hatching and offsets want them: closed, and without points that add nothing.
#pragma once
#include <string_view>

#include "services/vector_records.h"

enum TContourScale {                          // the tolerance is measured in units of the drawing's larger side / n
    ScaleBy50 = -1, ScaleBy100 = -2, ScaleBy200 = -3, ScaleBy500 = -4,
    ScaleNone = -5,                           // in millimetres, whatever the size factor
    PlainCopy = -6,
    ScaleOne = 0,                             // in units of the size factor alone
};
struct TContourPreparation {                  // named, as callers know these values in many orders
    float tolerance = 0;                      // twice the area, or the distance, that a dropped point may cost
    int scaleMode = ScaleNone;
    float sizeFactor = 1;
};
double PreparationScale(const TVectorArray& records, const TContourPreparation& how);     // the unit of its tolerance, in millimetres
TVectorArray PrepareContours(const TVectorArray& records, const TContourPreparation& how);
bool PrepareContourFile(std::string_view source, std::string_view target, int color, const TContourPreparation& how);

// Chains open contours end to start, the nearest first. ErrorCode 100: there was nothing to join.
bool JoinContoursToClosed(std::string_view source, std::string_view target, float tolerance);
