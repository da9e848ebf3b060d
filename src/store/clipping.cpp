#include "store/clipping.h"

#include <algorithm>
#include <cmath>

#include "store/file_contents.h"

namespace {

enum TSide { LeftOf = 1, RightOf = 2, Below = 4, Above = 8 };
int SidesOf(const TClipPoint& p, const TExtentsRecord& box)
{
    return (p.x < box.min.x ? LeftOf : p.x > box.max.x ? RightOf : 0) | (p.y < box.min.y ? Below : p.y > box.max.y ? Above : 0);
}

TVectorRecord RecordAt(int kind, const TClipPoint& p, double z) { return {uint8_t(kind), float(p.x), float(p.y), float(z)}; }

bool IsGeometry(int kind) { return kind == KindPoint || kind == KindContour || kind == KindLine; }

}  // namespace

bool ClipToBox(TClipPoint& from, TClipPoint& to, const TExtentsRecord& box)
{
    const int fromSides = SidesOf(from, box), toSides = SidesOf(to, box);
    if (fromSides & toSides) return false;
    const auto start = from, end = to;
    const auto shareAt = [&](int side) {
        if (side & (LeftOf | RightOf)) return ((side == LeftOf ? box.min.x : box.max.x) - start.x) / (end.x - start.x);
        return ((side == Below ? box.min.y : box.max.y) - start.y) / (end.y - start.y);
    };
    double enters = 0, leaves = 1;
    for (const int side : {LeftOf, RightOf, Below, Above}) {
        if (fromSides & side) enters = std::max(enters, shareAt(side));
        if (toSides & side) leaves = std::min(leaves, shareAt(side));
    }
    if (enters > leaves) return false;
    const auto pointAt = [&](double share) {  // rounding may miss the border by a hair
        const auto within = [](double value, double low, double high) { return std::min(std::max(value, low), high); };
        return TClipPoint{within(std::lerp(start.x, end.x, share), box.min.x, box.max.x),
                          within(std::lerp(start.y, end.y, share), box.min.y, box.max.y), std::lerp(start.z, end.z, share)};
    };
    if (fromSides) from = pointAt(enters);
    if (toSides) to = pointAt(leaves);
    return true;
}

TVectorArray ClipVectors(const TVectorArray& records, const TExtentsRecord& box, float shiftX, float shiftY)
{
    TVectorArray clipped;
    TClipPoint last{0, 0, 0};
    double toolDepth = 0;                     // that of plain points, where a path's head tells it
    bool atStart = true, onStart = true;
    for (const auto& r : records) {
        if (r.kind == KindToolDepths) toolDepth = r.y;
        if (IsPathHeadKind(r.kind) || (r.kind == KindEmpty && r.z > 0)) {            // the latter names the layer of lines without a tool
            clipped.push_back(r);
        } else if (r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r)) {
            last = {r.x, r.y, 0};
            atStart = onStart = true;
        } else if (r.kind == KindPoint || r.kind == KindLine) {
            const bool isLine = r.kind == KindLine;
            if (onStart && !isLine) last.z = toolDepth;
            onStart = false;
            auto from = last, to = last = {r.x, r.y, isLine ? r.z : toolDepth};
            const bool entering = SidesOf(from, box) != 0, leaving = SidesOf(to, box) != 0;
            const bool hasDepths = isLine || (toolDepth != 0 && from.z != to.z);
            if (!ClipToBox(from, to, box)) continue;
            if (atStart || entering) {
                clipped.push_back(RecordAt(KindContour, from, 0));
                if (hasDepths) clipped.push_back(RecordAt(KindLine, from, from.z));
            }
            atStart = false;
            clipped.push_back(leaving && hasDepths ? RecordAt(KindLine, to, to.z) : RecordAt(r.kind, to, r.z));
        }
    }
    DropEmptyPaths(clipped);
    for (auto& r : clipped)
        if (IsGeometry(r.kind)) r.x -= shiftX, r.y -= shiftY;
    return clipped;
}

void DropEmptyPaths(TVectorArray& records)
{
    size_t kept = 0, pathStart = 0;
    bool hasPoints = false;
    for (const auto& r : records) {
        if (r.kind == KindBoxMin) pathStart = kept, hasPoints = false;
        hasPoints = hasPoints || IsGeometry(r.kind);
        records[kept++] = r;
        if (r.kind != KindPathEnd) continue;
        if (!hasPoints) kept = pathStart;
        pathStart = kept;
    }
    records.resize(kept);
}
