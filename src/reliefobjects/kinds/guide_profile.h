// The two-sided profile of guide curve objects: two Bezier curves that meet at an apex, 6 units wide and made of seven values.
// Its file holds the values before the points, and is a profile like any other to whoever reads it.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

struct TGuideProfileParams {                  // millimetres and degrees
    float leftHeight = 0, leftAngle = 60;
    float apexHeight = 1, apexAngleLeft = 0, apexAngleRight = 0;
    float rightHeight = 0, rightAngle = 60;
    bool operator==(const TGuideProfileParams&) const = default;
};
TVectorArray BuildGuideProfile(const TGuideProfileParams& values);
bool WriteGuideProfileFile(const TGuideProfileParams& values, std::string_view file);
bool ReadGuideProfileParameters(TGuideProfileParams& values, std::string_view file);       // false: it is another kind of profile

// The window in which one is shaped, opened or saved. Gives its file, or the same name after a cancel.
std::string EditGuideCurveProfile(std::string_view name);
