#include "paths/path_sorting.h"

#include <cmath>

#include "store/line_grid.h"
#include "store/point_grid.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

constexpr float JoinedShare = 0.7f;           // of the line spacing: neighbouring lines are that close at their ends

bool IsPathPoint(int kind) { return kind == KindPoint || kind == KindContour || kind == KindLine; }

// A thousandth longer at both ends, so that lines that only just miss each other count as crossing.
TPlaneLine Lengthened(const TVectorRecord& from, const TVectorRecord& to)
{
    const double dx = 0.001 * (double(to.x) - from.x), dy = 0.001 * (double(to.y) - from.y);
    return {from.x - dx, from.y - dy, to.x + dx, to.y + dy};
}

// The edges that a cutting move mustn't cross.
class TBarrier {
public:
    explicit TBarrier(std::span<const TVectorRecord> contours) : edges(EdgesOf(contours)), grid(edges) {}
    bool stops(const TVectorRecord& from, const TVectorRecord& to) const
    {
        if (edges.empty()) return false;
        const auto move = Lengthened(from, to);
        return grid.visitCells(move, [&](int cell) {
            for (const int edge : grid.linesIn(cell)) {
                const auto crossing = CrossingOf(move, edges[edge]);
                if (crossing && crossing->onFirst >= 0 && crossing->onFirst <= 1 && crossing->onSecond >= 0 && crossing->onSecond <= 1) return true;
            }
            return false;
        });
    }

private:
    static std::vector<TPlaneLine> EdgesOf(std::span<const TVectorRecord> contours)
    {
        std::vector<TPlaneLine> edges;
        const TVectorRecord* previous = nullptr;
        for (const auto& record : contours) {
            if (!IsPathPoint(record.kind)) continue;
            if (previous && record.kind != KindContour) edges.push_back(Lengthened(*previous, record));
            previous = &record;
        }
        return edges;
    }

    std::vector<TPlaneLine> edges;
    TLineGrid grid;
};

// Appended to a path before it, the start becomes a point on the way; before a 3-D line it is left out.
void AppendPath(TVectorArray& output, std::span<const TVectorRecord> path, bool joined)
{
    for (size_t i = 0; i < path.size(); i++) {
        if (!IsPathPoint(path[i].kind)) continue;
        auto record = path[i];
        if (i == 0 && joined) {
            if (path.size() < 2 || path[1].kind == KindLine) continue;
            record.kind = KindPoint;
        }
        output.push_back(record);
    }
}

struct TContourIndexEntry {
    int first = 0, last = 0;                  // record numbers; the first is the contour's start
    float startX = 0, startY = 0, endX = 0, endY = 0;
    float tolerance = 0;                      // how far away the next path may start and still be joined
};
using TContourIndex = std::vector<TContourIndexEntry>;

TContourIndex BuildContourIndex(std::span<const TVectorRecord> records, float tolerance)
{
    constexpr size_t fewestRecords = 4;
    TContourIndex index;
    if (records.size() < fewestRecords) return index;
    TContourIndexEntry entry;
    bool open = false;
    const auto close = [&] {
        if (open && entry.last > entry.first) index.push_back(entry);
    };
    for (int i = 0; i < int(records.size()); i++) {
        const auto& record = records[i];
        if (record.kind == KindLayer && record.z > 0) tolerance = JoinedShare * record.z;
        if (record.kind == KindContour) {
            close();
            entry = {.first = i, .startX = record.x, .startY = record.y, .tolerance = tolerance};
            open = true;
        }
        if (!open) continue;
        entry.last = i;
        if (!IsPathPoint(record.kind)) continue;
        entry.endX = record.x;
        entry.endY = record.y;
    }
    close();
    return index;
}

TVectorArray Sorted(std::span<const TVectorRecord> records, const TContourIndex& index, std::span<const TVectorRecord> contours, const TPathSorting& how)
{
    const TBarrier barrier(contours);
    const int count = int(index.size());
    const auto entryAt = [&](int place) -> const TContourIndexEntry& { return index[how.fromFirst ? place : count - 1 - place]; };
    TVectorArray starts;
    for (int place = 0; place < count; place++) starts.push_back({KindPoint, entryAt(place).startX, entryAt(place).startY, 0});

    TPointGrid waiting(starts);
    std::vector<bool> done(count, false);
    int firstWaiting = 0;
    TVectorArray output;
    TVectorRecord here = starts[0];
    bool joined = false;
    for (int next = waiting.nearest(here); next >= 0; next = waiting.nearest(here)) {
        const auto& path = entryAt(next);
        const auto& start = starts[next];
        const bool near = how.ignoreDistance || std::hypot(start.x - here.x, start.y - here.y) < path.tolerance;
        if (joined && (!near || barrier.stops(here, start))) {
            while (done[firstWaiting]) firstWaiting++;
            here = starts[firstWaiting];
            joined = false;
            continue;
        }
        AppendPath(output, records.subspan(path.first, path.last - path.first + 1), joined);
        waiting.remove(next);
        done[next] = true;
        here = {KindPoint, path.endX, path.endY, 0};
        joined = true;
    }
    return output;
}

void Draw(std::span<const TVectorRecord> records, int pen)
{
    SetDrawMode(CopyMode, pen);
    for (const auto& record : records) DrawVectorRecord(record);
    FlushPolygonBuffer();
}

}  // namespace

TVectorArray SortedPaths(const TVectorArray& paths, std::span<const TVectorRecord> contours, const TPathSorting& how)
{
    const auto index = BuildContourIndex(paths, JoinedShare * how.tolerance);
    TVectorArray sorted;
    if (index.empty()) AppendPath(sorted, paths, false);             // a single line needs no order
    else sorted = Sorted(paths, index, contours, how);
    if (how.pen > 0) Draw(sorted, how.pen);
    return sorted;
}
