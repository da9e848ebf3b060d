#include "pictures/photo/photo_parameters.h"

#include "relief/relief_file.h"
#include "services/parameter_store.h"
#include "store/curve_points.h"

constexpr int LastTone = 1999;

TPhotoCutParams ReadPhotoParams() { return GetParam(PhotoCutBlock); }
void StorePhotoParams(const TPhotoCutParams& params) { PutParam(PhotoCutBlock, params); }

TGreyCurve::TGreyCurve(float value)
{
    constexpr int steps = 20;
    const float bend = 1.8f * std::clamp(value, -0.5f, 0.5f), along = std::max(bend, 0.0f), up = std::max(-bend, 0.0f);
    const TVectorRecord controls[] = {{KindPoint, 0, 0}, {KindPoint, along, up}, {KindPoint, 1 - along, 1 - up}, {KindPoint, 1, 1}};
    TVectorArray points{controls[0]};
    BezierToPoints(points, controls, steps);
    size_t next = 1;
    for (int tone = 0; tone <= LastTone; tone++) {
        const float x = float(std::max(tone, 1)) / LastTone;
        while (next + 1 < points.size() && points[next].x < x) next++;
        const auto from = points[next - 1], to = points[next];
        table.push_back(from.y + (to.y - from.y) * (x - from.x) / (to.x - from.x));
    }
}

float TGreyCurve::operator()(double tone) const { return table[NearestWithin(tone * LastTone, 0, LastTone)]; }

void RemapPathDepths(TVectorArray& paths, float curveValue)
{
    constexpr float leastBend = 0.02f;
    float deepest = 0;
    for (const auto& r : paths)
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
    if (std::abs(curveValue) < leastBend || deepest <= 0) return;
    const TGreyCurve curve(curveValue);
    for (auto& r : paths)
        if (r.kind == KindLine) r.z = curve(r.z / deepest) * deepest;
}
