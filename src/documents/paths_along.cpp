#include "documents/paths_along.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <ranges>
#include <span>

#include "documents/contours_within.h"
#include "documents/drawn_along.h"
#include "documents/known_paths.h"
#include "documents/parts_elsewhere.h"
#include "paths/contour_areas.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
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

using TParts = std::vector<TFinishedPart>;
using TGone = std::vector<TPartElsewhere>;

class TPartsAround {
public:
    explicit TPartsAround(const TParts& finished) : parts(finished), outlines(OutlinesOf(finished)), owned(PolygonsWithOwners(outlines)), map(owned.polygons) {}

    std::map<const TFinishedPart*, TVectorArray> of(const TMadePath& path) const           // with what it was made from in each; nullptr: beside them
    {
        std::map<const TFinishedPart*, TVectorArray> found;
        for (const auto& contour : path.contoursBeside()) {
            const auto around = map.windings({contour.within.x, contour.within.y});
            const auto* part = around.empty() ? nullptr : &parts[size_t(owned.owners[size_t(around.begin()->first)] - outlines.data())];
            std::ranges::copy(contour.places, std::back_inserter(found[part]));
        }
        return found;
    }

private:
    static TKnownContours OutlinesOf(const TParts& parts)
    {
        TKnownContours outlines;
        for (const auto& part : parts) outlines.push_back(part.outline);
        return outlines;
    }

    const TParts& parts;
    TKnownContours outlines;
    TOwnedPolygons owned;
    TContourMap map;
};

bool MayGoAlong(const TMadePath& path, const TKnownContour& part)
{
    const bool isEndMill = path.tool.FWi == 0 && path.tool.FrK == 0;           // the others bevel its edge
    const bool isPocketForIt = isEndMill && !path.goesRoundThem() && !path.isPlaced() && IsAmong(path.contoursBeside(), part);        // as an inlay
    return !path.freesParts() && !isPocketForIt;
}

TVectorArray RecordsOf(const TMadePath& path)
{
    return path.recordsIn(ReadVectorFile(LayerFileName(path.layer)));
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

// The same way, and have such copies. What lies beside all parts stays there.
bool WentTogether(const TFinishedPart* a, const TFinishedPart* b, const TGone& gone)
{
    const auto isMissing = [](const TFinishedPart* part) { return part && part->isMissing; };
    const auto count = [&](const TFinishedPart* part) { return std::ranges::count(gone, part, &TPartElsewhere::part); };
    const auto hasWay = [&](const TPartElsewhere& one) {
        return std::ranges::any_of(gone, [&](const TPartElsewhere& other) { return other.part == b && other.way.isLike(one.way); });
    };
    return isMissing(a) == isMissing(b) && count(a) == count(b) &&
           std::ranges::all_of(gone, [&](const TPartElsewhere& one) { return one.part != a || hasWay(one); });
}

bool WentTogether(const std::map<const TFinishedPart*, TVectorArray>& parts, const TGone& gone)
{
    return std::ranges::all_of(parts, [&](const auto& other) { return WentTogether(parts.begin()->first, other.first, gone); });
}

// Where one of them went another way than the others, or has a copy, each gets its own. False: there are none.
bool DividePathsOfSeveral()
{
    const TMadePaths made;
    const auto [parts, gone] = FindPartsElsewhere(made);
    const TPartsAround around(parts);
    std::map<const TMadePath*, TVectorArray> divided;
    for (const auto& path : made.paths) {
        const auto byParts = around.of(path);
        const auto goes = [&](const auto& some) { return some.first && MayGoAlong(path, some.first->outline); };
        const auto contours = byParts | std::views::values;
        if (std::ranges::any_of(byParts, goes) && !WentTogether(byParts, gone)) divided[&path] = Divided(path, {contours.begin(), contours.end()});
    }
    return !divided.empty() && Replace(made, divided);
}

// --- parts that stand elsewhere -------------------------------------------------------------------

struct TPathsOfPart {
    TPartElsewhere gone;
    std::vector<const TMadePath*> paths;
};

bool HaveSuchPath(const TPathMap& way, const TMadePath& wanted, const TMadePaths& made)
{
    const auto contours = MovedBy(way, wanted.contoursBeside());
    auto places = wanted.places;
    way.apply(places);
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        if (path.tool.PathKind != wanted.tool.PathKind || !IsSameCutter(path.tool, wanted.tool)) return false;
        return wanted.isPlaced() ? path.isPlaced() && IsPartOf(places, path.places) : AreAllAmong(contours, path.contoursBeside());
    });
}

// Where several parts went together, a path in all of them goes with the first one.
std::vector<TPathsOfPart> PathsThatGo(const TMadePaths& made, const TParts& finished, const TGone& gone)
{
    const TPartsAround around(finished);
    std::map<const TFinishedPart*, std::vector<const TMadePath*>> byParts;
    for (const auto& path : made.paths)
        if (const auto parts = around.of(path); WentTogether(parts, gone)) byParts[parts.begin()->first].push_back(&path);
    std::vector<TPathsOfPart> all;
    for (const auto& one : gone) {
        const bool isThere = one.how == TPartElsewhere::WasCopied && !one.part->isMissing;
        const auto* cut = one.part->cut;
        TPathsOfPart going{one, {}};
        for (const auto* path : byParts[one.part]) {
            const bool isAnew = one.part->isMissing && path->missing.empty() && AreSomeAmong(path->contoursBeside(), made.drawn);       // since it went
            const bool isWhole = path->missing.empty() || (!isThere && path->lacksAll());
            if (isAnew || !isWhole || !MayGoAlong(*path, one.part->outline) || !one.way.keepsSizes()) continue;
            if (AreDrawn(MovedBy(one.way, path->contoursBeside()), made) && !HaveSuchPath(one.way, *path, made)) going.paths.push_back(path);
        }
        if (going.paths.empty()) continue;
        if (one.part->isMissing && cut->lacksAll() && std::ranges::count(byParts[one.part], cut)) going.paths.push_back(cut);
        all.push_back(std::move(going));
    }
    return all;
}

// One of the same size may have been drawn anew, if nothing in it tells that it is a copy, or was turned.
bool MayBeOther(const TPathsOfPart& going)
{
    const auto isDrawn = [&](const TKnownContour& contour) { return contour.places.size() > 1 && !AreSame(contour, going.gone.part->outline); };
    const auto holdsDrawn = [&](const TMadePath* path) { return std::ranges::any_of(path->contoursBeside(), isDrawn); };
    return going.gone.how != TPartElsewhere::WasMoved && !going.gone.isSure && std::ranges::none_of(going.paths, holdsDrawn);
}

// Those of a part that was deleted, while others of its cut are still there.
std::vector<const TMadePath*> PathsLeftOver(const TMadePaths& made, const TParts& parts)
{
    const TPartsAround around(parts);
    std::vector<const TMadePath*> left;
    for (const auto& path : made.paths) {
        const auto* part = around.of(path).begin()->first;
        if (!part || !part->isLookedFor() || part->cut->lacksAll() || !path.lacksAll() || !MayGoAlong(path, part->outline)) continue;
        const auto tookPlace = [&](const TKnownContour& now) { return TMadePaths::became(*part->cut, part->outline, now); };
        if (std::ranges::none_of(made.drawn, tookPlace) && made.successorsOf(path).empty()) left.push_back(&path);
    }
    return left;
}

bool AreWanted(std::span<const TPathsOfPart> parts)
{
    std::vector<TPathOnWay> paths;
    for (const auto& going : parts)
        for (const auto* path : going.paths) paths.push_back({path, going.gone.way});
    return AreWantedThere(paths, std::ranges::all_of(parts, [](const TPathsOfPart& going) { return going.gone.how == TPartElsewhere::TurnedOnSpot; }));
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
    const auto [parts, gone] = FindPartsElsewhere(made);
    auto all = PathsThatGo(made, parts, gone);
    const auto others = std::ranges::partition(all, std::not_fn(MayBeOther));
    if (!others.empty() && !AreWanted(others)) all.erase(others.begin(), others.end());

    std::map<const TMadePath*, TVectorArray> now;
    for (const auto& [one, paths] : all)
        for (const auto* path : paths) {
            const auto records = RecordsOf(*path);
            const bool stays = one.how == TPartElsewhere::WasCopied && !path->lacksAll();
            auto& ways = now.try_emplace(path, stays ? records : TVectorArray{}).first->second;
            auto moved = records;
            one.way.apply(moved);
            if (one.way.mirrors()) ReverseMirroredContours(moved);
            ways.insert(ways.end(), moved.begin(), moved.end());
            if (!path->isPlaced()) Add(finished, MovedBy(one.way, Without(path->contoursBeside(), one.part->cut->contoursBeside())));
        }
    for (const auto* path : PathsLeftOver(made, parts)) now[path];
    if (!now.empty()) areBack = !Replace(made, now) && areBack;
}

TPathsAlong::~TPathsAlong()
{
    if (!areBack) step.takeBack();
}
