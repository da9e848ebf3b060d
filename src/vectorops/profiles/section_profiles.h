// Cross-sections that relief objects sweep along their vectors: x is the distance, y the height, in millimetres.
#pragma once
#include <string_view>

#include "services/screen_region.h"
#include "services/vector_records.h"

enum TSectionKind { SectionMirror = 0, SectionLine = 1, SectionFalling = 2 };      // rising to the axis, falling from it, falling onto a step
struct TSectionValues {
    float height = 1, step = 0, width = 1;    // the step is a level stretch or a foot, as the kind has it
    float startAngle = 0, endAngle = 0;       // degrees
    bool operator==(const TSectionValues&) const = default;
};
struct TSectionProfile {
    TVectorArray points;                      // empty: the values give no section
    TVectorRecord curve[4];                   // a Bezier curve: its ends, and between them the control points
    float handle = 0;                         // length that the control points may lie away
};
TSectionProfile BuildArcProfile(int kind, const TSectionValues& values);

void DrawProfile(const TVectorArray& profile, const TScreenRegion& area);          // with its axes, as large as it fits
bool ShowProfilePreview(std::string_view file, const TScreenRegion& box);          // also into SPVERL.TMP; false: the file is missing

// Profile and values of parameter block 7. True: they are stored, and the profile is in SPVERL.TMP and ChosenProfileFile.
enum TProfileWindowMode { ProfileOfStamp = 0, ProfileOfDepths = 1 };
bool ProfileParameterWindow(TProfileWindowMode mode);
