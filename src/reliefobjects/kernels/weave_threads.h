// The centre lines of woven threads: paths with heights, along which a profile is swept. 0 is the height at which a thread
// rests; at minus its own height it has sunk out of sight. Lengths are millimetres along the path.
#pragma once
#include <optional>

#include "reliefobjects/kernels/measured_paths.h"

enum TCrossingMode {
    CrossingsNone = -1,
    CrossingInMiddle = 0,                     // these two for a thread that crosses another object
    CrossingAtPoint = 1,
    CrossingsAll = 2,                         // where the paths cross themselves or each other
    CrossingsFlowing = 3,                     // the same, with ramps that take all the room between them
};
enum TCrossingOrder { FirstOver, FirstUnder, OverThenUnder, UnderThenOver };       // of the passage that comes to a crossing first
enum TRunOut { RunOutNone = 0, RunOutAtStart = 1, RunOutAtEnd = 2, RunOutAtBoth = 3 };
enum TRampShape { RampNone = 0, RampCubic = 5, RampLinear = 129 };                 // none, or another number: a step, and no run-out

struct TWeave {
    int crossingMode = CrossingsAll;
    int crossingShape = RampCubic;
    int order = FirstUnder;
    float pointX = 0, pointY = 0;
    float crossHeight = 1.7f;                 // of the upper thread's top, in heights of the thread
    float crossWidth = 20, innerWidth = 1;    // with the ramps and without them
    float runOutLength = 15;
    int runOutShape = RampCubic;
    int runOut = RunOutAtBoth;
};
// There is one path at least. None: too many crossings, or with ErrorCode stopped by the user.
std::optional<TVectorArray> BuildWeaveThread(std::span<const TMeasuredPath> paths, const TWeave& weave, float threadHeight);

// One swing without crossings, from a height at the start over one in the middle to one at the end.
struct TWeaveLine {
    float innerLength = 5;                    // of the level middle
    float startHeight = 1, middleHeight = 2, endHeight = 1;        // of the thread's top, in heights of the thread
    float middle = 0.5f;                      // a share of the path
    float startTransition = 0.5f, endTransition = 0.5f;            // shares of the two ramps: where they turn
};
std::optional<TVectorArray> BuildWeaveLineThread(const TMeasuredPath& path, const TWeaveLine& line, float threadHeight);   // none: no room for a ramp
