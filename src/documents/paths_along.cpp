#include "documents/paths_along.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>

#include "documents/drawn_along.h"
#include "documents/known_paths.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/contour_reversal.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"

namespace {

struct TCutPart {
    const TMadePath* cut;
    TKnownContour outline;
    std::vector<const TMadePath*> paths;      // in it
    bool isMissing;                           // and nothing has taken its place so far
};

bool MayGoAlong(const TMadePath& path, const TKnownContour& part)
{
    const bool isEndMill = path.tool.FWi == 0 && path.tool.FrK == 0;           // the others bevel its edge
    const bool isPocketForIt = isEndMill && !path.goesRoundThem() && !path.isPlaced() && IsAmong(path.contoursBeside(), part);        // as an inlay
    return !path.freesParts() && !isPocketForIt;
}

std::vector<TCutPart> PartsThatHoldPaths(const TMadePaths& made)
{
    std::vector<TCutPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& outline : cut.parts()) {
            TCutPart part{&cut, outline, {}, IsAmong(cut.missing, outline)};
            const TKnownContours around{outline};
            const TPartsWithin inside(around);
            const auto liesInside = [&](const TKnownContour& contour) { return inside.goRound(contour.within); };
            for (const auto& path : made.paths) {
                const bool isWhole = path.missing.empty() || (part.isMissing && path.lacksAll());
                if (isWhole && MayGoAlong(path, outline) && std::ranges::all_of(path.contoursBeside(), liesInside)) part.paths.push_back(&path);
            }
            if (part.paths.empty()) continue;
            if (part.isMissing && cut.lacksAll() && std::ranges::all_of(cut.contoursBeside(), liesInside)) part.paths.push_back(&cut);
            parts.push_back(std::move(part));
        }
    return parts;
}

bool AreDrawn(const TKnownContours& contours, const TMadePaths& made)
{
    return std::ranges::all_of(contours, [&](const TKnownContour& contour) { return contour.places.size() < 2 || IsAmong(made.drawn, contour); });
}

bool HaveSuchPath(const TKnownContours& contours, const TMadePath& wanted, const TMadePaths& made)
{
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        return path.tool.PathKind == wanted.tool.PathKind && IsSameCutter(path.tool, wanted.tool) && AreAllAmong(contours, path.contoursBeside());
    });
}

TVectorArray RecordsOf(const TMadePath& path)
{
    const auto layer = ReadVectorFile(LayerFileName(path.layer));
    return {layer.begin() + path.first, layer.begin() + path.last};
}

bool Replace(const TMadePaths& made, const std::map<const TMadePath*, TVectorArray>& successors)
{
    std::map<int, TVectorArray> layers;
    for (const auto& path : made.paths | std::views::reverse) {
        const auto now = successors.find(&path);
        if (now == successors.end()) continue;
        auto& layer = layers.try_emplace(path.layer, ReadVectorFile(LayerFileName(path.layer))).first->second;
        layer.insert(layer.erase(layer.begin() + path.first, layer.begin() + path.last), now->second.begin(), now->second.end());
    }
    TakeUndoSnapshot(UndoTexts);
    std::vector<TFileContent> files;
    for (const auto& [layer, records] : layers) files.push_back(VectorsAs(LayerFileName(layer), records));
    const bool areStored = ReplaceFiles(files);
    for (const auto& changed : layers) UpdateLayerCount(changed.first);
    return areStored;
}

// --- paths that serve several parts ---------------------------------------------------------------

// The ways that lie next to the first of these boxes, as a path of their own.
TVectorArray PieceOf(const TVectorArray& path, const std::vector<TExtentsRecord>& boxes, const TCamOperation& made, const TVectorArray& source)
{
    const auto ways = ElementsOf(path);
    TVectorArray piece(path.begin(), path.begin() + ways.front().first);
    for (const auto& [first, last] : ways) {
        const auto distance = [place = ContoursIn({path.begin() + first, path.begin() + last}).front().within](const TExtentsRecord& box) {
            return std::hypot(std::max({box.min.x - place.x, place.x - box.max.x, 0.0f}), std::max({box.min.y - place.y, place.y - box.max.y, 0.0f}));
        };
        if (std::ranges::min_element(boxes, {}, distance) == boxes.begin()) piece.insert(piece.end(), path.begin() + first, path.begin() + last);
    }
    piece.insert(piece.end(), path.begin() + ways.back().last, path.end());
    LinkPathToOperation(piece, 0, RecordCamOperation(made.Kind, source, made.Data, piece));
    UpdatePathBoxes(piece);
    return piece;
}

TVectorArray Divided(const TMadePath& path, const std::vector<TVectorArray>& contours)
{
    const auto records = RecordsOf(path);
    auto before = records;                    // its depth passes
    if (path.passes.Kind != OperationNone) {
        before = ReadVectorFile(path.passes.QueueFile);
        if (const auto found = FindMadePath(PathMadeBy(path.passes), records)) found->since.apply(before);
    }
    std::vector<TExtentsRecord> boxes;
    for (const auto& some : contours) boxes.push_back(VectorArrayExtents(some));
    TVectorArray all;
    for (size_t i = 0; i < contours.size(); i++) {
        std::swap(boxes[0], boxes[i]);
        auto piece = PieceOf(before, boxes, path.made, contours[i]);
        if (path.passes.Kind != OperationNone) piece = PieceOf(records, boxes, path.passes, piece);
        all.insert(all.end(), piece.begin(), piece.end());
    }
    return all;
}

// Where one of them went elsewhere, or has a copy, each gets its own. False: there are none.
bool DividePathsOfSeveral()
{
    const TMadePaths made;
    const auto shapes = ShapesToCutOut(made);
    const auto parts = ContoursOf(made.paths, &TMadePath::parts), missing = ContoursOf(made.paths, &TMadePath::missing);
    const auto [polygons, owners] = PolygonsWithOwners(parts);
    const TContourMap map(polygons);
    std::map<const TMadePath*, TVectorArray> divided;
    for (const auto& path : made.paths) {
        std::map<const TKnownContour*, TVectorArray> byParts;
        bool someGo = false;
        for (const auto& contour : path.contoursBeside()) {
            const auto around = map.windings({contour.within.x, contour.within.y});
            const auto* part = around.empty() ? nullptr : owners[size_t(around.begin()->first)];
            std::ranges::copy(contour.places, std::back_inserter(byParts[part]));
            const auto isCopy = [&](const TKnownContour& shape) { return HasSameForm(*part, shape); };
            someGo |= part && MayGoAlong(path, *part) && (IsAmong(missing, *part) || std::ranges::any_of(shapes, isCopy));
        }
        const auto contours = byParts | std::views::values;
        if (someGo && byParts.size() > 1) divided[&path] = Divided(path, {contours.begin(), contours.end()});
    }
    return !divided.empty() && Replace(made, divided);
}

// --- parts that stand elsewhere -------------------------------------------------------------------

struct TPartAnew {
    TCutPart* part = nullptr;
    TPathMap way;
    std::vector<const TMadePath*> paths;
    bool mayBeOther = false;                  // of the same size, drawn anew: nothing in it tells that it is a copy
    bool isOnSpot = false;                    // what it holds leaves its place
};

bool HoldsNothingDrawn(const TCutPart& part, std::span<const TMadePath* const> paths)            // bevels, and holes that were set
{
    return std::ranges::all_of(paths, [&](const TMadePath* path) {
        return std::ranges::all_of(path->contoursBeside(), [&](const TKnownContour& contour) {
            return contour.places.size() < 2 || IsAmong({part.outline}, contour);
        });
    });
}

TKnownContours WithOpenings(const TCutPart& part)
{
    TKnownContours contours;
    const auto isWithin = [&](const TKnownContour& contour) { return StaysWithin(part.outline, contour); };
    std::ranges::copy_if(part.cut->contoursBeside(), std::back_inserter(contours), isWithin);
    return contours;
}

// Turned or mirrored where it stands, a part of regular form is there as before. Its openings tell.
std::optional<TPartAnew> ChangedOnSpot(TCutPart& part, const TMadePaths& made)
{
    const auto& outline = part.outline;
    const double x = (outline.left + outline.right) / 2, y = (outline.bottom + outline.top) / 2;
    const TPathMap ways[] = {
        {-1, 0, 0, 1, 2 * x, 0}, {1, 0, 0, -1, 0, 2 * y}, {-1, 0, 0, -1, 2 * x, 2 * y}, {0, -1, 1, 0, x + y, y - x}, {0, 1, -1, 0, x - y, x + y},
    };
    const auto contours = WithOpenings(part);
    const auto gone = std::ranges::count_if(contours, [&](const TKnownContour& contour) { return IsAmong(part.cut->missing, contour); });
    const auto way = std::ranges::find_if(ways, [&](const TPathMap& map) { return AreDrawn(MovedBy(map, contours), made); });
    if (IsAmong(part.cut->missing, outline) || gone == 0 || way == std::end(ways)) return {};
    TPartAnew anew{&part, *way, part.paths, gone == 1, true};          // a single one may have been moved there
    std::erase_if(anew.paths, [&](const TMadePath* path) { return !AreDrawn(MovedBy(*way, path->contoursBeside()), made); });
    return anew;
}

bool AreCopies(std::span<const TPartAnew> parts)
{
    std::vector<TPathOnWay> paths;
    for (const auto& anew : parts)
        for (const auto* path : anew.paths) paths.push_back({path, anew.way});
    return AreWantedThere(paths, false);
}

}  // namespace

bool AreWantedThere(std::span<const TPathOnWay> paths, bool isLikely)
{
    constexpr int soMade = 8280, hereToo = 8281, yes = 100, no = 101;
    HideSoftCursor();
    for (const auto& [path, way] : paths) {
        auto records = RecordsOf(*path);
        way.apply(records);
        DrawVectors(records, ColorSelected);
    }
    const std::vector<TChoiceButton> answers{{GetProgramText(yes)}, {GetProgramText(no)}};
    return ShowChoiceBox(MenuTextOfCommand(CurrentCommand), TextLines({soMade, hereToo}), answers, isLikely ? 1 : 2) == 1;
}

TPathsAlong::TPathsAlong()
{
    areBack = !TakeDrawnAlong();
    areBack = !DividePathsOfSeveral() && areBack;
    const TMadePaths made;
    auto parts = PartsThatHoldPaths(made);
    std::vector<TPartAnew> anew;
    const auto shapes = parts.empty() ? TKnownContours{} : ShapesToCutOut(made);
    for (const auto& shape : shapes) {
        TPartAnew best;
        for (auto& part : parts)
            for (const auto& way : WaysBetween(part.outline, shape)) {
                auto paths = part.paths;
                std::erase_if(paths, [&](const TMadePath* path) {
                    const auto contours = MovedBy(way, path->contoursBeside());
                    return !AreDrawn(contours, made) || HaveSuchPath(contours, *path, made);
                });
                const bool isAsGood = paths.size() == best.paths.size() && best.part && part.isMissing > best.part->isMissing;
                const bool isBetter = paths.size() > best.paths.size() || isAsGood;
                if (!paths.empty() && isBetter) best = {&part, way, std::move(paths)};
            }
        if (!best.part) continue;
        const auto contours = WithOpenings(*best.part);
        const bool hasItsOpenings = contours.size() > 1 && AreDrawn(MovedBy(best.way, contours), made);
        best.mayBeOther = !best.part->isMissing && !hasItsOpenings && HoldsNothingDrawn(*best.part, best.paths);
        if (best.mayBeOther && LiesWithinSome(shapes, shape)) continue;         // an opening of that size
        best.part->isMissing = false;
        anew.push_back(std::move(best));
    }
    for (auto& part : parts)
        if (auto changed = ChangedOnSpot(part, made); changed && !changed->paths.empty()) anew.push_back(std::move(*changed));
    const auto others = std::ranges::partition(anew, std::logical_not(), &TPartAnew::mayBeOther);
    if (!others.empty() && !AreCopies(others)) anew.erase(others.begin(), others.end());

    std::map<const TMadePath*, std::vector<TPathMap>> going;
    std::set<const TMadePath*> leaving;
    for (const auto& [part, way, paths, _, isOnSpot] : anew)
        for (const auto* path : paths) {
            going[path].push_back(way);
            if (isOnSpot) leaving.insert(path);
            auto contours = path->isPlaced() ? TKnownContours{} : path->contoursBeside();
            std::erase_if(contours, [&](const TKnownContour& contour) { return IsAmong(part->cut->contoursBeside(), contour); });
            Add(finished, MovedBy(way, contours));
        }
    for (const auto& part : parts) {           // deleted, while others of its cut are still there
        const auto tookPlace = [&](const TKnownContour& now) { return TMadePaths::became(*part.cut, part.outline, now); };
        if (!part.isMissing || part.cut->lacksAll() || std::ranges::any_of(made.drawn, tookPlace)) continue;
        for (const auto* path : part.paths)
            if (path->lacksAll() && made.successorsOf(*path).empty()) going[path];
    }
    if (going.empty()) return;
    std::map<const TMadePath*, TVectorArray> gone;
    for (const auto& [path, ways] : going) {
        const auto records = RecordsOf(*path);
        auto& all = gone[path];
        if (!path->lacksAll() && !leaving.contains(path)) all = records;
        for (const auto& way : ways) {
            auto moved = records;
            way.apply(moved);
            if (way.mirrors()) ReverseMirroredContours(moved);
            all.insert(all.end(), moved.begin(), moved.end());
        }
    }
    areBack = !Replace(made, gone) && areBack;
}

TPathsAlong::~TPathsAlong()
{
    if (!areBack) step.takeBack();
}
