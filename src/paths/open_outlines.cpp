#include "paths/open_outlines.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>

#include "paths/contours.h"
#include "paths/duplicate_contours.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"

static double LengthOf(const TVectorArray& contour)
{
    double length = 0;
    for (size_t i = 1; i < contour.size(); i++) length += PointDistance(contour[i - 1], contour[i]);
    return length;
}

static bool IsFlatPiece(const TVectorArray& element)
{
    const auto isFlat = [](const TVectorRecord& r) { return r.kind == KindPoint && !StartsGroupShape(r); };
    return element.size() > 1 && element[0].kind == KindContour && element[0].z == 0 && std::all_of(element.begin() + 1, element.end(), isFlat) &&
           !ArrayContoursClosed(element);
}

TClosedOutlines WithClosedOutlines(const TVectorArray& drawn, float largestGap)
{
    const auto elementAt = [&](const TElementRange& place) { return TVectorArray(drawn.begin() + place.first, drawn.begin() + place.last); };
    auto places = ElementsOf(drawn);
    std::erase_if(places, [&](const TElementRange& place) { return !IsFlatPiece(elementAt(place)); });
    TVectorArray pieces, closed;
    for (const auto& place : places) pieces.insert(pieces.end(), drawn.begin() + place.first, drawn.begin() + place.last);
    EndAtCrossings(pieces, largestGap);
    const auto lines = SplitContours(pieces);
    const auto chained = ConnectPathsIterative(pieces, {.keepPoints = true}, largestGap);
    const auto chains = SplitContours(chained.records);
    TClosedOutlines outlines;
    std::set<size_t> joined;
    for (size_t i = 0; i < chains.size(); i++) {
        const double length = LengthOf(chains[i]);
        double gap = length;
        for (const size_t piece : chained.pieces[i]) gap -= LengthOf(lines[piece]);
        const bool isOutline = SamePoint(chains[i].front(), chains[i].back()) && std::abs(SignedArea(PolygonsOf(chains[i]))) > gap * length;
        if (!isOutline) continue;
        closed.insert(closed.end(), chains[i].begin(), chains[i].end());
        joined.insert(chained.pieces[i].begin(), chained.pieces[i].end());
        outlines.gap = std::max({outlines.gap, float(gap), 0.0f});
    }
    auto& records = outlines.records;
    auto from = drawn.begin();
    for (const size_t piece : joined) {
        records.insert(records.end(), from, drawn.begin() + places[piece].first);
        from = drawn.begin() + places[piece].last;
    }
    records.insert(records.end(), from, drawn.end());
    records.insert(records.end(), closed.begin(), closed.end());
    return outlines;
}

bool HoldOpenOutline(const TVectorArray& lines)
{
    constexpr double widest = 0.5;            // of what is there
    return std::ranges::any_of(SplitContours(ChainPathEnds(lines, {}).records), [](const TVectorArray& contour) {
        return PointDistance(contour.front(), contour.back()) < widest * LengthOf(contour);
    });
}

static constexpr float Unasked = 1;           // as in imports

static bool CloseGaps(float largest)
{
    constexpr int hasGaps = 7500, closeThem = 7501;
    const auto file = SelectionActive ? std::string(SelectionFile) : CurrentLayerFile();
    auto records = ReadVectorFile(file);
    float gap = -1;
    bool some = false;
    const auto isMarked = [](const TVectorRecord& r) { return r.kind == KindContour && r.z != 0; };
    for (const auto& [first, last] : StretchesWithoutTool(records) | std::views::reverse) {
        TVectorArray drawn(records.begin() + first, records.begin() + last);
        const bool hadTwice = std::ranges::none_of(drawn, isMarked) && RemoveDuplicates(drawn) > 0;
        const auto closed = WithClosedOutlines(drawn, largest);
        if (closed.gap < 0 && !hadTwice) continue;
        some = true;
        gap = std::max(gap, closed.gap);
        records.erase(records.begin() + first, records.begin() + last);
        records.insert(records.begin() + first, closed.records.begin(), closed.records.end());
    }
    if (!some) return true;
    if (gap > Unasked && !AskYesNo(GetProgramText(hasGaps) + ' ' + RealToText(0, 1, gap) + " mm\r\n" + GetProgramText(closeThem))) return false;
    TakeUndoSnapshot();
    if (!WriteVectorFile(file, records)) return false;
    UpdateCurrentLayerCount();
    return true;
}

bool CloseOutlines() { return CloseGaps(LargestGap); }
bool RequireShapes() { return RequireSelection() && CloseGaps(Unasked); }
