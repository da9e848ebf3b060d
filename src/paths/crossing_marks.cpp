#include "paths/crossing_marks.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>

#include "paths/contours.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/view_marks.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"

namespace {

constexpr size_t ManyRecords = 100000;                    // the search takes long enough to be watched
constexpr int MarkKind = 1, MarkColor = 13;

// --- the search ----------------------------------------------------------------------------------

struct TContourLines {
    std::vector<TPlaneLine> lines;
    std::vector<bool> goesOn;                             // from the end of the line before
    TVectorArray points;                                  // their ends
};

TContourLines LinesOf(const TVectorArray& records)
{
    TContourLines found;
    TVectorRecord start, before;
    for (const auto& r : records) {
        if (r.kind == KindContour || r.kind == KindContour28 || r.kind == KindPenUp || StartsGroupShape(r)) {
            start = before = {KindContour, r.x, r.y, 0};
            continue;
        }
        const auto isAt = [&r](const TVectorRecord& p) { return std::abs(r.x - p.x) < SamePointDistance && std::abs(r.y - p.y) < SamePointDistance; };
        if ((r.kind != KindPoint && r.kind != KindLine) || before.kind == KindEmpty || isAt(before)) continue;
        const auto& end = isAt(start) ? start : r;        // else the last line of a contour could cross its first by a hair
        found.lines.push_back({before.x, before.y, end.x, end.y});
        found.goesOn.push_back(before.kind != KindContour);
        before = {r.kind, end.x, end.y, 0};
        found.points.push_back(before);
    }
    return found;
}

class TCrossingSearch {
public:
    TCrossingSearch(const TContourLines& contours, bool shown, size_t places) : drawing(contours), show(shown), mostPlaces(places) {}

    TCrossings Run()
    {
        FindCrossingLines();
        FindNearPoints();
        return std::move(found);
    }

private:
    void FindCrossingLines()
    {
        const TLineGrid grid(drawing.lines);
        const int cells = grid.cellCount(), step = std::max(cells / 200, 1);
        if (show) ProgressStartIfOn(cells);
        for (int cell = 0; cell < cells && !found.stopped; cell++) {
            const auto lines = grid.linesIn(cell);
            for (size_t i = 0; i < lines.size() && !found.stopped; i++)
                for (size_t j = i + 1; j < lines.size() && !found.stopped; j++) Test(grid, cell, lines[i], lines[j]);
            if (cell % step != step - 1) continue;
            if (show) ProgressUpdate(cell);
            found.stopped = found.stopped || EscPressed();
        }
    }

    void Test(const TLineGrid& grid, int cell, int first, int second)
    {
        constexpr double nearStart = 0.00001, nearEnd = 0.999999;      // contours that touch don't cross
        if (second == first + 1 && drawing.goesOn[second]) return;
        const auto& line = drawing.lines[first];
        const auto crossing = CrossingOf(line, drawing.lines[second]);
        if (!crossing || std::min(crossing->onFirst, crossing->onSecond) <= nearStart || std::max(crossing->onFirst, crossing->onSecond) >= nearEnd) return;
        const double x = line.x1 + crossing->onFirst * (line.x2 - line.x1), y = line.y1 + crossing->onFirst * (line.y2 - line.y1);
        if (grid.cellAt(x, y) == cell && Add({KindPoint, float(x), float(y)})) found.crossings++;      // else the cell of that place counts it
    }

    // Along one direction, near points are neighbours. A slanted one, as many points of a drawing stand in rows and columns.
    void FindNearPoints()
    {
        const auto& points = drawing.points;
        std::vector<std::pair<double, int>> order;
        for (size_t i = 0; i < points.size(); i++) order.push_back({points[i].x * 0.8090169944 + points[i].y * 0.5877852523, int(i)});
        std::ranges::sort(order);
        for (auto i = order.begin(); i != order.end() && !found.stopped; ++i)
            for (auto j = i + 1; j != order.end() && j->first - i->first < SamePointDistance && !found.stopped; ++j) {
                const auto &a = points[i->second], &b = points[j->second];
                if (PointDistance(a, b) < SamePointDistance && Add({KindPoint, b.x, b.y})) found.nearPoints++;
            }
    }

    bool Add(TVectorRecord2D place)
    {
        if (found.places.size() == mostPlaces) return !(found.stopped = true);
        found.places.push_back(place);
        if (show) DrawPointMarker(MarkKind, place.x, place.y);
        return true;
    }

    const TContourLines& drawing;
    bool show;
    size_t mostPlaces;
    TCrossings found;
};

void TellUser(const TCrossings& found)
{
    const std::string lineBreak = "\r\n";
    if (found.crossings > 0) InfoBox(std::to_string(found.crossings) + lineBreak + GetProgramText(1616));
    if (found.nearPoints == 0) return;
    std::string text = GetProgramText(1886) + "  " + std::to_string(found.nearPoints);
    for (const int line : {1887, 1888, 1889}) text += lineBreak + GetProgramText(line);
    InfoBox(text);
}

// --- small loops ---------------------------------------------------------------------------------

// Point 0 is the last point again, and line i ends at point i. Where it crosses a later one, the points from i to last make a loop:
// they all move to the crossing, and one stays.
bool CutSmallLoops(TVectorArray& contour, float cellWidth, float cellHeight)
{
    constexpr float widest = 4;
    const size_t count = contour.size() - 1;
    const auto at = [&](size_t i) -> TVectorRecord& { return contour[i > count ? i - count : i]; };
    const auto lineTo = [&](size_t i) { return TPlaneLine{at(i - 1).x, at(i - 1).y, at(i).x, at(i).y}; };
    const auto widthWith = [&](const TVectorRecord& place, size_t first, size_t last, float enough) {      // of the points, in cells
        TExtents3D box;
        WidenExtentsXY(box, place);
        float width = 0;
        for (size_t i = first; i <= last && width <= enough; i++) {
            WidenExtentsXY(box, at(i));
            width = std::max((box.max.x - box.min.x) / cellWidth, (box.max.y - box.min.y) / cellHeight);
        }
        return width;
    };
    for (size_t i = 1; i <= count; i++)
        for (size_t last = i + 1; last + 2 < i + count && widthWith(at(i), last, last, widest) <= widest; last++) {
            const auto line = lineTo(i);
            const auto crossing = CrossingOf(line, lineTo(last + 1));
            if (!crossing || std::min(crossing->onFirst, crossing->onSecond) <= 0 || std::max(crossing->onFirst, crossing->onSecond) >= 1) continue;
            const double x = line.x1 + crossing->onFirst * (line.x2 - line.x1), y = line.y1 + crossing->onFirst * (line.y2 - line.y1);
            const TVectorRecord place{KindPoint, float(x), float(y)};
            const float width = widthWith(place, i, last, widest);
            if (width > widest || widthWith(place, last + 1, i + count - 1, width) < width) continue;      // the rest is the smaller loop
            for (size_t point = i; point <= last; point++) {
                auto& r = at(point);
                r.x = place.x, r.y = place.y;
                if (point > i) r.kind = KindEmpty;
            }
            contour[0].x = contour[count].x, contour[0].y = contour[count].y;
            break;
        }
    const bool cut = std::erase_if(contour, [](const auto& r) { return r.kind == KindEmpty; }) > 0;
    contour[0].x = contour.back().x, contour[0].y = contour.back().y;
    return cut;
}

}  // namespace

TCrossings FindCrossings(const TVectorArray& records, bool show, int mostPlaces)
{
    if (show) {
        HideSoftCursor();
        SetDrawMode(CopyMode, MarkColor);
    }
    const auto lines = LinesOf(records);
    return TCrossingSearch(lines, show, mostPlaces).Run();
}

bool MarkContourCrossings(const TVectorArray& records, bool redraw)
{
    if (records.empty()) return true;
    const auto found = FindCrossings(records, records.size() > ManyRecords);
    TCrossingMarks marks;
    for (const auto& place : found.places) marks.Add(place.x, place.y);
    PutParam(CrossingMarksBlock, marks);
    if (redraw) RedrawInMode(ModeDrawing);
    if (found.places.empty()) return found.stopped;
    TellUser(found);
    return true;
}

void ForgetMarks() { PutParam(CrossingMarksBlock, TCrossingMarks{}); }

void ReduceContourPoints(TVectorArray& contours, float cellWidth, float cellHeight)
{
    auto reduced = SplitContours(contours);
    for (auto& contour : reduced)              // the loop around one that went may be small now
        while (SamePoint(contour.front(), contour.back()) && CutSmallLoops(contour, cellWidth, cellHeight)) {}
    contours = JoinContours(reduced);
}
