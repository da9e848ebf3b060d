// Round patterns, appended to a path. Angles are radians unless a line says otherwise, depths positive
// downwards. False: the values give no pattern, and nothing was appended.
#pragma once
#include "services/vector_records.h"

bool RoomForPoints(double count);              // of one path; else ErrorPathTooLong, which the patterns leave too

struct TSpiral {
    char circles = 'N';                       // full circles: 'E' at the inner end, 'J' at the outer, 'K' at both
    float centreX = 0, centreY = 0;
    float startRadius = 0, endRadius = 0;
    float startAngle = 0, angleStep = 0.0872665f;
    float radialPitch = 0, depthPitch = 0;    // a turn
    float startDepth = 0, finalDepth = 0;     // a start depth continues the path before it
};
bool AppendSpiral(TVectorArray& path, const TSpiral& spiral);

struct TCircleClearing {
    enum TMode { FromCentre = 0, Continued = 1, Joined = 2, Separate = 3 };
    int mode = FromCentre;
    bool threeDimensional = false;
    float centreX = 0, centreY = 0;
    float startRadius = 0, endRadius = 0;
    float angleStep = 0.0872665f, radialStep = 1;
    float startDepth = 0, endDepth = 0;
    float rampFromVertical = 0, rampWidth = 0;       // degrees; for Continued
};
bool AppendCircleClearing(TVectorArray& path, const TCircleClearing& circles);

struct TRadialClearing {
    bool threeDimensional = false;
    float centreX = 0, centreY = 0;
    float firstRadius = 0, secondRadius = 0;
    float spacing = 1;                        // at the second radius
    float firstDepth = 0, secondDepth = 0;
    bool separateLines = false;
};
bool AppendRadialClearing(TVectorArray& path, const TRadialClearing& lines);
