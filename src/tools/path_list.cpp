#include "tools/path_list.h"

#include <algorithm>

#include "store/plane_geometry.h"
#include "tools/path_file_tools.h"

TPathList::TPathList(TVectorArray layer) : records(std::move(layer))
{
    for (const auto& [tool, record] : CollectPathTools(records))
        if (const auto first = size_t(record - RecordsBeforeTool); records[first].kind == KindBoxMin) paths.push_back({first, records.size(), tool});
    for (size_t i = 0; i < paths.size(); i++) {
        const auto next = records.begin() + (i + 1 < paths.size() ? paths[i + 1].first : records.size());
        const auto last = std::find_if(records.begin() + paths[i].first, next, [](const auto& r) { return r.kind == KindPathEnd; });
        paths[i].end = (last == next ? next : last + 1) - records.begin();
    }
}

TVectorArray TPathList::recordsOf(size_t path) const
{
    return {records.begin() + paths[path].first, records.begin() + paths[path].end};
}

size_t TPathList::startingNearest(const TVectorRecord& point) const
{
    size_t nearest = 0;
    float distance = 1e30f;
    for (size_t path = 0; path < paths.size(); path++)
        for (size_t i = paths[path].first; i < paths[path].end; i++) {
            const auto& r = records[i];
            if ((r.kind != KindContour && r.kind != KindPenUp) || PointDistance(r, point) >= distance) continue;
            distance = PointDistance(r, point);
            nearest = path;
        }
    return nearest;
}

TVectorArray TPathList::replaced(size_t path, const TVectorArray& replacement) const
{
    TVectorArray layer(records.begin(), records.begin() + paths[path].first);
    Append(layer, replacement);
    layer.insert(layer.end(), records.begin() + paths[path].end, records.end());
    return layer;
}

TVectorArray TPathList::reordered(std::span<const size_t> order) const
{
    TVectorArray layer;
    const auto copy = [&](size_t from, size_t to) { layer.insert(layer.end(), records.begin() + from, records.begin() + to); };
    size_t copied = 0;
    for (size_t place = 0; place < paths.size(); place++) {
        copy(copied, paths[place].first);
        copy(paths[order[place]].first, paths[order[place]].end);
        copied = paths[place].end;
    }
    copy(copied, records.size());
    return layer;
}
