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

// One that only crosses there, such as a centre line, is at one of both places at most.
bool LiesOn(const TContourMap& lines, const TVectorRecord& from, const TVectorRecord& to)
{
    constexpr double onLine = 0.005;          // offsets thin their contours
    const auto middle = MidpointRecord(from, to), first = MidpointRecord(from, middle), last = MidpointRecord(middle, to);
    const auto there = lines.near({last.x, last.y}, onLine);
    return std::ranges::any_of(lines.near({first.x, first.y}, onLine), [&](int line) { return std::ranges::count(there, line) > 0; });
}

// What lies within others that overlap is cut with them.
bool HasPath(const TVectorArray& contour, const TContourMap& milled, const TContourMap& without)
{
    bool isWithout = false;
    for (size_t i = 1; i < contour.size(); i++) {
        if (LiesOn(without, contour[i - 1], contour[i])) isWithout = true;
        else if (LiesOn(milled, contour[i - 1], contour[i])) return true;
    }
    return !isWithout;
}

bool HadNoRoom(const TVectorArray& contour, const TContourMap& narrow)
{
    for (size_t i = 1; i < contour.size(); i++)
        if (LiesOn(narrow, contour[i - 1], contour[i])) return true;
    return false;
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
    const TContourMap milledLines(LinesOf(milled)), others(LinesOf(JoinContours({open, narrow}))), narrowLines(LinesOf(narrow));
    const auto records = ReadVectorFile(SelectionFile);
    const size_t drawn = SelectionActive ? records.size() : WithoutLayerTexts(records).size();
    TMilledOriginals divided;
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray element(records.begin() + first, records.begin() + last), shapes = element, staying;
        PenUpPointsToStarts(shapes);
        bool some = false;
        for (const auto& contour : SplitContours(shapes)) {
            const bool hasPath = HasPath(contour, milledLines, others);
            auto& target = hasPath ? divided.contours : staying;
            Append(target, contour);
            if (!hasPath && HadNoRoom(contour, narrowLines)) Append(divided.tooNarrow, contour);
            some = some || hasPath;
        }
        if (!some) staying = element;         // a group stays one
        if (first >= drawn) divided.staying.texts = divided.staying.texts || !staying.empty();
        else Append(divided.staying.contours, staying);
    }
    return divided;
}
