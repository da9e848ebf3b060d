// Paths on which a tool never cuts with its full width: small loops that move along a contour, and spirals from the
// core of a contour out to it. Depths are positive downwards; what fails is left in ErrorCode.
#pragma once
#include <optional>

#include "services/vector_records.h"

enum TSpiralError { ErrorNoHelix = 120, ErrorNoLength = 121, ErrorTooManyLoops = 122, ErrorCoreOutside = 130, ErrorSpiralCrosses = 310 };

struct TTrochoid {
    float loopRadius = 0;
    float advance = 0;                        // of the loops' centre, a turn
    bool counterClockwise = true;
    float depth = 0;
    float plungePitch = 0;                    // of the helix on which the tool comes down; 0: straight
};
std::optional<TVectorArray> TrochoidAlongContours(const TVectorArray& contours, const TTrochoid& loops);

struct TContourSpiral {
    float pitch = 0;                          // where the contour is farthest from the core
    float minimumSpacing = 0.1f;              // of its points
    bool finishing = false;                   // the contour itself follows
    bool seededAtEnd = false;                 // the core is looked for from the left or lower end of the contour's box, not from its middle
    float startRadius = 0;                    // what lies so near the core is left out
};
// Flat, one spiral for each closed contour. All of a contour has to be in sight of its core.
std::optional<TVectorArray> SpiralsInContours(const TVectorArray& contours, const TContourSpiral& spiral);
// The same at a depth. With a plunge pitch each begins with a helix of the start radius, or a smaller one where that has no room.
std::optional<TVectorArray> SpiralPocketPaths(const TVectorArray& contours, const TContourSpiral& spiral, float depth, float plungePitch);
