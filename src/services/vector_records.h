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
    KindArc = 13,              // 13 to 26: curves that are resolved into points before anything else uses them
    KindCurvePoint = 18,
    KindArcCentre = 19,        // in paths for output: the next point ends an arc around it, clockwise with z 0
    KindPenUp = 27,            // move to, tool lifted
    KindContour28 = 28,        // as KindContour
    KindLayer = 128,           // x is the layer
    KindToolShape = 150,       // 150 to 157: tool data at the head of a tool path. SnR, FrS, FWi
    KindToolCorner = 151,      // FrK, the operation that made the path, its colour
    KindToolName1 = 152,       // ten characters each
    KindToolName2 = 153,
    KindToolPlunge = 155,      // PathKind, DepthPassMark, EVZ; this one and the next also stand within a path
    KindToolDepths = 156,      // VXY, FEt, Off
    KindToolNumber = 157,
    KindToolZero = 158,        // z goes into the head of some programs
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
