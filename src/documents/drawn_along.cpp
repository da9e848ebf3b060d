#include "documents/drawn_along.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <utility>

#include "paths/contours.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/contour_reversal.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"

TKnownContours ShapesToCutOut(const TMadePaths& made)
{
    auto shapes = ContoursIn(SelectionActive ? ReadVectorFile(SelectionFile) : LinesOfLayer(CurrentLayer));
    for (const auto& path : made.paths)
        if (path.freesParts()) std::erase_if(shapes, [&](const TKnownContour& shape) { return IsAmong(path.contoursBeside(), shape); });
    return shapes;
}

std::vector<TPathMap> WaysBetween(const TKnownContour& then, const TKnownContour& now)
{
    std::vector<TPathMap> ways;
    if (!HasSameForm(then, now)) return ways;
    const auto found = FindMadePath(then.places, now.places);
    if (found && found->since.keepsSizes()) ways.push_back(found->since);
    if (IsCopyOf(then, now)) ways.push_back({.x = now.left - then.left, .y = now.bottom - then.bottom});          // drawn anew
    return ways;
}

TKnownContours MovedBy(const TPathMap& way, const TKnownContours& contours)
{
    auto places = RecordsOf(contours);
    way.apply(places);
    return ContoursIn(places);
}

namespace {

struct TDrawnPart {
    TKnownContour outline;
    bool isMissing;                           // and nothing has taken its place so far
    TKnownContours drawn;                     // in it, in other layers
};

struct TDrawnAlong {
    const TDrawnPart* part = nullptr;
    bool isCopy = false;
    TPathMap way;
};

std::vector<TDrawnPart> PartsWithOthersIn(const TMadePaths& made, const TKnownContours& others)
{
    std::vector<TDrawnPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& outline : cut.parts())
            if (auto drawn = DrawnWithin(outline, others); !drawn.empty()) parts.push_back({outline, IsAmong(cut.missing, outline), std::move(drawn)});
    return parts;
}

// Scaled with what is in it. A square or a disc may as well have been drawn larger around that.
std::vector<TPathMap> WaysWithScale(const TKnownContour& then, const TKnownContour& now)
{
    const auto ways = WaysBetween(then, now);
    const bool isRegular = std::abs((then.right - then.left) - (then.top - then.bottom)) < ContourSlack;
    const auto found = ways.empty() && !isRegular ? FindMadePath(then.places, now.places) : std::nullopt;
    if (!found || found->edited) return ways;
    auto turn = found->since;
    const double scale = std::hypot(turn.xx, turn.yx);
    for (double* value : {&turn.xx, &turn.xy, &turn.yx, &turn.yy}) *value /= scale;
    return turn.keepsSizes() ? std::vector{found->since} : ways;
}

// Where each of them went, if all went the same way: there may be others of their form.
size_t PartsThatWent(const std::vector<TDrawnPart>& parts, const TPathMap& way, const TMadePaths& made)
{
    return size_t(std::ranges::count_if(parts, [&](const TDrawnPart& part) { return IsAmong(made.drawn, MovedBy(way, {part.outline}).front()); }));
}

// A frame was moved alone, to have them in its middle.
bool WasCentred(const TDrawnPart& part, const TKnownContour& shape)
{
    constexpr double little = 0.25;
    TKnownContour all;
    for (const auto& contour : part.drawn) {
        all.left = std::min(all.left, contour.left), all.right = std::max(all.right, contour.right);
        all.bottom = std::min(all.bottom, contour.bottom), all.top = std::max(all.top, contour.top);
    }
    const auto between = [](const TKnownContour& a, const TKnownContour& b) {
        return std::hypot(a.left + a.right - b.left - b.right, a.bottom + a.top - b.bottom - b.top);
    };
    return between(all, shape) < little * between(part.outline, shape);
}

// They may have come into its old place with it, from beside that.
bool WereThere(const TDrawnPart& part, const TKnownContour& shape, const TMadePaths& made)
{
    const auto milled = ContoursOf(made.paths, &TMadePath::contoursBeside, [](const TMadePath& path) { return path.missing.empty(); });
    const auto back = WaysBetween(shape, part.outline);
    const auto before = back.empty() ? part.drawn : MovedBy(back.front(), part.drawn);
    const auto isMilled = [&](const TKnownContour& contour) { return IsAmong(milled, contour); };
    return DrawnWithin(part.outline, before).size() < before.size() || std::ranges::any_of(part.drawn, isMilled);
}

// A copy may have got others of its own.
bool IsLeftBehind(const TDrawnPart& part, const TKnownContour& shape, const TPathMap& way, const TKnownContours& others, const TMadePaths& made)
{
    const auto there = MovedBy(way, part.drawn);
    if (std::ranges::any_of(there, [&](const TKnownContour& contour) { return IsAmong(others, contour); })) return false;
    return part.isMissing ? WereThere(part, shape, made) && !WasCentred(part, shape) : DrawnWithin(shape, others).empty();
}

bool AskAbout(const std::vector<TDrawnAlong>& all)
{
    constexpr int moreBelongs = 6903, hereToo = 8281, yes = 100, no = 101;
    HideSoftCursor();
    std::set<int> layers;
    for (const auto& [part, isCopy, way] : all) {
        DrawVectors(RecordsOf(MovedBy(way, part->drawn)), ColorSelected);
        for (int layer = 0; layer <= HighestLayer; layer++) {
            const auto drawn = ContoursIn(JoinContours({LinesOfLayer(layer), DrawingTexts.vectors(layer)}));
            if (std::ranges::any_of(part->drawn, [&](const TKnownContour& contour) { return IsAmong(drawn, contour); })) layers.insert(layer);
        }
    }
    std::string message = GetProgramText(moreBelongs);
    for (const int layer : layers) message += ' ' + std::to_string(layer);
    const bool areCopies = std::ranges::any_of(all, &TDrawnAlong::isCopy);
    return ShowChoiceBox(MenuTextOfCommand(CurrentCommand), message + "\r\n" + GetProgramText(hereToo), {{GetProgramText(yes)}, {GetProgramText(no)}},
                         areCopies ? 2 : 1) == 1;
}

bool TakeLines(TVectorArray& layer, const TDrawnAlong& along)
{
    TVectorArray copies;
    bool some = false;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first;
            TVectorArray element(start, start + (last - first));
            if (!AreAllAmong(ContoursIn(element), along.part->drawn)) continue;
            along.way.apply(element);
            if (along.way.mirrors()) ReverseMirroredContours(element);
            if (along.isCopy) copies.insert(copies.end(), element.begin(), element.end());
            else std::ranges::copy(element, start);
            some = true;
        }
    layer.insert(layer.begin(), copies.begin(), copies.end());
    return some;
}

void TakeTexts(const TDrawnAlong& along)
{
    const auto& way = along.way;
    const float angle = float(std::atan2(way.yx, way.xx)), scale = float(std::hypot(way.xx, way.yx));
    const TPointTransform turn = way.mirrors() ? TPointTransform{MirrorPointsAtLine, angle / 2} : TPointTransform{TurnPoints, angle};
    auto store = ReadTextStore();
    std::vector<TTextSlot> copies;
    for (auto& slot : store.lines) {
        const auto letters = TextLineHasText(slot.line) ? ContoursIn(LettersOfLine(store.header, slot.line)) : TKnownContours{};
        if (letters.empty() || !AreAllAmong(letters, along.part->drawn)) continue;
        auto there = slot;
        TransformTextLine(there.line, turn);
        TransformTextLine(there.line, {ScalePoints, scale, scale});
        TransformTextLine(there.line, {MovePoints, float(way.x), float(way.y)});
        there.frame = LayoutTextLine(store.header, there.line);
        if (along.isCopy) copies.push_back(there);
        else slot = there;
    }
    store.lines.insert(store.lines.end(), copies.begin(), copies.end());
    if (store.lines.empty() || store.lines.size() > MaxTextLines) return;
    WriteTextStore(store);
    LoadTextStoreHeader();
}

}  // namespace

bool TakeDrawnAlong()
{
    const TMadePaths made;
    const auto ofLayer = ContoursIn(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}));
    auto others = made.drawn;
    std::erase_if(others, [&](const TKnownContour& contour) { return IsAmong(ofLayer, contour); });
    auto parts = PartsWithOthersIn(made, others);
    std::vector<TDrawnAlong> all;
    const auto shapes = parts.empty() ? TKnownContours{} : ShapesToCutOut(made);
    for (const auto& shape : shapes) {
        TDrawnPart* best = nullptr;
        TPathMap bestWay;
        std::pair<bool, size_t> most;          // those that have gone first
        for (auto& part : parts) {
            const auto ways = part.isMissing ? WaysWithScale(part.outline, shape) : WaysBetween(part.outline, shape);
            if (!part.isMissing && LiesWithinSome(shapes, shape)) continue;    // an opening of that size
            if (ways.empty() || !IsLeftBehind(part, shape, ways[0], others, made)) continue;
            const std::pair now{part.isMissing, PartsThatWent(parts, ways[0], made)};
            if (!best || now > most) best = &part, bestWay = ways[0], most = now;
        }
        if (best) all.push_back({best, !std::exchange(best->isMissing, false), bestWay});
    }
    if (all.empty() || !AskAbout(all)) return false;
    std::ranges::partition(all, &TDrawnAlong::isCopy);            // while the others are still there
    TakeUndoSnapshot(UndoTexts);
    for (const auto& along : all) {
        for (int number = 0; number <= HighestLayer; number++) {
            auto layer = number != CurrentLayer && LayerRecordCounts[number] > 0 ? ReadVectorFile(LayerFileName(number)) : TVectorArray{};
            if (TakeLines(layer, along)) WriteVectorFile(LayerFileName(number), layer), UpdateLayerCount(number);
        }
        TakeTexts(along);
    }
    return true;
}
