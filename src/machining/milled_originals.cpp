#include "machining/milled_originals.h"

#include <algorithm>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/offset_engine.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/plane_geometry.h"

namespace {

// Each there and back, as it may be open.
std::vector<TPolygon> LinesOf(const TVectorArray& contours)
{
    std::vector<TPolygon> lines;
    for (const auto& contour : SplitContours(contours)) {
        auto& line = lines.emplace_back();
        for (const auto& r : contour) line.push_back({r.x, r.y});
        for (size_t i = contour.size() - 1; i-- > 1;) line.push_back({contour[i].x, contour[i].y});
    }
    return lines;
}

constexpr double OnLine = 0.005;              // offsets thin their contours

// One that only crosses there, such as a centre line, is at one of both places at most.
bool LiesOn(const TContourMap& lines, const TVectorRecord& from, const TVectorRecord& to)
{
    const auto middle = MidpointRecord(from, to), first = MidpointRecord(from, middle), last = MidpointRecord(middle, to);
    const auto there = lines.near({last.x, last.y}, OnLine);
    return std::ranges::any_of(lines.near({first.x, first.y}, OnLine), [&](int line) { return std::ranges::count(there, line) > 0; });
}

enum class TFate { Milled, Open, TooNarrow };

// What lies within others that overlap fares as they do. So do short strokes that cross: closed for milling, they are one contour.
TFate FateOf(const TVectorArray& contour, const TContourMap& milled, const TContourMap& open, const TContourMap& narrow)
{
    bool isOpen = false, isNarrow = false;
    for (size_t i = 1; i < contour.size(); i++) {
        if (LiesOn(narrow, contour[i - 1], contour[i])) isNarrow = true;
        else if (LiesOn(open, contour[i - 1], contour[i])) isOpen = true;
        else if (LiesOn(milled, contour[i - 1], contour[i])) return TFate::Milled;
    }
    const auto isInNarrow = [&](const TVectorRecord& r) { return narrow.winding({r.x, r.y}) != 0 || !narrow.near({r.x, r.y}, OnLine).empty(); };
    if (isNarrow || (!isOpen && std::ranges::all_of(contour, isInNarrow))) return TFate::TooNarrow;
    return isOpen ? TFate::Open : TFate::Milled;
}

}  // namespace

TVectorArray ContoursWithoutWay(const TVectorArray& contours, const TVectorArray& ways, float distance)
{
    constexpr double facets = 0.02;
    auto left = PolygonsOf(contours);
    const TContourMap map(left);
    for (size_t i = 1; i < ways.size(); i++) {
        if (!IsLineTo(ways[i])) continue;
        const auto middle = MidpointRecord(ways[i - 1], ways[i]);              // corners may lie farther away
        for (const int beside : map.near({middle.x, middle.y}, distance + facets)) left[size_t(beside)].clear();
    }
    std::erase_if(left, [](const TPolygon& polygon) { return polygon.empty(); });
    return RecordsOfCurves(left, OffsetLeft);
}

TMilledOriginals DivideOriginals(const TVectorArray& milled, const TVectorArray& open, const TVectorArray& narrow)
{
    const TContourMap milledLines(LinesOf(milled)), openLines(LinesOf(open)), narrowAreas(PolygonsOf(narrow));
    const auto records = ReadVectorFile(SelectionFile);
    const size_t drawn = SelectionActive ? records.size() : WithoutLayerTexts(records).size();
    TMilledOriginals divided;
    int narrowBefore = 0;
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray element(records.begin() + first, records.begin() + last), shapes = element, staying;
        PenUpPointsToStarts(shapes);
        bool some = false;
        for (auto contour : SplitContours(shapes)) {
            const auto fate = FateOf(contour, milledLines, openLines, narrowAreas);
            if (fate != TFate::Milled) Append(staying, contour);
            contour[0].z = float(-narrowBefore);
            if (fate == TFate::Milled) Append(divided.contours, contour);
            if (fate == TFate::TooNarrow) Append(divided.tooNarrow, contour), narrowBefore++;
            some = some || fate == TFate::Milled;
        }
        if (!some) staying = element;         // a group stays one
        if (first >= drawn) divided.staying.texts = divided.staying.texts || !staying.empty();
        else Append(divided.staying.contours, staying);
    }
    return divided;
}
