// Round patterns, appended to a path file. Angles are radians unless a line says otherwise, depths positive
// downwards. False: the values give no pattern, and nothing was written, or ErrorCode says what failed.
#pragma once
#include <string_view>

struct TSpiral {
    char circles = 'N';                       // full circles: 'E' at the inner end, 'J' at the outer, 'K' at both
    int pen = -1;
    float centreX = 0, centreY = 0;
    float startRadius = 0, endRadius = 0;
    float startAngle = 0, angleStep = 0.0872665f;
    float radialPitch = 0, depthPitch = 0;    // a turn
    float startDepth = 0, finalDepth = 0;     // a start depth continues the path before it
};
bool AppendSpiral(std::string_view file, const TSpiral& spiral);

struct TCircleClearing {
    enum TMode { FromCentre = 0, Continued = 1, Joined = 2, Separate = 3 };
    int mode = FromCentre;
    int pen = -1;
    bool threeDimensional = false;
    float centreX = 0, centreY = 0;
    float startRadius = 0, endRadius = 0;
    float angleStep = 0.0872665f, radialStep = 1;
    float startDepth = 0, endDepth = 0;
    float rampAngle = 0, rampWidth = 0;       // degrees; for Continued
};
bool AppendCircleClearing(std::string_view file, const TCircleClearing& circles);

struct TRadialClearing {
    int pen = -1;
    bool threeDimensional = false;
    float centreX = 0, centreY = 0;
    float firstRadius = 0, secondRadius = 0;
    float spacing = 1;                        // at the second radius
    float firstDepth = 0, secondDepth = 0;
    bool separateLines = false;
};
bool AppendRadialClearing(std::string_view file, const TRadialClearing& lines);
