#include "paths/end_feed.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/hatch_clearing.h"
#include "services/parameter_store.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

constexpr float Nearly = 0.01f;
constexpr int ColorTab = ColorRed, ColorTabThere = 13, MarkTabThere = 6;

// The point that lies so far before the end, made on the way if need be, or the contour's start. New feeds have no place: it
// doesn't go back over them.
size_t PointBeforeEnd(TVectorArray& contour, float length)
{
    size_t i = contour.size() - 1;
    for (float left = length; i > 0 && contour[i].kind != KindContour && !IsToolRecord(contour[i]) && !IsToolRecord(contour[i - 1]); i--) {
        const auto from = contour[i - 1], to = contour[i];
        const float step = PointDistance(from, to);
        if (std::abs(step - left) <= Nearly) return i - 1;
        if (step > left) {
            const float share = left / step;
            const bool flat = to.kind == KindPoint && from.kind != KindLine;
            const float x = std::lerp(+to.x, +from.x, share), y = std::lerp(+to.y, +from.y, share);
            contour.insert(contour.begin() + i, {flat ? KindPoint : KindLine, x, y, flat ? 0 : std::lerp(+to.z, +from.z, share)});
            return i;
        }
        left -= step;
    }
    return i;
}

// Measured along its longest line and across it.
bool IsLargerThan(const TVectorArray& contour, float limit)
{
    float longest = 0;
    double angle = 0;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        if (b.kind == KindContour || PointDistance(a, b) <= longest) continue;
        longest = PointDistance(a, b);
        angle = std::atan2(double(b.y) - a.y, double(b.x) - a.x);
    }
    auto turned = contour;
    RotateRecords(turned, contour[0].x, contour[0].y, float(-angle));
    const auto box = VectorArrayExtents(turned);
    constexpr float rounding = 0.0001f;       // a line has no width, also when it is turned
    return box.max.x - box.min.x > limit + rounding && box.max.y - box.min.y > limit + rounding;
}

}  // namespace

void ReduceFeedAtContourEnd(TVectorArray& contour, float sizeLimit, const TToolRecord& tool)
{
    const auto settings = GetParam(CutOutBlock);
    if (tool.VXY < 0.01f || settings.EndFeedDistance < 0.01f || settings.EndFeedPercent > 99) return;
    if (contour.size() < 2 || !IsLargerThan(contour, std::abs(sizeLimit))) return;
    const size_t from = PointBeforeEnd(contour, settings.EndFeedDistance);
    const float slow = std::max(tool.VXY * settings.EndFeedPercent / 100, 0.01f);
    contour.insert(contour.begin() + from + 1, {KindToolDepths, slow, tool.FEt, tool.Off});
    contour.push_back({KindToolDepths, tool.VXY, tool.FEt, tool.Off});                    // for whatever follows in the path
}

void SlowRamps(TVectorArray& path, const TToolRecord& tool, size_t first)
{
    constexpr float upright = 5, sameFeed = 0.02f;        // millimetres down for one across; share
    if (tool.EVZ <= 0) return;
    TVectorArray slowed;
    float wanted = tool.VXY, feed = wanted;
    size_t slower = 0;                        // where the feed of this way down stands: it has one alone, also where its slope changes all the time
    const auto change = [&](float to) {
        if (std::abs(to - feed) <= sameFeed * feed) return;
        if (feed < wanted && to < wanted) {
            if (to < feed) slowed[slower].x = feed = to;
            return;
        }
        slower = slowed.size();
        slowed.push_back({KindToolDepths, to, tool.FEt, tool.Off});
        feed = to;
    };
    TVectorRecord at{};
    for (const auto& r : std::span(path).subspan(first)) {
        const float across = PointDistance(at, r), down = r.kind == KindLine ? r.z - at.z : 0;
        if (r.kind == KindToolDepths) wanted = feed = r.x;
        else if (down > 0 && down < upright * across) change(std::min(wanted, tool.EVZ * std::hypot(across, down) / down));
        else if (r.kind == KindLine || r.kind == KindPoint) change(wanted);
        slowed.push_back(r);
        if (!IsToolRecord(r)) at = {KindLine, r.x, r.y, r.kind == KindLine ? +r.z : r.kind == KindPoint ? +tool.FEt : 0};
    }
    change(wanted);
    path.resize(first);
    Append(path, slowed);
}

bool MarkTabAtContourEnd(TVectorArray& contour, float length, float depth)
{
    if (contour.size() < 2) return true;
    auto raised = contour;
    auto feeds = TakeFeeds(raised);
    const size_t before = raised.size(), from = PointBeforeEnd(raised, length);
    const auto there = std::find_if(raised.begin() + from, raised.end(), [](const auto& r) { return r.kind == KindLine; });
    if (there != raised.end()) {
        SetDrawMode(CopyMode, ColorTabThere);
        DrawPointMarker(MarkTabThere, there->x, there->y);
        return false;
    }
    raised.insert(raised.begin() + from, raised[from]);
    for (size_t i = from + 1; i < raised.size(); i++) raised[i] = {KindLine, raised[i].x, raised[i].y, depth};
    DrawVectors({raised.begin() + from, raised.end()}, ColorTab);
    for (auto& feed : feeds)                               // one before the tab stays where it is
        if (feed.behind >= raised.size() - from - 2) feed.behind += raised.size() - before;
    PutFeedsBack(raised, feeds);
    contour = std::move(raised);
    return true;
}

void MoveStartToTopPoint(TVectorArray& contours)
{
    auto split = SplitContours(contours);
    for (auto& contour : split) {
        if (!SamePoint(contour.front(), contour.back())) continue;
        const auto top = std::ranges::max_element(contour, {}, [](const auto& r) { return std::pair(+r.y, +r.x); });
        contour = StartingAt(contour, top - contour.begin());
    }
    contours = JoinContours(split);
}

bool AddHatchFill(TVectorArray& contours, int pen, float spacing)
{
    const auto lines = HatchContourArea(contours, {.spacing = spacing, .pen = pen, .clearance = 0.5f});
    if (!lines) return false;
    contours.insert(contours.begin(), lines->begin(), lines->end());
    return true;
}
