#include "store/elements.h"

#include <algorithm>
#include <utility>

namespace {

// A drill that lifts goes straight up and down again within its hole.
bool LiftsInPlace(const TVectorRecord& from, const TVectorRecord& r) { return r.kind == KindPenUp && from.x == r.x && from.y == r.y; }

}  // namespace

size_t ElementEnd(std::span<const TVectorRecord> records, size_t first)
{
    if (!StartsElement(records[first].kind) && !ContinuesElement(records[first].kind)) return first + 1;
    bool feedChanged = false;
    for (size_t end = first + 1;;) {
        size_t next = end;
        while (next < records.size() && ChangesFeed(records[next].kind)) next++;
        const bool goesOn = next < records.size() && (ContinuesElement(records[next].kind) || LiftsInPlace(records[end - 1], records[next]));
        if (!goesOn) return feedChanged ? next : end;    // whoever changes the feed on the way puts it back at the end
        feedChanged |= next > end;
        end = next + 1;
    }
}

std::vector<TElementRange> ElementsOf(std::span<const TVectorRecord> records)
{
    std::vector<TElementRange> elements;
    for (size_t first = 0; first < records.size();) {
        const size_t end = ElementEnd(records, first);
        if (IsPlace(records[first])) elements.push_back({first, end});
        first = end;
    }
    return elements;
}

TElementRange ElementAround(std::span<const TVectorRecord> records, size_t record)
{
    TElementRange element{0, 0};
    while (element.last <= record) element = {element.last, ElementEnd(records, element.last)};
    return element;
}

std::vector<TFeedOnWay> TakeFeeds(TVectorArray& element)
{
    std::vector<TFeedOnWay> feeds;
    size_t behind = std::ranges::count_if(element, [](const auto& r) { return !ChangesFeed(r.kind); });
    for (const auto& r : element) {
        if (ChangesFeed(r.kind)) feeds.push_back({behind, r});
        else behind--;
    }
    std::erase_if(element, [](const auto& r) { return ChangesFeed(r.kind); });
    return feeds;
}

void PutFeedsBack(TVectorArray& element, std::span<const TFeedOnWay> feeds)
{
    const size_t points = element.size();                  // the start stays in front
    for (size_t i = 0; i < feeds.size(); i++) {
        const size_t before = points - std::min(feeds[i].behind, points - 1);
        element.insert(element.begin() + (before + i), feeds[i].feed);
    }
}

void PenUpPointsToStarts(TVectorArray& records)
{
    float mark = 0;
    for (auto& r : records) {
        if (StartsElement(r.kind)) mark = r.kind == KindContour ? +r.z : 0;
        if (StartsGroupShape(r)) r = {KindContour, r.x, r.y, mark};
    }
}

void JoinToGroup(TVectorArray& elements)
{
    bool first = true;
    for (auto& r : elements)
        if (r.kind == KindContour && !std::exchange(first, false)) r = {KindPoint, r.x, r.y, PenUpDepth};
}
