#include "paths/path_connection.h"

#include <algorithm>
#include <string>
#include <utility>

#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/duplicate_contours.h"
#include "paths/orientation.h"
#include "paths/path_check.h"
#include "paths/path_optimisation.h"
#include "paths/touching_shapes.h"
#include "services/error_reporter.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"

namespace {

constexpr int ColorOpen = 14;
constexpr size_t FewestRecords = 4;
constexpr float SmallestGap = 0.0005f, FirstGap = 0.01f;

// --- chaining -------------------------------------------------------------------------------------

class TPieces {
public:
    TPieces(std::vector<TVectorArray> contours, std::vector<size_t> placesOfThem)
        : pieces(std::move(contours)), places(std::move(placesOfThem)), ends(EndsOf(pieces)), free(ends) {}
    int count() const { return int(pieces.size()); }
    bool isTaken(int piece) const { return pieces[piece].empty(); }
    const TVectorRecord* nearestEnd(const TVectorRecord& from, float gap) const
    {
        const int end = free.nearest(from, gap);
        return end < 0 ? nullptr : &ends[end];
    }
    TVectorArray take(int piece)
    {
        lastPlace = std::max(lastPlace, places[piece]);
        free.remove(2 * piece);
        free.remove(2 * piece + 1);
        return std::exchange(pieces[piece], {});
    }
    TVectorArray takeFrom(const TVectorRecord* end)                  // it then begins there
    {
        const int index = int(end - ends.data());
        auto piece = take(index / 2);
        return index % 2 == 0 ? piece : ReversedContours(piece);
    }
    size_t lastPlace = 0;                     // of those that were taken

private:
    static TVectorArray EndsOf(const std::vector<TVectorArray>& pieces)
    {
        TVectorArray ends;
        for (const auto& piece : pieces) ends.insert(ends.end(), {piece.front(), piece.back()});
        return ends;
    }

    std::vector<TVectorArray> pieces;
    std::vector<size_t> places;
    TVectorArray ends;                        // the start and the end of each
    TPointGrid free;
};

void Append(TVectorArray& chain, const TVectorArray& piece, bool keepPoints)
{
    const float apart = PointDistance(chain.back(), piece.front());
    const auto start = StartAsPoint(piece);
    const bool repeated = start.x == piece[1].x && start.y == piece[1].y;      // a line with depths begins so
    if ((apart > 0.005f || (keepPoints && apart >= 0.001f)) && !repeated) chain.push_back(start);
    chain.insert(chain.end(), piece.begin() + 1, piece.end());
}

// Goes on from the chain's end, always to what lies nearest. True: that was its own start.
bool Grow(TVectorArray& chain, TPieces& pieces, const TPathJoin& join)
{
    for (;;) {
        const auto* next = pieces.nearestEnd(chain.back(), join.gap);
        const float toStart = CanClose(chain) ? PointDistance(chain.back(), chain.front()) : 1e30f;
        if (toStart <= join.gap && (!next || toStart <= PointDistance(chain.back(), *next))) {
            if (toStart > 0) chain.push_back(StartAsPoint(chain));
            return true;
        }
        if (!next) return false;
        Append(chain, pieces.takeFrom(next), join.keepPoints);
    }
}

bool GrowBothWays(TVectorArray& chain, TPieces& pieces, const TPathJoin& join)
{
    if (Grow(chain, pieces, join)) return true;
    if (!pieces.nearestEnd(chain.front(), join.gap)) return false;
    chain = ReversedContours(chain);
    const bool closed = Grow(chain, pieces, join);
    chain = ReversedContours(chain);
    return closed;
}

// Open paths first. What is too short to have a direction, such as a hole to drill, stays as it is.
TVectorArray OpenAndOriented(const TVectorArray& records, bool show)
{
    const auto found = ClassifyContours(records);
    auto result = found.open;
    for (const auto& contour : SplitContours(found.closed))
        if (contour.size() < FewestRecords) Append(result, contour);
    if (show) DrawVectors(result, ColorOpen);
    const auto closed = OrientedContours(found.closed, {.show = show});
    Append(result, closed);
    return result;
}

constexpr float FirstLeadIn = 1e6f;           // beyond any depth

// Behind a lead-in they go round already, and their ends belong to no other: until all is done the round stands for each, with its number as z.
std::vector<TVectorArray> TakeLeadIns(TVectorArray& records)
{
    std::vector<TVectorArray> whole;
    PenUpPointsToStarts(records);
    auto contours = SplitContours(records);
    for (auto& contour : contours) {
        const auto round = PointDistance(contour.front(), contour.back()) > FirstGap ? RoundOf(contour) : std::nullopt;
        if (!round) continue;
        const float number = FirstLeadIn + float(whole.size());
        whole.push_back(contour);
        contour = {contour.begin() + round->first, contour.begin() + round->last + 1};
        contour[0] = {KindContour, contour[0].x, contour[0].y, number};
    }
    records = JoinContours(contours);
    return whole;
}

void PutLeadInsBack(TVectorArray& records, const std::vector<TVectorArray>& whole)
{
    if (whole.empty()) return;
    auto contours = SplitContours(records);
    for (auto& contour : contours)
        if (contour[0].z >= FirstLeadIn) contour = whole[size_t(contour[0].z - FirstLeadIn)];
    records = JoinContours(contours);
}

// A hole that was closed is still cut before what is around it.
TVectorArray InOldOrder(const TChainedPaths& chained)
{
    const auto contours = SplitContours(chained.records);
    std::vector<std::pair<size_t, size_t>> order;
    for (size_t i = 0; i < contours.size(); i++) order.emplace_back(chained.places[i], i);
    std::ranges::sort(order);
    TVectorArray records;
    for (const auto& [place, i] : order) Append(records, contours[i]);
    return records;
}

void Connect(TVectorArray& records, int flags, bool show, float gap)
{
    const auto leadIns = TakeLeadIns(records);
    TPathJoin join{.gap = gap, .keepPoints = (flags & ConnectKeepsPoints) != 0, .show = show};
    const bool grows = gap < SmallestGap || (flags & ConnectGrowsGap);
    if (!(flags & ConnectGrowsGap) && grows) join.gap = FirstGap;
    const auto chained = grows ? ConnectPathsIterative(records, join, LargestGapInContours) : ChainPathEnds(records, join);
    if (chained.open > 0 && !(flags & ConnectWithoutCount)) InfoBox(std::to_string(chained.open) + "\r\n" + GetProgramText(672));
    records = OpenAndOriented(InOldOrder(chained), show);
    PutLeadInsBack(records, leadIns);
}

bool Report()
{
    ReportCamError();
    ErrorCode = 0;
    return false;
}

// --- the commands ---------------------------------------------------------------------------------

// Joined and turned, a deeper pass could come before the one above it.
bool MayBeJoined(const TVectorArray& records)
{
    const auto inPasses = CutInPasses(records);
    const auto first = std::ranges::find(inPasses, true);
    if (first == inPasses.end()) return true;
    RefuseForPasses(std::span(records).subspan(ElementsOf(records)[size_t(first - inPasses.begin())].first));
    return false;
}

void Repair(TVectorArray& records, bool recessed)
{
    const TPathThinning how{.minRecords = 2, .tolerance = 0.0005334f, .boxSize = 0.001f, .minSize = 0.001f, .gridStep = 0.001f};
    records = OptimisedPaths(records, how);
    RemoveDuplicates(records);
    Connect(records, 0, true, 0);
    if (recessed) records = ReversedContours(records);
    records = OptimisedPaths(records, how);
}

// The texts are among the layer's vectors now.
bool ReplaceLayerAndTexts(const TVectorArray& records, const TVectorArray& before, bool hadTexts)
{
    const auto file = CurrentLayerFile();
    if (!WriteVectorFile(file, records)) return false;
    if (hadTexts && !DrawingTexts.remove(CurrentLayer)) return WriteVectorFile(file, before) && false;
    UpdateCurrentLayerCount();
    return true;
}

// Marks where contours of the selection cross, or of all that machining the layer would take.
void MarkCrossingsWithTexts()
{
    const auto texts = SelectionActive ? TVectorArray{} : DrawingTexts.vectors(CurrentLayer);
    const auto file = texts.empty() ? EditSourceFileName() : CurrentLayerFile();
    if (!file.empty()) MarkContourCrossings(JoinContours({ReadVectorFile(file), texts}), true);
}

bool AskForm(bool& recessed)
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY, .Title = GetProgramText(1060), .Entries = {{GetProgramText(1549)}, {GetProgramText(1550)}}};
    const int chosen = ShowPopupMenu(menu);
    recessed = chosen == 2;
    return chosen > 0;
}

// Left behind where an export closed a contour, they would be drilled. Others are dots that somebody drew.
void RemoveDotsOfCorners(TVectorArray& records)
{
    auto contours = SplitContours(records);
    const auto isDot = [](const TVectorArray& contour) {
        return std::ranges::all_of(contour, [&](const TVectorRecord& r) { return r.x == contour[0].x && r.y == contour[0].y; });
    };
    TVectorArray corners;
    for (const auto& contour : contours)
        if (!isDot(contour)) Append(corners, contour);
    const TPointGrid grid(corners);
    std::erase_if(contours, [&](const TVectorArray& contour) { return isDot(contour) && grid.nearest(contour[0], SamePointDistance) >= 0; });
    records = JoinContours(contours);
}

}  // namespace

static TChainedPaths Chain(const TVectorArray& records, const TPathJoin& join, const std::vector<size_t>& placesBefore)
{
    TChainedPaths chained;
    const auto add = [&](const TVectorArray& contour, size_t place) {
        Append(chained.records, contour);
        chained.places.push_back(place);
    };
    std::vector<TVectorArray> open;
    std::vector<size_t> openPlaces;
    auto source = records;
    PenUpPointsToStarts(source);
    auto contours = SplitContours(source);
    for (size_t i = 0; i < contours.size(); i++) {
        auto& contour = contours[i];
        if (contour.size() < 2) continue;
        const size_t place = placesBefore.empty() ? i : placesBefore[i];
        const bool closed = contour.front().x == contour.back().x && contour.front().y == contour.back().y;
        if (closed) add(contour, place);
        else open.push_back(std::move(contour)), openPlaces.push_back(place);
    }

    TPieces pieces(std::move(open), std::move(openPlaces));
    if (join.show) ProgressStartIfOn(pieces.count());
    for (int i = 0; i < pieces.count(); i++) {
        if (join.goesOn && !join.goesOn(i)) return {};
        if (pieces.isTaken(i)) continue;
        pieces.lastPlace = 0;
        auto chain = pieces.take(i);
        if (!GrowBothWays(chain, pieces, join)) chained.open++;
        add(chain, pieces.lastPlace);
        if (join.show) ProgressUpdate(i);
    }
    return chained;
}

TChainedPaths ChainPathEnds(const TVectorArray& records, const TPathJoin& join) { return Chain(records, join, {}); }

TChainedPaths ConnectPathsIterative(const TVectorArray& records, TPathJoin join, float largestGap)
{
    auto chained = ChainPathEnds(records, join);
    for (join.gap *= 4; chained.open > 0 && join.gap <= largestGap; join.gap *= 4) chained = Chain(chained.records, join, chained.places);
    return chained;
}

bool ConnectPaths(std::string_view file, int flags, bool show, float gap)
{
    ErrorCode = 0;
    auto records = ReadVectors(file);
    if (records && records->size() < FewestRecords) Fail(ErrorNoData);
    if (ErrorCode > 0) return Report();
    Connect(*records, flags, show, gap);
    return WriteVectorFile(file, *records) || Report();
}

TVectorArray ClosedContours(const TVectorArray& records, bool (*goesOn)(size_t step))
{
    auto lines = records;
    PenUpPointsToStarts(lines);
    RemoveDotsOfCorners(lines);
    const auto timesDrawn = RemoveRepeatedLines(lines);    // joined with each other they would lead back to where they came from
    const auto touching = TakeTouchingShapes(lines, timesDrawn, goesOn);
    const auto chained = ConnectPathsIterative(lines, {.gap = FirstGap, .keepPoints = true, .goesOn = goesOn}, LargestGapInContours);
    return OpenAndOriented(JoinContours({JoinContours(touching), chained.records}), false);
}

void ConnectPathsCommand()
{
    using T = TGeneralSettings;
    const auto file = ContoursToEdit();
    auto settings = GetParam(GeneralBlock);
    if (file.empty() || !MayBeJoined(ReadVectorFile(file)) || !EditSettings(settings, 285, {{199, &T::ConnectGap, Row::Number(0, 100)}})) return;
    PutParam(GeneralBlock, settings);
    if (!BeginContourEdit(file)) return;
    ConnectPaths(file, 0, true, settings.ConnectGap);
    UpdateCurrentLayerCount();
}

void RepairLayerContours()
{
    const auto file = CurrentLayerFile();
    if (!ReturnSelectionToLayer() || !ConfirmVectorFileEdit(file, EditAsksPaths | EditAsksLines | EditClearsMarkers)) return;
    if (!MayBecomeContours(file)) return;
    const auto before = ReadVectors(file);
    if (!before) return (void)Report();
    if (!MayBeJoined(*before)) return;
    ErrorCode = 0;
    const auto texts = DrawingTexts.vectors(CurrentLayer);
    if (ErrorCode > 0) return;
    if (before->empty() && texts.empty()) return ErrorBox(MessageNothingThere);
    if (!texts.empty()) InfoBox(TextLines({1645, 1646, 1647}));
    bool recessed = false;
    if (!AskForm(recessed)) return;

    TakeUndoSnapshot(UndoTexts);
    ClearWorkArea();
    auto records = *before;
    ClearContourStartMarkers(records);
    Append(records, texts);
    Repair(records, recessed);
    if (!ReplaceLayerAndTexts(records, *before, !texts.empty())) return (void)Report();
    MarkContourCrossings(records, true);
}

void PathCheckMenu()
{
    auto menu = MenuAtCursor(1642);
    menu.Entries = {
        {GetProgramText(2031), "BAHNCHEC"}, {GetProgramText(1093), "BAHNCHEC"},
        {GetProgramText(1643), "MarkSchnittp"}, {GetProgramText(1644), "MarkSpClr"},
    };
    switch (ShowPopupMenu(menu)) {
    case 1: return RepairLayerContours();
    case 2: return PathCheckCommand();
    case 3: return MarkCrossingsWithTexts();
    case 4: return ClearCrossingMarks();
    }
}

void ClearCrossingMarks()
{
    ForgetMarks();
    RedrawInMode(ModeDrawing);
}
