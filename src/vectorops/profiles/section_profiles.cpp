#include "vectorops/profiles/section_profiles.h"

#include <algorithm>
#include <cmath>

#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "vectorops/profiles/profile_tools.h"

TSectionProfile BuildArcProfile(int kind, const TSectionValues& v)
{
    constexpr int steps = 40;
    const struct { TVectorRecord first, from, to; } ends[] = {
        {{KindContour, 0, 0, 0}, {KindPoint, 0, v.step, 0}, {KindPoint, v.width, v.height, 0}},
        {{KindContour, 0, v.height, 0}, {KindPoint, v.step, v.height, 0}, {KindPoint, v.width, 0, 0}},
        {{KindContour, 0, v.height, 0}, {KindPoint, 0, v.height, 0}, {KindPoint, v.width, v.step, 0}},
    };
    if (kind < SectionMirror || kind > SectionFalling) return {};
    const auto& [first, from, to] = ends[kind];
    const float handle = std::hypot(v.width, v.height) / 3, across = std::min(v.width, handle), up = std::min(handle, v.height - v.step);
    const auto leaning = [&](float x, float y, float angle, float side) {
        const double radians = angle * Degree;
        return TVectorRecord{KindPoint, float(x + side * across * std::cos(radians)), float(y + up * std::sin(radians)), 0};
    };

    TSectionProfile profile{{first}, {from, leaning(from.x, from.y, v.startAngle, 1), leaning(v.width, to.y, v.endAngle, -1), to}, handle};
    if (v.step > 0 && kind != SectionFalling) profile.points.push_back(from);
    BezierToPoints(profile.points, profile.curve, steps);
    if (v.step > 0 && kind == SectionFalling) profile.points.push_back({KindPoint, v.width, 0, 0});
    return profile;
}

void DrawProfile(const TVectorArray& profile, const TScreenRegion& area)
{
    constexpr int margin = 6, colorAxes = 13, colorProfile = 1, colorBase = 7;
    const auto box = VectorArrayExtents(profile);
    const float bottom = std::min(+box.min.y, 0.0f), width = box.max.x - box.min.x, height = box.max.y - bottom;
    if (!(width >= 0.01f && height >= 0.01f)) return;
    const double scale = std::min(float(area.x2 - area.x1 - 2 * margin) / width, float(area.y2 - area.y1 - 2 * margin) / height);
    // A damaged file has any number.
    const auto within = [](double pixel, int low, int high) { return int(std::lround(std::fmax(low, std::fmin(pixel, high)))); };
    const auto x = [&](float value) { return within(area.x1 + margin + (value - box.min.x) * scale, area.x1, area.x2); };
    const auto y = [&](float value) { return within(area.y2 - margin - (value - bottom) * scale, area.y1, area.y2); };
    SetPenColor(colorAxes);
    DrawLine(area.x1 + 2, y(0), area.x2 - 2, y(0));
    DrawLine(x(0), area.y1 + 2, x(0), area.y2 - 2);
    SetPenColor(colorBase);
    DrawLine(x(profile.back().x), y(profile.back().y), x(profile.back().x), y(0));
    SetPenColor(colorProfile);
    for (size_t i = 1; i < profile.size(); i++)
        if (profile[i].kind != KindContour) DrawLine(x(profile[i - 1].x), y(profile[i - 1].y), x(profile[i].x), y(profile[i].y));
}

bool ShowProfilePreview(std::string_view file, const TScreenRegion& box)
{
    constexpr std::string_view scratch = "SPVERL.TMP";
    constexpr int caption = 16;
    if (box.x2 <= box.x1) return FileThere(file) && CopyProfileToVectorFile(file, scratch);
    SetFillStyle(1, ColorWhite);
    DrawRect(box.x1, box.y1, box.x2, box.y2);
    if (!FileThere(file) || !CopyProfileToVectorFile(file, scratch)) return false;
    SetPenColor(ColorBlack);
    DrawTextDialogFont(box.x1 + 4, box.y1 + 3, FileBaseName(file) + ExtractFilePart(file, 'E'));
    DrawProfile(ReadVectorFile(scratch), {true, box.x1, box.y1 + caption, box.x2, box.y2});
    return true;
}
