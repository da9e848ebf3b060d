// What an element of the drawing is: its start, its points with their depths, the further shapes of its group, and the
// feeds that change on its way. Whoever picks, moves, copies, turns, orders, cleans, splits, groups, saves or mills
// elements asks here where they begin and end. What lies between them are the heads and ends of tool paths, which stay.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"

constexpr bool StartsElement(int kind) { return kind == KindContour || kind == KindPenUp || kind == KindContour28; }
constexpr bool ContinuesElement(int kind)
{
    return kind == KindPoint || kind == KindLine || kind == KindCurveEnd || kind == KindCurvePoint || kind == KindNoOutput;
}
constexpr bool ChangesFeed(int kind) { return kind == KindToolPlunge || kind == KindToolDepths; }     // within an element; also in the head of a path
constexpr bool StartsGroupShape(const TVectorRecord& r) { return r.kind == KindPoint && r.z <= PenUpDepth; }
constexpr bool IsPlace(const TVectorRecord& r) { return StartsElement(r.kind) || ContinuesElement(r.kind); }
constexpr bool BeginsContour(const TVectorRecord& r) { return StartsElement(r.kind) || StartsGroupShape(r); }
constexpr bool DrawsLine(const TVectorRecord& r) { return r.kind == KindLine || (r.kind == KindPoint && !StartsGroupShape(r)); }
constexpr bool IsPathBorder(const TVectorRecord& r) { return r.kind == KindToolShape || r.kind == KindPathEnd; }     // a tool path begins or ends

// Calls visit(from, to) for each line that is drawn.
template <class TVisit>
void VisitLines(std::span<const TVectorRecord> records, TVisit visit)
{
    TVectorRecord from;
    for (const auto& to : records) {
        if (DrawsLine(to)) visit(from, to);
        else if (!BeginsContour(to)) continue;
        from = to;
    }
}

struct TElementRange { size_t first, last; };            // last is one behind its end
size_t ElementEnd(std::span<const TVectorRecord> records, size_t first);         // a record that belongs to no element stands alone
TElementRange ElementAround(std::span<const TVectorRecord> records, size_t record);
std::vector<TElementRange> ElementsOf(std::span<const TVectorRecord> records);   // without what lies between them

// The feeds that change on an element's way, for whoever changes its points: each stays as many records before the end.
struct TFeedOnWay { size_t behind; TVectorRecord feed; };
std::vector<TFeedOnWay> TakeFeeds(TVectorArray& element);
void PutFeedsBack(TVectorArray& element, std::span<const TFeedOnWay> feeds);

// Each shape of a group as an element of its own, with the mark or object number of the group, and a group of such shapes again.
void PenUpPointsToStarts(TVectorArray& records);
void JoinToGroup(TVectorArray& elements);                // all there are; the first one's mark holds for the group
