#include "machining/shapes_across_edges.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <ranges>
#include <vector>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/left_to_mill.h"
#include "documents/texts_in_parts.h"
#include "machining/contours_to_machine.h"
#include "paths/contour_areas.h"
#include "paths/offset_engine.h"
#include "paths/welding.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"

namespace {

enum TAnswer { Unclear, PartOfIt, SlotInIt };

// Drawn across the edge of what is joined there, by half at least: a slot, or an ear whose hole comes later. Whoever adds a tab lets it stick out.
struct TAcrossEdge {
    TKnownContour shape;
    TKnownContours within;
    double share = 1;                         // that lies within
    bool reachesAcross = false;               // and sticks out on the other side, too
};
std::vector<TAcrossEdge> ShapesAcrossEdges(const TVectorArray& drawn)
{
    constexpr double least = 0.45, most = 0.9999, smaller = 0.5;
    auto shapes = ContoursIn(WithoutTexts(drawn));
    std::erase_if(shapes, std::not_fn(IsClosed));
    std::vector<TPolygon> polygons;
    for (const auto& shape : shapes) polygons.push_back(PolygonsOf(shape.places).front());
    const auto areaOf = [&](size_t i) { return std::abs(SignedArea(polygons[i])); };
    const auto groups = MeetingGroups(polygons);
    const auto holdsSome = [&](size_t i) { return std::ranges::any_of(shapes, [&](const TKnownContour& other) { return LiesWithin(shapes[i], other); }); };
    std::vector<TAcrossEdge> found;
    for (size_t i = 0; i < shapes.size(); i++) {
        if (groups[i] == Alone || holdsSome(i)) continue;
        std::vector<TPolygon> larger;
        double largest = 0;
        for (size_t other = 0; other < shapes.size(); other++)
            if (areaOf(other) > areaOf(i) && BoxesMeet(shapes[i], shapes[other])) larger.push_back(polygons[other]), largest = std::max(largest, areaOf(other));
        if (areaOf(i) > smaller * largest) continue;
        const auto within = CommonArea(larger, {&polygons[i], 1});
        const double share = SignedArea(within) / areaOf(i);
        if (share <= least || share >= most) continue;
        const auto inside = RecordsOfCurves(within, OffsetLeft);
        found.push_back({shapes[i], ContoursIn(inside), share, PolygonsOf(AreaWithout(shapes[i].places, inside)).size() > 1});
    }
    return found;
}

// Drawings that were rounded have slots and holes that end a hair beside the edge, and would be welded to it.
std::vector<TAcrossEdge> ShapesBesideEdges(const TVectorArray& drawn)
{
    constexpr double exact = 0.0001;
    const auto shapes = ContoursIn(WithoutTexts(drawn));
    const auto nearer = [](double low, double high) { return std::abs(low) < ContourSlack ? low : std::abs(high) < ContourSlack ? high : 0; };
    std::vector<TAcrossEdge> found;
    for (const auto& shape : shapes)
        for (const auto& part : shapes) {
            if (2 * shape.length > part.length || !StaysWithin(part, shape)) continue;
            const double x = nearer(part.left - shape.left, part.right - shape.right), y = nearer(part.bottom - shape.bottom, part.top - shape.top);
            if (std::max(std::abs(x), std::abs(y)) < exact) continue;
            found.push_back({shape, {Moved(shape, x, y)}});
            break;
        }
    return found;
}

// A ribbon across a disc belongs to it. Else nobody draws an ear mostly within its part. Half within lie a cable comb's slots and a castle's merlons.
TAnswer AnswerFor(const TAcrossEdge& one)
{
    constexpr double mostOfIt = 0.65;
    if (one.reachesAcross) return PartOfIt;
    return one.share > mostOfIt ? SlotInIt : Unclear;
}

bool CutToEdge(std::string_view file, const std::vector<TAcrossEdge>& slots)
{
    auto records = ReadVectorFile(file);
    for (const auto& [first, last] : StretchesWithoutTool(records) | std::views::reverse) {
        const TVectorArray drawn(records.begin() + first, records.begin() + last);
        TVectorArray changed;
        for (const auto& element : ElementsOf(drawn)) {
            const TVectorArray lines(drawn.begin() + element.first, drawn.begin() + element.last);
            const auto contours = ContoursIn(lines);
            const auto slot = std::ranges::find_if(slots, [&](const TAcrossEdge& s) { return contours.size() == 1 && IsAmong({s.shape}, contours[0]); });
            const auto now = slot == slots.end() ? lines : RecordsOf(slot->within);
            changed.insert(changed.end(), now.begin(), now.end());
        }
        records.erase(records.begin() + first, records.begin() + last);
        records.insert(records.begin() + first, changed.begin(), changed.end());
    }
    return WriteVectorFile(file, records);
}

}  // namespace

static bool CutToEdge(const std::vector<TAcrossEdge>& slots)
{
    if (!CutToEdge(SelectionFile, slots) || (!SelectionActive && !CutToEdge(CurrentLayerFile(), slots))) return false;
    UpdateCurrentLayerCount();
    return true;
}

bool SettleEdges()
{
    constexpr int acrossEdge = 7770, partOfIt = 7771, slotInIt = 7772;
    if (const auto beside = ShapesBesideEdges(ContoursToMachine()); !beside.empty() && !CutToEdge(beside)) return false;
    const auto drawn = ContoursToMachine();
    const auto across = ShapesAcrossEdges(drawn);
    TVectorArray lines;
    for (const auto& shape : across) lines.insert(lines.end(), shape.shape.places.begin(), shape.shape.places.end());
    if (lines.empty() || AreMilled(lines)) return true;
    HideSoftCursor();
    DrawVectors(drawn, CurrentLayerColor());
    DrawVectors(lines, ColorSelected);
    const auto usual = AnswerFor(across[0]);
    const bool areSame = std::ranges::all_of(across, [&](const TAcrossEdge& shape) { return AnswerFor(shape) == usual; });
    const int answer = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(acrossEdge), {{GetProgramText(partOfIt)}, {GetProgramText(slotInIt)}},
                                     areSame ? usual : Unclear);
    if (answer != SlotInIt) return answer == PartOfIt;
    TakeUndoSnapshot();
    return CutToEdge(across);
}
