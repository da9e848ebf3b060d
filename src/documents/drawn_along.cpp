#include "documents/drawn_along.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "documents/contours_within.h"
#include "documents/parts_elsewhere.h"
#include "paths/contours.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/contour_reversal.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"

namespace {

struct TDrawnIn { TKnownContour outline; TKnownContours drawn; };
constinit std::vector<TDrawnIn> DrawnThen;    // while each part was where it had been cut out: what is drawn there may have been moved since it got its path

struct TDrawnAlong {
    TPartElsewhere gone;
    TKnownContours drawn;                     // in the part, in other layers
};

// A frame was moved alone, to have them in its middle.
bool WasCentred(const TDrawnAlong& along)
{
    constexpr double little = 0.25;
    const auto between = [](const TKnownContour& a, const TKnownContour& b) {
        return std::hypot(a.left + a.right - b.left - b.right, a.bottom + a.top - b.bottom - b.top);
    };
    return between(BoxAround(along.drawn), along.gone.now) < little * between(along.gone.part->outline, along.gone.now);
}

// They may have come into its old place with it, from beside that.
bool MayHaveComeAlong(const TDrawnAlong& along)
{
    const auto& outline = along.gone.part->outline;
    const auto back = WaysBetween(along.gone.now, outline);
    return back.empty() || DrawnWithin(outline, MovedBy(back.front(), along.drawn)).size() == along.drawn.size();
}

bool IsLeftBehind(const TDrawnAlong& along, const TKnownContours& others, const TKnownContours& known)
{
    const auto& [part, way, how, now, _] = along.gone;
    const auto there = MovedBy(way, along.drawn);
    if (how == TPartElsewhere::TurnedOnSpot) return !AreAllAmong(there, others);
    if (AreSomeAmong(there, Without(others, along.drawn))) return false;
    if (how == TPartElsewhere::WasCopied) return DrawnWithin(now, others).empty();            // it may have got others of its own
    return (AreSomeAmong(along.drawn, known) || !MayHaveComeAlong(along)) && !WasCentred(along);
}

const TDrawnIn* NotedIn(const TKnownContour& outline)
{
    const auto then = std::ranges::find_if(DrawnThen, [&](const TDrawnIn& part) { return AreSame(part.outline, outline); });
    return then == DrawnThen.end() ? nullptr : &*then;
}

// In the part, while it was there. Its layers may have got new paths since.
TKnownContours DrawnBefore(const TFinishedPart& part)
{
    const auto* then = NotedIn(part.outline);
    return then ? then->drawn : DrawnWithin(part.outline, part.milled);
}

std::vector<TKnownContours> ByLayers(const TKnownContours& drawn)              // the lines of each, and its texts
{
    std::vector<TKnownContours> all;
    for (int layer = 0; layer <= HighestLayer; layer++)
        for (const auto& records : {LinesOfLayer(layer), DrawingTexts.vectors(layer)}) {
            auto here = drawn;
            std::erase_if(here, [of = ContoursIn(records)](const TKnownContour& contour) { return !IsAmong(of, contour); });
            if (!here.empty()) all.push_back(std::move(here));
        }
    return all;
}

bool IsMove(const TPathMap& way) { return way.isLike({.x = way.x, .y = way.y}); }
double LengthOf(const TPathMap& move) { return std::hypot(move.x, move.y); }

// The shortest move that brings all to such places.
std::optional<TPathMap> MoveBetween(const TKnownContours& some, const TKnownContours& places)
{
    std::optional<TPathMap> shortest;
    for (const auto& place : places) {
        const TPathMap move{.x = place.left - some[0].left, .y = place.bottom - some[0].bottom};
        const auto hasPlace = [&](const TKnownContour& contour) { return IsAmong(places, Moved(contour, move.x, move.y)); };
        const bool isShorter = !shortest || LengthOf(move) < LengthOf(*shortest);
        if (isShorter && IsCopyOf(some[0], place) && std::ranges::all_of(some, hasPlace)) shortest = move;
    }
    return shortest;
}

// Whoever changes one layer after the other has moved these, too, and may have put them right there: then they are nearer to their new place.
TKnownContours WithoutMovedLayers(const TDrawnAlong& along)
{
    auto left = along.drawn;
    if (along.gone.how != TPartElsewhere::WasMoved) return left;
    const auto before = DrawnBefore(*along.gone.part), wanted = MovedBy(along.gone.way, before);
    for (const auto& here : ByLayers(along.drawn)) {
        const auto on = MoveBetween(here, wanted), back = MoveBetween(here, before);
        const bool isThere = on && LengthOf(*on) < ContourSlack, isNearer = on && back && LengthOf(*on) < LengthOf(*back);
        if (isThere || (isNearer && IsMove(along.gone.way))) left = Without(left, here);
    }
    return left;
}

// What was mirrored or scaled like that only has to come to its place.
std::vector<TDrawnAlong> ChangedByLayers(TDrawnAlong& along)
{
    const auto wanted = MovedBy(along.gone.way, DrawnBefore(*along.gone.part));
    std::vector<TDrawnAlong> changed;
    if (IsMove(along.gone.way)) return changed;            // they go along as they lie in it
    for (const auto& drawn : ByLayers(along.drawn)) {
        const auto on = MoveBetween(drawn, wanted);
        if (!on || AreAllAmong(MovedBy(along.gone.way, drawn), wanted)) continue;
        TDrawnAlong here{along.gone, drawn};
        here.gone.way = *on;
        along.drawn = Without(along.drawn, drawn);
        changed.push_back(std::move(here));
    }
    return changed;
}

bool AskAbout(const std::vector<TDrawnAlong>& all)
{
    constexpr int moreBelongs = 6903, hereToo = 8281, yes = 100, no = 101;
    HideSoftCursor();
    TKnownContours drawn;
    for (const auto& along : all) {
        DrawVectors(RecordsOf(MovedBy(along.gone.way, along.drawn)), ColorSelected);
        Add(drawn, along.drawn);
    }
    std::string message = GetProgramText(moreBelongs);
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto here = ContoursIn(JoinContours({LinesOfLayer(layer), DrawingTexts.vectors(layer)}));
        if (AreSomeAmong(here, drawn)) message += ' ' + std::to_string(layer);
    }
    const bool mayBeOthers = std::ranges::any_of(all, [](const TDrawnAlong& along) {
        const auto& [part, way, how, _, isSure] = along.gone;
        return how == TPartElsewhere::WasCopied || (!isSure && !way.keepsSizes() && MayBeDrawnAnew(part->outline, way));
    });
    return ShowChoiceBox(MenuTextOfCommand(CurrentCommand), message + "\r\n" + GetProgramText(hereToo), {{GetProgramText(yes)}, {GetProgramText(no)}},
                         mayBeOthers ? 2 : 1) == 1;
}

void TakeLines(int number, const std::vector<TDrawnAlong>& all)
{
    auto layer = ReadVectorFile(LayerFileName(number));
    TVectorArray copies;
    bool some = false;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first;
            const TVectorArray element(start, start + (last - first));
            const auto contours = ContoursIn(element);
            for (const auto& along : all) {
                if (!AreAllAmong(contours, along.drawn)) continue;
                auto there = element;
                along.gone.way.apply(there);
                if (along.gone.way.mirrors()) ReverseMirroredContours(there);
                if (along.gone.how == TPartElsewhere::WasCopied) copies.insert(copies.end(), there.begin(), there.end());
                else std::ranges::copy(there, start);
                some = true;
            }
        }
    layer.insert(layer.begin(), copies.begin(), copies.end());
    if (some && WriteVectorFile(LayerFileName(number), layer)) UpdateLayerCount(number);
}

void TakeTexts(const std::vector<TDrawnAlong>& all)
{
    auto store = ReadTextStore();
    std::vector<TTextSlot> copies;
    for (auto& slot : store.lines) {
        const auto records = TextLineHasText(slot.line) ? LettersOfLine(store.header, slot.line) : TVectorArray{};
        const auto letters = ContoursIn(records);
        const auto before = slot;
        for (const auto& along : all) {
            if (letters.empty() || !AreAllAmong(letters, along.drawn)) continue;
            auto there = before;
            TakeTextAlong(there.line, along.gone.way, VectorArrayExtents(records));
            there.frame = LayoutTextLine(store.header, there.line);
            if (along.gone.how == TPartElsewhere::WasCopied) copies.push_back(there);
            else slot = there;
        }
    }
    store.lines.insert(store.lines.end(), copies.begin(), copies.end());
    if (store.lines.empty() || store.lines.size() > MaxTextLines) return;
    WriteTextStore(store);
    LoadTextStoreHeader();
}

}  // namespace

void TakeTextAlong(TTextLineRecord& line, TPathMap way, const TExtentsRecord& letters)
{
    const auto& [xx, xy, yx, yy, x, y] = way;
    const double twiceX = letters.min.x + letters.max.x, twiceY = letters.min.y + letters.max.y;
    if (way.mirrors()) way = yy > xx ? TPathMap{-xx, xy, -yx, yy, x + twiceX * xx, y + twiceX * yx}
                                     : TPathMap{xx, -xy, yx, -yy, x + twiceY * xy, y + twiceY * yy};
    const float angle = float(std::atan2(way.yx, way.xx)), scale = float(std::hypot(way.xx, way.yx));
    TransformTextLine(line, {TurnPoints, angle});
    TransformTextLine(line, {ScalePoints, scale, scale});
    TransformTextLine(line, {MovePoints, float(way.x), float(way.y)});
}

void NoteDrawn(const TMadePaths& made)
{
    std::vector<TDrawnIn> all;
    for (const auto& path : made.paths)
        for (const auto& outline : path.parts()) {
            const bool isThere = !IsAmong(path.missing, outline) && DrawnWithin(outline, path.missing).empty();
            const auto* then = isThere ? nullptr : NotedIn(outline);
            if (isThere) all.push_back({outline, DrawnWithin(outline, made.drawn)});
            else if (then) all.push_back(*then);
        }
    DrawnThen = std::move(all);
}

void NoteDrawn()
{
    const auto hasPaths = [](int layer) { return LayerRecordCounts[layer] > 0 && FileHasPathRecords(LayerFileName(layer)); };
    if (std::ranges::any_of(std::views::iota(0, HighestLayer + 1), hasPaths)) NoteDrawn(TMadePaths());
}

bool TakeDrawnAlong()
{
    const TMadePaths made;
    NoteDrawn(made);
    auto found = FindPartsElsewhere(made);
    if (found.gone.empty()) return false;
    const auto ofLayer = ContoursIn(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}));
    const auto others = Without(made.drawn, ofLayer);
    auto known = ContoursOf(made.paths, &TMadePath::contoursBeside, [](const TMadePath& path) { return path.missing.empty(); });
    for (const auto& then : DrawnThen) Add(known, then.drawn);
    std::vector<TDrawnAlong> all;
    for (const auto& gone : found.gone) {
        TDrawnAlong along{gone, gone.part->drawn};
        const bool wasTurned = gone.how == TPartElsewhere::TurnedOnSpot;       // then what isn't known was turned with it
        std::erase_if(along.drawn, [&](const TKnownContour& contour) { return !IsAmong(others, contour) || (wasTurned && !IsAmong(known, contour)); });
        along.drawn = WithoutMovedLayers(along);
        if (along.drawn.empty() || !IsLeftBehind(along, others, known)) continue;
        std::ranges::move(ChangedByLayers(along), std::back_inserter(all));
        if (!along.drawn.empty()) all.push_back(std::move(along));
    }
    if (all.empty() || !AskAbout(all)) return false;
    TakeUndoSnapshot(UndoTexts);
    for (int number = 0; number <= HighestLayer; number++)
        if (number != CurrentLayer && LayerRecordCounts[number] > 0) TakeLines(number, all);
    TakeTexts(all);
    return true;
}
