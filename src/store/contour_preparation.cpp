#include "store/contour_preparation.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

constexpr int ErrorTooFewRecords = 100;
constexpr double PointsMeet = 0.005;

double TwiceArea(const TVectorRecord& a, const TVectorRecord& q, const TVectorRecord& n)
{
    return std::abs((double(a.x) - q.x) * (double(a.y) - n.y) - (double(a.x) - n.x) * (double(a.y) - q.y));
}

// Drops points that span next to no area with the last one kept and the next. On slow bends, where each
// point alone spans none, the middle of what was dropped is looked at too.
TVectorArray DropByArea(const TVectorArray& points, double limit)
{
    TVectorArray kept{points.front()};
    size_t last = 0;
    for (size_t i = 1; i + 1 < points.size(); i++) {
        const size_t middle = i - (i - last) / 2;
        const size_t found = TwiceArea(kept.back(), points[i], points[i + 1]) > limit ? i
                           : i - last > 2 && TwiceArea(kept.back(), points[middle], points[i + 1]) > limit ? middle : 0;
        if (found == 0) continue;
        kept.push_back(points[found]);
        last = found;
    }
    kept.push_back(points.back());
    return kept;
}

bool Meet(const TVectorRecord& a, const TVectorRecord& b)
{
    return std::abs(a.x - b.x) <= PointsMeet && std::abs(a.y - b.y) <= PointsMeet;
}

// Keeps a point where the contour leaves the line that it took after the last one kept.
TVectorArray DropByDirection(const TVectorArray& points, double limit)
{
    TVectorArray kept{points.front()};
    auto anchor = points.front(), running = anchor;
    double dx = 0, dy = 0;
    for (const auto& p : points) {
        if (Meet(p, running)) continue;
        const double x = double(p.x) - anchor.x, y = double(p.y) - anchor.y;
        const bool newLine = dx == 0 && dy == 0;
        const double deviation = newLine ? 0 : std::abs(dx) > std::abs(dy) ? std::abs(y - dy * x / dx) : std::abs(x - dx * y / dy);
        if (deviation > limit) {
            kept.push_back(running);
            anchor = running;
        }
        if (newLine || deviation > limit) {
            dx = double(p.x) - anchor.x;
            dy = double(p.y) - anchor.y;
        }
        running = p;
    }
    kept.push_back(running);
    return kept;
}

void CloseContour(TVectorArray& contour)
{
    const TVectorRecord end{KindPoint, contour.front().x, contour.front().y, contour.front().z};
    if (Meet(contour.back(), end)) contour.back() = end;
    else contour.push_back(end);
}

// Contours on their way into closed ones: from the end of each to the nearest start that is still free.
class TChains {
public:
    explicit TChains(const TVectorArray& all);
    bool closedAlone(int contour);
    bool close(int first, double limit);      // false: the chain from here stays open within the limit
    void leaveOut(int contour) { free.remove(contour); }
    void bringBack(int contour) { free.restore(contour); }

    struct TContour { size_t first, last; bool written = false; };
    std::vector<TContour> contours;
    TVectorArray joined;

private:
    static TVectorArray starts(const TVectorArray& records, std::vector<TContour>& contours);
    void write(const std::vector<int>& chain);

    const TVectorArray& records;
    TPointGrid free;
};

TVectorArray TChains::starts(const TVectorArray& records, std::vector<TContour>& contours)
{
    for (size_t i = 0; i < records.size(); i++) {
        if (records[i].kind == KindContour) contours.push_back({i, i});
        else if (!contours.empty()) contours.back().last = i;
    }
    std::erase_if(contours, [](const TContour& c) { return c.first == c.last; });
    TVectorArray starts;
    for (const auto& c : contours) starts.push_back(records[c.first]);
    return starts;
}

TChains::TChains(const TVectorArray& all) : records(all), free(starts(all, contours)) {}

void TChains::write(const std::vector<int>& chain)
{
    for (const int link : chain) {
        auto& c = contours[link];
        for (size_t i = link == chain.front() ? c.first : c.first + 1; i <= c.last; i++)
            joined.push_back({records[i].kind, records[i].x, records[i].y, 0});
        c.written = true;
    }
    const auto& start = records[contours[chain.front()].first];
    if (joined.back().x != start.x || joined.back().y != start.y) joined.push_back({KindPoint, start.x, start.y, 0});
}

bool TChains::closedAlone(int contour)
{
    const auto& c = contours[contour];
    if (!SamePoint(records[c.first], records[c.last])) return false;
    write({contour});
    return true;
}

// The contour's own start is still free, too: reaching it closes the chain.
bool TChains::close(int first, double limit)
{
    std::vector<int> chain{first};
    for (;;) {
        const int next = free.nearest(records[contours[chain.back()].last], limit);
        if (next == first) break;
        if (next < 0) {
            for (size_t i = chain.size() - 1; i > 0; i--) free.restore(chain[i]);
            return false;
        }
        chain.push_back(next);
        free.remove(next);
    }
    write(chain);
    return true;
}

}  // namespace

double PreparationScale(const TVectorArray& records, const TContourPreparation& how)
{
    if (how.scaleMode == ScaleNone || how.scaleMode == PlainCopy) return 1;
    constexpr double parts[] = {50, 100, 200, 500};
    double scale = 1;
    if (how.scaleMode <= ScaleBy50 && how.scaleMode >= ScaleBy500) {
        TExtents3D box;
        for (const auto& r : records)
            if (r.kind >= KindPoint && r.kind <= KindLine) WidenExtentsXY(box, r);
        scale = std::max(box.max.x - box.min.x, box.max.y - box.min.y) / parts[-how.scaleMode - 1];
    }
    return how.sizeFactor > 1 ? scale * how.sizeFactor : scale;
}

TVectorArray PrepareContours(const TVectorArray& records, const TContourPreparation& how)
{
    if (how.scaleMode == PlainCopy) return records;
    const double tolerance = how.tolerance > 0.0001f ? how.tolerance : 0.0001, scale = PreparationScale(records, how);
    TVectorArray prepared, contour;
    const auto finish = [&] {
        if (contour.size() > 3) {
            auto thin = DropByDirection(DropByArea(contour, tolerance * scale * scale), tolerance * scale);
            CloseContour(thin);
            if (thin.size() >= 4) Append(prepared, thin);
        }
        contour.clear();
    };
    for (const auto& r : records) {
        if (r.kind == KindContour) finish(), contour.push_back(r);
        else if (r.kind == KindPenUp || StartsGroupShape(r)) finish(), contour.push_back({KindContour, r.x, r.y, 0});
        else if (r.kind == KindPoint && !contour.empty()) contour.push_back(r);
        else if (r.kind == KindLine && !contour.empty()) contour.push_back({KindPoint, r.x, r.y, 0});
    }
    finish();
    return prepared;
}

bool PrepareContourFile(std::string_view source, std::string_view target, int color, const TContourPreparation& how)
{
    const auto records = ReadVectors(source);
    if (!records || !WriteVectorFile(target, PrepareContours(*records, how))) return false;
    if (color > 0) DrawVectorFile(target, CopyMode, color, KeepPathColors | KeepLayerColors);
    return true;
}

bool JoinContoursToClosed(std::string_view source, std::string_view target, float tolerance)
{
    auto records = ReadVectorFile(source);
    PenUpPointsToStarts(records);
    for (auto& r : records)
        if (r.kind == KindPenUp) r.kind = KindContour;

    TChains chains(records);
    const int count = int(chains.contours.size());
    const auto closeAll = [&](auto close) {   // a chain takes only contours that come after its first
        std::vector<int> open;
        for (int i = 0; i < count; i++) {
            if (chains.contours[i].written) continue;
            if (!close(i)) open.push_back(i);
            chains.leaveOut(i);
        }
        for (const int i : open) chains.bringBack(i);
    };
    closeAll([&](int i) { return chains.closedAlone(i); });
    closeAll([&](int i) { return chains.close(i, tolerance); });
    closeAll([&](int i) { return chains.close(i, 1e30); });
    if (!WriteVectorFile(target, chains.joined)) return false;
    return chains.joined.size() >= 4 || Fail(ErrorTooFewRecords);
}
