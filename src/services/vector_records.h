// The records that every drawing, selection and tool path is made of. Files of them have no header:
// .TMP and .LG1 hold TVectorRecord, .H2R and .PLI the flat TVectorRecord2D. Lengths are millimetres.
#pragma once
#include <bit>
#include <cstdint>
#include <vector>

enum TVectorRecordKind : uint8_t {
    KindEmpty = 0,
    KindBoxMin = 1,            // with KindBoxMax: the box of a file or, before KindPathHead, of one tool path
    KindBoxMax = 5,
    KindPathHead = 6,
    KindPathIndex = 7,
    KindPathEnd = 9,
    KindPoint = 10,            // line to; a z of PenUpDepth or less starts another shape of the same group
    KindContour = 11,          // move to; a negative z is a marker, -(1000 + n) the object number n
    KindLine = 12,             // line to, never part of a polygon

    // 13 to 26: curves that are resolved into points before anything else uses them
    KindArc = 13,              // x radius, y start, z sweep
    KindFirstControl = 14,     // of a Bezier curve
    KindSecondControl = 15,
    KindBezierEnd = 16,
    KindApex = 16,             // in a profile: the point that follows the middle curve
    KindCurveEnd = 17,         // the direction before the first and behind the last KindCurvePoint
    KindCurvePoint = 18,       // the curve goes through it
    KindArcCentre = 19,        // in paths for output: the next point ends an arc around it, clockwise with z 0
    KindEllipseRadii = 20,
    KindEllipseArc = 21,       // x start, y sweep
    KindRectangleSize = 24,
    KindSplineControl = 25,
    KindSplineEnd = 26,

    KindPenUp = 27,            // move to, tool lifted
    KindContour28 = 28,        // as KindContour
    KindLayer = 128,           // x is the layer
    KindOldToolDepths = 129,   // as KindToolDepths

    KindPanelEnd = 130,        // 130 to 134: marks for the output
    KindAngles = 131,          // of the A and B axes, which turn the head; radians
    KindTurn = 132,            // x degrees of the rotary axis, y the panel's own zero
    KindMachineOutput = 133,   // x the mode, y the number
    KindPanelStart = 134,      // its centre
    KindProfileHead = 135,     // up to KindProfileHeadEnd: the values that a profile was made from
    KindProfileHeadEnd = 139,

    KindToolShape = 150,       // 150 to 157: tool data at the head of a tool path. SnR, FrS, FWi
    KindToolCorner = 151,      // FrK, the operation that made the path, its colour
    KindToolName1 = 152,       // ten characters each
    KindToolName2 = 153,
    KindToolUnused = 154,
    KindToolPlunge = 155,      // PathKind, DepthPassMark, EVZ; this one and the next also stand within a path
    KindToolDepths = 156,      // VXY, FEt, Off
    KindToolNumber = 157,
    KindToolZero = 158,        // z goes into the head of some programs

    KindNoOutput = 255,        // belongs to its element, but to no output; 250 to 254 mark records in memory
};

constexpr float PenUpDepth = -10000.0f;

#pragma pack(push, 1)
struct TVectorRecord {
    uint8_t kind = KindEmpty;
    float x = 0, y = 0, z = 0;
};
struct TVectorRecord2D {
    uint8_t kind = KindEmpty;
    float x = 0, y = 0;
};
struct TExtents3D {            // empty: nothing lies between min and max
    TVectorRecord min{KindBoxMin, 100000, 100000, 0}, max{KindBoxMax, -100000, -100000, 0};
};
struct TExtentsRecord {
    TVectorRecord2D min{KindBoxMin, 100000, 100000}, max{KindBoxMax, -100000, -100000};
};
#pragma pack(pop)
static_assert(sizeof(TVectorRecord) == 13);     // every saved drawing is made of these
static_assert(sizeof(TVectorRecord2D) == 9);
static_assert(sizeof(TExtents3D) == 26);
static_assert(sizeof(TExtentsRecord) == 18);

using TVectorArray = std::vector<TVectorRecord>;

template <class T, class TRange>
void Append(std::vector<T>& all, const TRange& more) { all.insert(all.end(), std::begin(more), std::end(more)); }

constexpr bool IsLineTo(const TVectorRecord& r) { return r.kind == KindPoint || r.kind == KindLine; }

// Some records carry a whole number in the four bytes of a float.
constexpr int32_t WholeOfFloat(float value) { return std::bit_cast<int32_t>(value); }
constexpr float FloatOfWhole(int32_t value) { return std::bit_cast<float>(value); }
