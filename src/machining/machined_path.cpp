#include "machining/machined_path.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <map>
#include <ranges>
#include <set>

#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/milled_lines.h"
#include "documents/parts_around.h"
#include "documents/path_sources.h"
#include "documents/paths_along.h"
#include "documents/replaced_paths.h"
#include "documents/texts_in_parts.h"
#include "machining/approach_moves.h"
#include "machining/holding_tabs.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/open_outlines.h"
#include "paths/path_check.h"
#include "paths/welding.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "text/scales/scale_figures.h"
#include "text/text_layout.h"
#include "tools/element_classes.h"
#include "tools/path_file_tools.h"
#include "tools/tool_library.h"
#include "ui/drawing.h"
#include "ui/widgets/status_line.h"

static int TextsLeftOut = 0;                  // of the current job
static TVectorArray LinesLeftOut;             // around its texts

namespace {

// Of a whole layer: what is drawn, without the finished paths in between. A layer of paths alone is machined itself.
std::vector<TStretch> StretchesToMachine(const TVectorArray& layer)
{
    const auto drawn = StretchesWithoutTool(layer);
    return drawn.empty() ? std::vector<TStretch>{{0, layer.size()}} : drawn;
}

// What lies on paths or beside them, in all layers.
TMilledLines LinesWithPaths()
{
    std::vector<TVectorArray> layers;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (FileHasPathRecords(LayerFileName(layer))) layers.push_back(ReadVectorFile(LayerFileName(layer)));
    return TMilledLines(layers);
}

void LeaveFinishedPathsOut(bool withTheirLines)
{
    const auto layer = ReadVectorFile(SelectionFile);
    if (!withTheirLines && CollectPathTools(layer).empty()) return;
    TVectorArray drawn;
    for (const auto& [first, last] : StretchesToMachine(layer)) drawn.insert(drawn.end(), layer.begin() + first, layer.begin() + last);
    if (!WriteVectorFile(SelectionFile, withTheirLines ? LinesWithPaths().without(drawn) : drawn)) ErrorCode = ErrorAborted;
}

// Who has drawn several contours and picked none mostly means them all, but for those that have their paths.
bool TakesOthersWithoutPath()
{
    constexpr int lastIsSelected = 6912, wholeLayer = 6913;
    if (!SelectionJustDrawn) return false;
    auto others = ReadVectorFile(CurrentLayerFile());
    const auto texts = DrawingTexts.vectors(CurrentLayer);
    others.insert(others.end(), texts.begin(), texts.end());
    return !StretchesWithoutTool(LinesWithPaths().without(others)).empty() && AskYesNo(TextLines({lastIsSelected, wholeLayer})) && ReturnSelectionToLayer();
}

struct TStoredPaths {
    TVectorArray records;
    size_t place = 0;                         // in their layer
};
using TPathsOfLayers = std::map<int, TStoredPaths>;

TVectorArray WithoutContours(TVectorArray layer, const TKnownContours& machined)
{
    const auto isMachined = [&](auto element) { return AreAllAmong(ContoursIn({element.begin(), element.end()}), machined); };
    for (const auto& [first, last] : StretchesWithoutTool(layer) | std::views::reverse) {
        const auto left = PickElementsIf({layer.begin() + first, layer.begin() + last}, isMachined).staying;
        layer.erase(layer.begin() + first, layer.begin() + last);
        layer.insert(layer.begin() + first, left.begin(), left.end());
    }
    return layer;
}

// Without a selection VekAR1.TMP holds what was machined of the layer, with its texts; the path itself may lie there, too.
bool RemoveOriginals(const TStoredPaths& path)
{
    if (SelectionActive) {
        ClearSelection();
        return true;
    }
    const auto layer = ReadVectors(CurrentLayerFile());
    if (!layer) return false;
    const auto start = layer->begin() + path.place, end = start + path.records.size();
    const auto machined = ContoursIn(ReadVectorFile(SelectionFile)), texts = ContoursIn(DrawingTexts.vectors(CurrentLayer));
    const TVectorArray before(layer->begin(), start), behind(end, layer->end());
    // Else it was made from paths.
    const bool wereDrawn = !texts.empty() || !StretchesWithoutTool(before).empty() || !StretchesWithoutTool(behind).empty();
    const auto left = wereDrawn ? JoinContours({WithoutContours(before, machined), path.records, WithoutContours(behind, machined)}) : path.records;
    if (!WriteVectorFile(CurrentLayerFile(), left)) return false;
    UpdateCurrentLayerCount();
    if (!texts.empty() && AreAllAmong(texts, machined)) DrawingTexts.remove(CurrentLayer);
    return true;
}

// One that was changed for this path alone: its depth stands nowhere else. Parts are cut through the plate of now, if that has become thicker.
void TakeOwnTool(const TVectorArray& replaced, TVectorArray& paths)
{
    const bool cutsOut = std::ranges::any_of(MadePathsIn(paths), &TMadePath::cutsPartsOut);
    for (const auto& before : CollectPathTools(replaced)) {
        const auto then = SourceOfPath(replaced, size_t(before.Record));
        if (!then || then->settings().ToolNumber >= 0) continue;
        for (const auto& path : CollectPathTools(paths) | std::views::reverse) {
            const auto now = SourceOfPath(paths, size_t(path.Record));
            const bool isSameJob = now && now->hasToolOfList() && now->settings().Command == then->settings().Command;
            const bool keepsDepth = !cutsOut || path.Tool.FEt < before.Tool.FEt;
            if (isSameJob && keepsDepth && IsSameCutter(path.Tool, before.Tool)) GivePathItsTool(paths, path, before.Tool);
        }
    }
}

// With what the user gave the old ones: their own depth, holding tabs, lead-ins and depth passes.
TVectorArray LikeReplaced(const TRestOfLayer& rest, TVectorArray paths)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    for (const auto& records : rest.replaced) TakeOwnTool(records, paths);
    auto before = rest.replaced;
    before.insert(before.end(), rest.ofOriginals.begin(), rest.ofOriginals.end());
    paths = WithApproachesOf(before, WithTabsOf(before, std::move(paths)));
    if (!rest.passes || !WriteVectorFile(scratch, paths)) return paths;
    return GenerateDepthPasses(scratch, {}, *rest.passes).value_or(paths);
}

// In the tool list, too. The paths lie at the depth of their tool.
void TakeDepth(TVectorArray& paths, const TPathTool& path, float depth)
{
    const int row = ToolRowOf(paths, size_t(path.Record));
    auto tools = GetParam(ToolTableBlock);
    auto& tool = tools[row];
    tool.FEt = depth;
    ChangeTools(tools);
    const int operation = FindPathOperation(paths, size_t(path.Record));
    WriteToolToPathHeader(std::span(paths).subspan(size_t(path.Record)).first<8>(), tool);
    LinkPathToOperation(paths, size_t(path.Record), operation);
}

// The layer's cutter engraves its texts as well, and was made less deep for them.
bool EngravesTexts(const TVectorArray& paths, const TPathTool& path)
{
    return TextsLeftOut > 0 && ToolRowOf(paths, size_t(path.Record)) == CurrentLayer && !AreMilled(DrawingTexts.vectors(CurrentLayer));
}

// Whoever only takes another cutter gets the depth of its row, too. A pointed one engraves. False: he doesn't go on.
bool SettleDepth(const std::vector<TVectorArray>& replaced, TVectorArray& paths)
{
    constexpr int shallower = 7441, takeOldDepth = 7502, goOn = 15;
    const auto news = CollectPathTools(paths);
    for (const auto& records : replaced)
        for (const auto& before : CollectPathTools(records)) {
            const auto source = SourceOfPath(records, size_t(before.Record));
            if (source && !source->hasToolOfList()) continue;
            const auto isShallower = [&](const auto& now) {
                const bool isOther = !IsSameCutter(before.Tool, now.Tool) || EngravesTexts(paths, now);
                return isOther && now.Tool.FEt < before.Tool.FEt && now.Tool.FWi == 0;
            };
            const auto now = std::ranges::find_if(news, isShallower);
            const auto isAsDeep = [&](const auto& path) { return IsSameCutter(before.Tool, path.Tool) && path.Tool.FEt >= before.Tool.FEt; };
            if (now == news.end() || std::ranges::any_of(news, isAsDeep)) continue;
            const auto question = GetProgramText(shallower) + ' ' + RealToText(0, 1, before.Tool.FEt) + " -> " + RealToText(0, 1, now->Tool.FEt) + " mm\r\n";
            const bool isFlat = std::ranges::count(paths, KindLine, &TVectorRecord::kind) == 0;
            const bool canFollow = isFlat && news.size() == 1 && UseOf(now->Tool) == ToolForParts && ToolRowOf(paths, size_t(now->Record)) >= 0;
            if (!canFollow) return AskYesNo(question + GetProgramText(goOn));
            if (!AskYesNo(question + GetProgramText(takeOldDepth))) return true;
            if (IsSameCutter(before.Tool, now->Tool)) GivePathItsTool(paths, *now, before.Tool);
            else TakeDepth(paths, *now, before.Tool.FEt);
            return true;
        }
    return true;
}

bool StoreInLayers(TPathsOfLayers& layers, bool replacesOld)
{
    std::vector<TFileContent> files;
    for (auto& [layer, paths] : layers) {
        const auto name = LayerFileName(layer);
        TRestOfLayer rest{FileThere(name) ? ReadVectorFile(name) : TVectorArray{}};
        rest.place = rest.records.size();
        if (replacesOld && FileHasPathRecords(name)) {
            rest = WithoutReplacedPaths(layer, paths.records);
            if (!TakePlaceOfOld(rest, paths.records)) return false;
        }
        if (ErrorCode > 0) return false;
        paths.place = rest.place;
        rest.records.insert(rest.records.begin() + rest.place, paths.records.begin(), paths.records.end());
        files.push_back(VectorsAs(name, rest.records));
    }
    if (!ReplaceFiles(files)) return false;
    for (const auto& changed : layers) UpdateLayerCount(changed.first), LetLayerGoOut(changed.first);
    return true;
}

}  // namespace

bool TakePlaceOfOld(const TRestOfLayer& rest, TVectorArray& paths)
{
    if (!SettleDepth(rest.replaced, paths) || !SettleDepth(rest.leavingSome, paths)) return Fail(ErrorAborted);
    paths = LikeReplaced(rest, std::move(paths));
    return ErrorCode == 0;
}

// Among the lines with depths, these belong to the cut around a contour. The new path goes round it without them.
static bool OnlyTabsHaveDepths()
{
    const auto records = ReadVectorFile(SelectionFile);
    bool tabs = false;
    for (const auto& [first, last] : ElementsOf(records)) {
        const TVectorArray element(records.begin() + first, records.begin() + last);
        if (std::ranges::none_of(element, [](const auto& r) { return r.kind == KindLine; })) continue;
        if (!StandsOnTabs(element)) return false;
        tabs = true;
    }
    return tabs;
}

static bool TakeToMachine(int editFlags, bool areas)
{
    constexpr int messageNoTabs = 6180, goOn = 15;
    ErrorCode = 0;
    TextsLeftOut = 0, LinesLeftOut.clear();
    const bool othersToo = TakesOthersWithoutPath();
    if (areas && !CloseOutlines()) return false;
    ExtractCurrentLayerToSelection();
    if (ErrorCode == 0 && !SelectionActive) LeaveFinishedPathsOut(othersToo);
    if (ErrorCode != 0) return false;
    if ((editFlags & EditAsksLines) && OnlyTabsHaveDepths()) {
        if (!AskYesNo(TextLines({messageNoTabs, goOn}))) return false;
        editFlags &= ~EditAsksLines;
    }
    return ConfirmVectorFileEdit(SelectionFile, editFlags);
}

bool TakeContoursToMachine(int editFlags) { return TakeToMachine(editFlags, false); }

static bool LeaveSingleLinesOut()
{
    if (SelectionActive) return true;
    const auto store = ReadTextStore();
    auto records = ReadVectorFile(SelectionFile);
    int lines = 0;
    for (const auto& [line, frame] : store.lines) {
        if (line.layer != CurrentLayer || !TextLineHasText(line) || !HasSingleLines(store.header, line)) continue;
        const auto letters = LettersOfLine(store.header, line);
        const auto found = std::ranges::search(records, letters, [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof a) == 0; });
        lines += !found.empty();
        records.erase(found.begin(), found.end());
    }
    if (lines == 0 || records.empty()) return true;
    TextsLeftOut = lines;
    return WriteVectorFile(SelectionFile, records);
}

static bool LeaveOnly(const TVectorArray& wanted)
{
    const auto all = ReadVectorFile(SelectionFile);
    if (wanted.size() == all.size()) return false;
    if (!SelectionActive) return WriteVectorFile(SelectionFile, wanted);
    const auto isLeft = [staying = ContoursIn(wanted)](auto element) {
        return std::ranges::none_of(ContoursIn({element.begin(), element.end()}), [&](const TKnownContour& contour) { return IsAmong(staying, contour); });
    };
    return ReturnFromSelection(PickElementsIf(all, isLeft));
}

void LeaveTextsOut(const TContourMillingParams& params, bool withDrawnOnes)
{
    const bool areParts = params.MachiningSide == SideRaised && params.ClearingMethod == ClearingNone;
    if (areParts) LeaveOnly(WithoutTextsWithin(ReadVectorFile(SelectionFile), withDrawnOnes));
}

bool TakeToMill(const TVectorArray& left)
{
    constexpr int allIsMilled = 8291;
    if (left.empty()) InfoBox(GetProgramText(allIsMilled));
    return !left.empty() && WriteVectorFile(SelectionFile, left);
}

void LeaveFinishedOut(const TPathsAlong& along) { LeaveOnly(Divide(ReadVectorFile(SelectionFile), along.finished).others); }

bool LeaveOpenings()
{
    const auto openings = TextsAndOthers(ReadVectorFile(SelectionFile), true).others;
    return !openings.empty() && LeaveOnly(openings);
}

static TVectorArray WithoutBorders(const TVectorArray& drawn, const TVectorArray& some) { return Divide(some, BordersAmong(ContoursIn(drawn))).others; }
static TVectorArray WithoutBorders(const TVectorArray& drawn) { return WithoutBorders(drawn, drawn); }
void LeaveBorders() { LeaveOnly(WithoutBorders(ReadVectorFile(SelectionFile))); }

void LeaveTexts()
{
    const auto texts = TextsAndOthers(ReadVectorFile(SelectionFile), false).known;
    if (!texts.empty()) LeaveOnly(WithoutBorders(texts));
}

// Ticks and the marks of threads within a part are engraved as drawn, as all figures of scales are, and a line without length is none.
static bool LeaveLinesInPartsOut()
{
    const auto records = ReadVectorFile(SelectionFile);
    const TScaleFigures figures;
    const auto isFigure = [&](const TKnownContour& contour) { return figures.hold(contour.places); };
    auto outlines = ContoursIn(ClassifyContours(ContoursToMachine()).closed);
    std::erase_if(outlines, isFigure);
    const TPartsWithin parts(outlines);
    const auto isLine = [&](const TKnownContour& line) {
        const auto& places = line.places;
        if (line.length < ContourSlack || isFigure(line)) return true;
        return !SamePoint(places.front(), places.back()) && parts.goRound(MidpointRecord(places[0], places[1]));
    };
    const auto split = PickElementsIf(records, [&](auto element) {
        const auto contours = ContoursIn({element.begin(), element.end()});
        return !contours.empty() && std::ranges::all_of(contours, isLine);
    });
    if (split.taken.empty()) return true;
    if (SelectionActive) return split.staying.empty() || ReturnFromSelection(split);
    return WriteVectorFile(SelectionFile, split.staying);
}

static bool AreAreas()
{
    constexpr int notAllClosed = 1395, linesAsDrawn = 6905, goOn = 15;
    const auto all = ContoursToMachine();
    if (!LeaveSingleLinesOut() || !LeaveLinesInPartsOut()) return false;
    const auto contours = ContoursToMachine();
    const bool areBorders = contours.size() < all.size() && LayerThatCutsOut(contours) && WithoutBorders(all, contours).empty();         // of lines
    if (ArrayContoursClosed(contours) && !areBorders) return true;
    if (!areBorders && !ClassifyContours(contours).closed.empty()) return AskYesNo(TextLines({notAllClosed, linesAsDrawn, goOn}));
    InfoBox(TextLines({notAllClosed, linesAsDrawn}));
    return false;
}

bool TakeAllAsLayer()
{
    const bool areAll = SelectionActive && !SelectionJustDrawn && LayerRecordCounts[CurrentLayer] == 0;
    const bool areTextsToo = FirstSelectedText() == 1 || DrawingTexts.vectors(CurrentLayer).empty();
    return !areAll || !areTextsToo || ReturnSelectionToLayer();
}

bool TakeContoursToFill(int editFlags)
{
    if (!TakeAllAsLayer()) return false;
    if (!TakeToMachine(editFlags, true)) return false;
    const auto all = ReadVectorFile(SelectionFile);
    const bool mayBeIslands = WithoutTexts(all).size() == all.size() && !PossibleOpenings(all).empty();
    if (SelectionActive || mayBeIslands || WithoutTextsWithin(all).size() == all.size()) return AreAreas();
    const auto [texts, lines] = TextsAndOthers(all);
    LinesLeftOut = lines;
    return WriteVectorFile(SelectionFile, texts) && AreAreas();
}

bool StandInOutlines() { return !LinesLeftOut.empty(); }

void TakeOutlinesToo()
{
    const auto lines = std::exchange(LinesLeftOut, {});
    WriteVectorFile(SelectionFile, JoinContours({lines, ReadVectorFile(SelectionFile)}));
}

bool TakeAreasToMachine(int editFlags) { return TakeToMachine(editFlags, true) && AreAreas(); }

std::string JobTitle(int text)
{
    constexpr struct { int one, several; } elements{6664, 6665}, texts{6666, 6667};
    std::string counts;
    const auto add = [&](size_t count, const auto& names) {
        if (count > 0) counts += (counts.empty() ? "" : ", ") + std::to_string(count) + ' ' + GetProgramText(count == 1 ? names.one : names.several);
    };
    const auto taken = ReadVectorFile(SelectionFile), drawn = SelectionActive ? taken : WithoutTexts(taken);
    add(ElementsOf(drawn).size(), elements);
    if (drawn.size() < taken.size()) add(size_t(CountTextPerLayer()[CurrentLayer].lines - TextsLeftOut), texts);
    const auto source = SelectionActive ? GetProgramText(1555) : "Layer " + std::to_string(CurrentLayer);
    return MachiningTitle(GetProgramText(text) + " - " + source + ": " + counts);
}

TVectorArray ContoursToMachine()
{
    auto records = ReadVectorFile(SelectionFile);
    ClearContourStartMarkers(records);        // the path is what the command makes; the originals keep their properties
    PenUpPointsToStarts(records);
    const auto loneStart = [&](size_t i) { return records[i].kind == KindContour && (i + 1 == records.size() || records[i + 1].kind == KindContour); };
    TVectorArray contours;                                 // the reference point of an inserted file is none
    for (size_t i = 0; i < records.size(); i++)
        if (!loneStart(i)) contours.push_back(records[i]);
    return contours;
}

bool SelectionIsOneClosedContour()
{
    const auto contours = SplitContours(ContoursToMachine());
    return contours.size() == 1 && CanClose(contours[0]) && ClassifyPathElements(SelectionFile, LinesAreUnsuitable).Classes == ClosedContours;
}

int16_t ProposedTool(int last, bool chosen)
{
    chosen |= last != TContourMillingParams{}.ToolNumber;
    const auto tools = GetParam(ToolTableBlock);
    return int16_t(!chosen && CheckTool(tools[CurrentLayer]) == 0 ? OwnToolInPlaceOf(tools, CurrentLayer) : std::max(last, 0));
}

TContourMillingParams ProposedMilling()
{
    auto params = GetParam(MillingBlock);
    params.ToolNumber = ProposedTool(params.ToolNumber, params.ToolIsChosen == 'J');
    params.TargetLayer = int16_t(LayerForNewPaths(params.TargetLayer));
    return params;
}

float RoomForCutter(const TVectorArray& contours, const TContourMillingParams& params)
{
    const auto tools = OfferedTools();
    const auto widthOf = [&](int row) { return 2 * CuttingWidthAtDepth((*tools)[row]); };
    const int preferred = ToolToCutOut(*tools, params.ToolNumber);
    std::set<float, std::greater<>> widths{widthOf(preferred)};
    for (const int row : CuttersInPlaceOf(*tools, preferred))
        if (widthOf(row) < widthOf(preferred)) widths.insert(widthOf(row));
    const float room = WidestThatFits(WeldedContours(contours), params, {widths.begin(), widths.end()});
    return room > 0 ? room : AnyRoom;
}

void KeepMilling(TContourMillingParams params, const TContourMillingParams& proposed)
{
    using T = TContourMillingParams;
    const auto last = GetParam(MillingBlock);
    if (params.ToolNumber != proposed.ToolNumber) params.ToolIsChosen = 'J';
    params.IsPocket = 'N';                    // that is said of some shapes alone
    const auto keep = [&](auto field) {
        if (FieldOf(params, field) == FieldOf(proposed, field)) SetFieldOf(params, field, FieldOf(last, field));
    };
    for (const auto field : {&T::ToolNumber, &T::TargetLayer, &T::MachiningSide, &T::ClearingMethod, &T::SecondTool, &T::SecondLayer}) keep(field);
    for (const auto field : {&T::Allowance, &T::ShoulderWidth, &T::ShoulderDepth}) keep(field);
    PutParam(MillingBlock, params);
}

bool TargetLayerExists(TContourMillingParams& params)
{
    if (params.TargetLayer <= HighestLayer) return true;
    InfoBox(GetProgramText(1513) + "?\r\n" + GetProgramText(1423));
    params.TargetLayer = int16_t(HighestLayer);
    return false;
}

std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params, TToolUse use)
{
    if (!RequireTool(params.ToolNumber, NeedsEverything, use)) return {};
    return ReadToolRecord(params.ToolNumber);
}

std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params, TToolUse use)
{
    return params.StoreWithTool == 'J' ? ToolToMill(params, use) : TToolRecord{};
}

int16_t ToolToFollow(int16_t proposed)
{
    const auto tools = GetParam(ToolTableBlock);
    const int pointed = BestTool(tools, CurrentLayer, [&](int row) { return UseOf(tools[row]) == ToolForLines; });
    return pointed >= 0 ? int16_t(pointed) : proposed;
}

TContourMillingParams ProposedToFollow()
{
    auto params = ProposedMilling();
    if (IsTooThick(ReadToolRecord(params.ToolNumber), ContoursToMachine())) params.ToolNumber = ToolToFollow(params.ToolNumber);
    return params;
}

bool MayCutAsDrawn(const TToolRecord& tool, const TVectorArray& lines)
{
    constexpr int tooThick = 6980, goOn = 15;
    return !IsTooThick(tool, lines) || AskYesNo(TextLines({tooThick, goOn}));
}

float DeepestPathIn(int layer) { return CountPathsAndMaxDepth(ReadVectorFile(LayerFileName(layer))).maxDepth; }

bool MayFollowLines(const TToolRecord& tool, bool onThem, const TVectorArray& lines)
{
    constexpr int cutOnLine = 6975, pathsBeside = 7010, goOn = 15;
    const auto isGroove = [&] {
        const auto around = LayerThatCutsOut(lines);
        return tool.FEt < (around ? DepthOfPartsIn(*around) : DepthToCutOutAround(lines));
    };
    const bool spoilsPart = onThem && SpoilsOutline(tool, WithoutTexts(lines)) && !isGroove();
    return spoilsPart ? AskYesNo(TextLines({cutOnLine, pathsBeside, goOn})) : MayCutAsDrawn(tool, lines);
}

TVectorArray WithoutPathHeads(TVectorArray records)
{
    std::erase_if(records, [](const auto& r) { return IsPathHeadKind(r.kind); });
    return records;
}

TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance)
{
    params.CorrectionMethod = Correction2D;
    params.ClearingMethod = ClearingNone;
    params.ExplicitOffset = distance;
    return params;
}

// The tool is noted as that of the list, unless it was changed for this path.
static int RecordMadeOnce(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (path.places && path.places->empty()) return NoOperation;
    const auto source = path.places ? PlacesWithContours(*path.places) : ReadVectorFile(SelectionFile);
    const auto listed = ReadToolRecord(params.ToolNumber);
    const int command = path.menuLine > 0 ? path.menuLine : CurrentCommand;
    TPathSettings noted{params, int16_t(command), listed.FEt != path.tool.FEt ? 'J' : 'N', path.places ? 'J' : 'N'};
    if (IsOtherToolOfStation(listed, path.tool) || listed.WSt != path.tool.WSt) noted.ToolNumber = -1;
    return RecordCamOperation(OperationMadeOnce, source, {reinterpret_cast<const char*>(&noted), sizeof noted}, points);
}

TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (params.StoreWithTool != 'J' || params.ToolNumber < 0) return points;
    TVectorArray records;
    StartPathHeader(records, params.TargetLayer, path.tool, float(path.family));
    LinkPathToOperation(records, 0, path.operation == NoOperation ? RecordMadeOnce(points, params, path) : path.operation);
    records.insert(records.end(), points.begin(), points.end());
    FinishPathHeader(records, 0);
    return records;
}

bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals)
{
    TPathsOfLayers layers;
    TakeUndoSnapshot(UndoTexts);
    if (!deletesOriginals && SelectionActive && !ReturnSelectionToLayer()) return false;     // new paths push its places back
    for (const auto& [layer, records] : paths) layers[layer].records.insert(layers[layer].records.end(), records.begin(), records.end());
    return StoreInLayers(layers, true) && (!deletesOriginals || RemoveOriginals(layers[CurrentLayer]));
}

bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    TakeUndoSnapshot(UndoTexts);
    TPathsOfLayers layers{{params.TargetLayer, {WithPathHeader(points, params, path)}}};
    return StoreInLayers(layers, false);
}

bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    return points.empty() || StoreLayerPaths({{params.TargetLayer, WithPathHeader(points, params, path)}}, params.DeleteOriginals == 'J');
}

void EndMachining()
{
    ReportMachiningError();                   // before the redraw, which has errors of its own
    ErrorCode = 0;
    ClearStatusLine();
    RedrawInMode(ModeDrawing);
}
