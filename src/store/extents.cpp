#include "store/extents.h"

#include <algorithm>
#include <cmath>

#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"

namespace {

template <class T>
void Lower(T& record, float x, float y) { if (x < record.x) record.x = x; if (y < record.y) record.y = y; }
template <class T>
void Raise(T& record, float x, float y) { if (x > record.x) record.x = x; if (y > record.y) record.y = y; }

// Only separate lines have a depth of their own; points get theirs from the path's tool.
void WidenByRecord(TExtents3D& box, const TVectorRecord& r)
{
    switch (r.kind) {
    case KindLine: WidenExtents(box, r); break;
    case KindPoint: case KindContour: case KindCurveEnd: case KindCurvePoint: WidenExtentsXY(box, r); break;
    case KindToolDepths: if (r.y > box.max.z) box.max.z = r.y; break;
    }
}

TExtents3D ScanExtents(std::string_view name, void (*widen)(TExtents3D&, const TVectorRecord&))
{
    TExtents3D box;
    auto in = OpenVectorFile(name);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        for (const auto& r : block) widen(box, r);
    return box;
}

// --- damage ---

struct TNumberRule {
    float low, high;
    float otherwise = 0;                      // what a number outside becomes
    bool turns = false;                       // an angle: whole turns are taken off instead
};
constexpr TNumberRule Length{-100000, 100000}, AsItIs{1, 0}, Angle{-float(2 * Pi), float(2 * Pi), 0, true}, Degrees{-360, 360, 0, true};
constexpr TNumberRule One{-100000, 100000, 1};

struct TKindRule { uint8_t first, last; TNumberRule x = Length, y = Length, z = Length; };
constexpr TKindRule KindRules[] = {
    {KindBoxMin, KindBoxMin, Length, Length, AsItIs},                // a whole number
    {KindBoxMax, KindBoxMax},
    {KindPathHead, KindPathHead, One},
    {KindPathIndex, KindPathIndex, Length, Length, AsItIs},          // a whole number
    {KindPoint, KindLine},
    {KindArc, KindArc, Length, Angle, Angle},
    {KindFirstControl, KindCurvePoint},
    {KindSplineControl, KindPenUp},
    {KindLayer, KindLayer, {-1, 50}, AsItIs, AsItIs},
    {KindOldToolDepths, KindOldToolDepths},
    {KindTurn, KindTurn, Degrees},
    {KindMachineOutput, KindMachineOutput, {0, 3}, {0, 100}},
    {KindToolShape, KindToolShape},
    {KindToolCorner, KindToolCorner, Length, Length, AsItIs},        // a colour
    {KindToolUnused, KindToolDepths},
    {KindToolNumber, KindToolNumber, {0, 100000}, {-999999, 999999}, {0, 9999}},
    {KindToolZero, KindToolZero},
};

bool IsDamaged(float value, const TNumberRule& rule)
{
    return rule.low <= rule.high && !(value >= rule.low && value <= rule.high);
}

int RepairNumber(float value, const TNumberRule& rule, float& repaired)
{
    repaired = value;
    if (!IsDamaged(value, rule)) return 0;
    repaired = rule.turns && std::isfinite(value) ? std::fmod(value, rule.high) : rule.otherwise;
    return 1;
}

int RepairRecord(TVectorRecord& r)
{
    const auto* rule = std::find_if(std::begin(KindRules), std::end(KindRules), [&](const TKindRule& k) { return r.kind >= k.first && r.kind <= k.last; });
    if (rule == std::end(KindRules)) return 0;
    float x, y, z;
    int count = RepairNumber(r.x, rule->x, x) + RepairNumber(r.y, rule->y, y) + RepairNumber(r.z, rule->z, z);
    if ((r.kind == KindBoxMin || r.kind == KindPathIndex) && WholeOfFloat(z) < 0) {
        z = 0;
        count++;
    }
    if (count) r = {r.kind, x, y, z};
    return count;
}

int RepairRecords(TVectorArray& records)
{
    int count = 0;
    for (auto& r : records) count += RepairRecord(r);
    return count;
}

}  // namespace

void WidenExtentsXY(TExtents3D& box, const TVectorRecord& point)
{
    Lower(box.min, point.x, point.y);
    Raise(box.max, point.x, point.y);
}

void WidenExtents(TExtents3D& box, const TVectorRecord& point)
{
    WidenExtentsXY(box, point);
    if (point.z < box.min.z) box.min.z = point.z;
    if (point.z > box.max.z) box.max.z = point.z;
}

std::optional<TExtents3D> BoxAtHead(const TVectorArray& r)
{
    if (r.size() < 2 || r[0].kind != KindBoxMin || r[1].kind != KindBoxMax || (r.size() > 2 && r[2].kind == KindPathHead)) return {};
    return TExtents3D{r[0], r[1]};
}

TExtents3D ReadExtents3D(std::string_view name, bool forceScan)
{
    auto in = OpenVectorFile(name);
    const auto block = NextBlock(in);
    if (block.empty()) return {{0, 0, 0, 0}, {0, 0, 0, 0}};
    if (!forceScan)
        if (const auto box = BoxAtHead({block.begin(), block.begin() + std::min<ptrdiff_t>(3, std::ssize(block))})) return *box;
    return ScanExtents(name, WidenByRecord);
}

TExtentsRecord ReadExtentsRecord(std::string_view name, bool forceScan) { return FlatExtents(ReadExtents3D(name, forceScan)); }

TExtentsRecord ScanExtentsXY(std::string_view name)
{
    return FlatExtents(ScanExtents(name, [](TExtents3D& box, const TVectorRecord& r) {
        if (r.kind == KindPoint || r.kind == KindContour || r.kind == KindLine || r.kind == KindPenUp) WidenExtentsXY(box, r);
    }));
}

TExtents3D VectorArrayExtents3D(const TVectorArray& records)
{
    TExtents3D box;
    for (const auto& r : records) WidenByRecord(box, r);
    return box;
}

TExtentsRecord VectorArrayExtents(const TVectorArray& records) { return FlatExtents(VectorArrayExtents3D(records)); }

TExtentsRecord FlatExtents(const TExtents3D& box)
{
    return {{box.min.kind, box.min.x, box.min.y}, {box.max.kind, box.max.x, box.max.y}};
}

TExtentsRecord UnionExtents(const TExtentsRecord& a, const TExtentsRecord& b)
{
    auto box = a;
    Lower(box.min, b.min.x, b.min.y);
    Raise(box.max, b.max.x, b.max.y);
    return box;
}

TExtents3D UnionExtents3D(const TExtents3D& a, const TExtents3D& b)
{
    auto box = a;
    WidenExtents(box, b.min);
    WidenExtents(box, b.max);
    return box;
}

bool IsEmptyExtents(const TExtentsRecord& box) { return !(box.max.x > box.min.x && box.max.y > box.min.y); }

int CountLayerDamage()
{
    int count = 0;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        auto records = ReadVectorFile(LayerFileName(layer));
        count += RepairRecords(records);
    }
    return count;
}

int RepairVectorFile(std::string_view name)
{
    auto records = ReadVectorFile(name);
    const int count = RepairRecords(records);
    return count == 0 || WriteVectorFile(name, records) ? count : -1;
}

int RepairLayerFiles()
{
    int total = 0;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const int count = RepairVectorFile(LayerFileName(layer));
        if (count < 0) break;
        total += count;
    }
    return total;
}
