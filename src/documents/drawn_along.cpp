#include "documents/drawn_along.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <ranges>
#include <span>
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

struct TDrawnIn {
    TKnownContour outline;
    int cut = NoPath;                         // the operation
    TKnownContours first, last;               // drawn in it when it was cut out, and when it was last seen there
};
constinit std::vector<TDrawnIn> DrawnThen;    // in each part: what is drawn there may have been moved since it got its path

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
TDrawnIn DrawnBefore(const TFinishedPart& part)
{
    if (const auto* then = NotedIn(part.outline)) return *then;
    const auto milled = DrawnWithin(part.outline, part.milled);
    return {part.outline, part.cut->operation, milled, milled};
}

struct TLayerIn { TKnownContours drawn, all; };            // what lies in the part, and what else there is

std::vector<TLayerIn> ByLayers(const TKnownContours& drawn)                    // the lines of each, and its texts
{
    std::vector<TLayerIn> layers;
    for (int layer = 0; layer <= HighestLayer; layer++)
        for (const auto& records : {LinesOfLayer(layer), DrawingTexts.vectors(layer)}) {
            TLayerIn here{drawn, ContoursIn(records)};
            std::erase_if(here.drawn, [&](const TKnownContour& contour) { return !IsAmong(here.all, contour); });
            if (!here.drawn.empty()) layers.push_back(std::move(here));
        }
    return layers;
}

bool IsMove(const TPathMap& way) { return way.isLike({.x = way.x, .y = way.y}); }
double LengthOf(const TPathMap& move) { return std::hypot(move.x, move.y); }

struct TMoveOfLayer {
    TPathMap way;
    TKnownContours drawn;                     // also what has left the part
    bool hasLeft = false;
};

// The move that brings all to such places, with as much of their layer as possible; the shortest one.
std::optional<TMoveOfLayer> MoveBetween(const TLayerIn& layer, const TKnownContours& places)
{
    constexpr size_t enough = 20;
    const auto& some = layer.drawn;
    std::optional<TPathMap> best;
    std::ptrdiff_t most = 0;
    const auto hasPlace = [&](const TPathMap& move) {
        return [&](const TKnownContour& contour) { return IsAmong(places, Moved(contour, move.x, move.y)); };
    };
    for (const auto& place : places) {
        const TPathMap move{.x = place.left - some[0].left, .y = place.bottom - some[0].bottom};
        if (!IsCopyOf(some[0], place) || !std::ranges::all_of(some, hasPlace(move))) continue;
        const auto comes = [&](const TKnownContour& other) { return IsAmong(layer.all, Moved(other, -move.x, -move.y)); };
        const auto count = std::ranges::count_if(std::span(places).first(std::min(places.size(), enough)), comes);
        if (!best || count > most || (count == most && LengthOf(move) < LengthOf(*best))) best = move, most = count;
    }
    if (!best) return {};
    TMoveOfLayer found{*best, layer.all};
    std::erase_if(found.drawn, std::not_fn(hasPlace(*best)));
    found.hasLeft = found.drawn.size() > some.size();
    return found;
}

// Whoever changes one layer after the other has moved these, too, before the part or after it. After it, he may have put them right there: then they
// are nearer to their new place.
TKnownContours WithoutMovedLayers(const TDrawnAlong& along, const TKnownContours& finished)
{
    auto left = along.drawn;
    const auto& way = along.gone.way;
    if (along.gone.how != TPartElsewhere::WasMoved) return left;
    const auto [outline, cut, first, last] = DrawnBefore(*along.gone.part);
    const auto wasMoved = [&](const TLayerIn& layer) {
        if (AreAllAmong(layer.drawn, MovedBy(way, first)) || AreAllAmong(layer.drawn, MovedBy(way, last))) return true;
        if (AreAllAmong(layer.drawn, first)) return false;                     // where that of another part has to be, by chance
        if (AreAllAmong(layer.drawn, finished)) return true;
        if (!IsMove(way)) return false;
        const auto on = MoveBetween(layer, MovedBy(way, last)), back = MoveBetween(layer, last);
        return on && back && LengthOf(on->way) < LengthOf(back->way);
    };
    for (const auto& layer : ByLayers(along.drawn))
        if (wasMoved(layer)) left = Without(left, layer.drawn);
    return left;
}

// These only have to come to their place. What was put right in the part before it went goes along as it lies there.
std::vector<TDrawnAlong> ChangedByLayers(TDrawnAlong& along)
{
    std::vector<TDrawnAlong> changed;
    const auto& way = along.gone.way;
    const auto [outline, cut, first, last] = DrawnBefore(*along.gone.part);
    for (const auto& layer : ByLayers(along.drawn)) {
        const bool wasBefore = AreAllAmong(layer.drawn, last);
        const auto since = wasBefore ? MoveBetween(layer, first) : std::nullopt;
        const bool staysInPart = wasBefore ? since && !since->hasLeft : IsMove(way);
        const auto on = staysInPart ? std::nullopt : MoveBetween(layer, MovedBy(way, wasBefore ? first : last));
        if (!on) continue;
        TDrawnAlong here{along.gone, on->drawn};
        here.gone.way = on->way;
        along.drawn = Without(along.drawn, layer.drawn);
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
    const auto layer = ReadVectorFile(LayerFileName(number));
    TVectorArray copies, changed;
    auto done = layer.begin();
    bool some = false;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first;
            const TVectorArray element(start, start + (last - first));
            const auto contours = ContoursIn(element);
            auto now = element;
            for (const auto& along : all) {
                if (!AreAllAmong(contours, along.drawn)) continue;
                auto there = element;
                along.gone.way.apply(there);
                if (along.gone.way.mirrors()) ReverseMirroredContours(there);
                if (along.gone.how == TPartElsewhere::WasCopied) copies.insert(copies.end(), there.begin(), there.end());
                else now = std::move(there);  // a mirrored line with depths may have a record more
                some = true;
            }
            changed.insert(changed.end(), done, start);
            changed.insert(changed.end(), now.begin(), now.end());
            done = start + (last - first);
        }
    changed.insert(changed.end(), done, layer.end());
    changed.insert(changed.begin(), copies.begin(), copies.end());
    if (some && WriteVectorFile(LayerFileName(number), changed)) UpdateLayerCount(number);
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
            const auto* then = NotedIn(outline);
            const auto drawn = isThere ? DrawnWithin(outline, made.drawn) : TKnownContours{};
            if (isThere) all.push_back({outline, path.operation, then && then->cut == path.operation ? then->first : drawn, drawn});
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
    for (const auto& then : DrawnThen) Add(known, then.first), Add(known, then.last);
    TKnownContours finished;                  // what lies where it has to be in any of the parts
    for (const auto& gone : found.gone) {
        const auto then = DrawnBefore(*gone.part);
        if (gone.how == TPartElsewhere::WasMoved) Add(finished, MovedBy(gone.way, then.first)), Add(finished, MovedBy(gone.way, then.last));
    }
    std::vector<TDrawnAlong> all;
    for (const auto& gone : found.gone) {
        if (gone.how == TPartElsewhere::WasCopied && !IsAmong(ofLayer, gone.part->outline)) continue;          // a new one, drawn in another layer
        TDrawnAlong along{gone, gone.part->drawn};
        const bool wasTurned = gone.how == TPartElsewhere::TurnedOnSpot;       // then what isn't known was turned with it
        std::erase_if(along.drawn, [&](const TKnownContour& contour) { return !IsAmong(others, contour) || (wasTurned && !IsAmong(known, contour)); });
        along.drawn = WithoutMovedLayers(along, finished);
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
