#include "machining/contours_to_machine.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "documents/left_to_mill.h"
#include "documents/milled_lines.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "documents/unmilled_lines.h"
#include "machining/other_contours.h"
#include "machining/usual_shapes.h"
#include "machining/writing_tools.h"
#include "paths/contours.h"
#include "paths/open_outlines.h"
#include "paths/path_check.h"
#include "services/drawing_state.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "text/scales/scale_figures.h"
#include "text/text_layout.h"
#include "tools/element_classes.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/parameter_dialog.h"

static int TextsLeftOut = 0;                  // of single lines, by the current job
static TVectorArray LinesLeftOut;             // around its texts

namespace {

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
    auto drawn = WithoutToolPaths(layer);
    if (drawn.empty()) drawn = layer;         // paths alone are machined themselves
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

}  // namespace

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

static bool AreTextsOfLines = false;          // all of the job: an O of theirs is no area, either

static bool LeaveSingleLinesOut()
{
    AreTextsOfLines = false;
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
    AreTextsOfLines = lines > 0 && records.empty();
    if (lines == 0 || records.empty()) return true;
    TextsLeftOut = lines;
    return WriteVectorFile(SelectionFile, records);
}

bool TextsStayOut() { return TextsLeftOut > 0; }

static bool TakeAlone(const TVectorArray& wanted)
{
    const auto all = ReadVectorFile(SelectionFile);
    if (wanted.size() == all.size()) return false;
    if (!SelectionActive) return WriteVectorFile(SelectionFile, wanted);
    const auto isLeft = [staying = ContoursIn(wanted)](auto element) { return !AreSomeAmong(ContoursIn({element.begin(), element.end()}), staying); };
    return ReturnFromSelection(PickElementsIf(all, isLeft));
}

void LeaveTextsOut(const TContourMillingParams& params, bool withDrawnOnes)
{
    const bool areParts = params.MachiningSide == SideRaised && params.ClearingMethod == ClearingNone;
    if (areParts) TakeAlone(WithoutTextsWithin(ReadVectorFile(SelectionFile), withDrawnOnes));
}

bool TakeToMill(const TVectorArray& left)
{
    constexpr int allIsMilled = 8291;
    if (left.empty()) InfoBox(GetProgramText(allIsMilled));
    return !left.empty() && WriteVectorFile(SelectionFile, left);
}

bool LeaveFinishedOut(const TKnownContours& finished)
{
    const auto left = Divide(ReadVectorFile(SelectionFile), finished).others;
    if (!left.empty()) TakeAlone(left);
    return !left.empty();
}

bool TakeOpeningsAlone()
{
    const auto openings = TextsAndOthers(ReadVectorFile(SelectionFile), true).others;
    return !openings.empty() && TakeAlone(openings);
}

static TVectorArray WithoutBorders(const TVectorArray& drawn, const TVectorArray& some)
{
    auto contours = ContoursIn(drawn);
    Add(contours, Without(ContoursIn(DrawingTexts.vectors(-1)), contours));            // those of single lines are milled apart
    return Divide(some, BordersAmong(contours)).others;
}

TVectorArray WithoutBorders(const TVectorArray& drawn) { return WithoutBorders(drawn, drawn); }

void LeaveBordersOut(const TToolRecord& tool)
{
    constexpr size_t fewest = 3;              // pieces of a picture: less may be islands
    const auto all = ReadVectorFile(SelectionFile);
    auto letters = WithoutBorders(all);
    for (size_t size = all.size(); letters.size() < std::exchange(size, letters.size());) letters = WithoutBorders(letters);          // one within the other
    if (letters.size() == all.size()) {
        const auto outermost = ContoursIn(Outermost(all));
        const auto [outer, inner] = Divide(all, outermost);
        auto second = ContoursIn(inner);
        const bool areInBorder = outermost.size() == 1 && AreBorders(outer) && second.size() >= fewest;
        std::erase_if(second, [&](const TKnownContour& piece) { return !AreDoubleLine(piece, outermost[0]); });
        const auto rest = Divide(inner, second).others, withoutThird = WithoutBorders(rest);
        const bool isBand = second.size() == 1 && withoutThird.size() == rest.size();            // which is cleared with them
        if (areInBorder && !isBand) letters = withoutThird;
    }
    if (!letters.empty() && (UseOf(tool) == ToolForLines || FitsIntoLetters(tool, letters))) TakeAlone(letters);
}

void TakeTextsAlone()
{
    const auto all = ReadVectorFile(SelectionFile), texts = WithoutBorders(MayBeBorderOfName(ContoursToMachine()) ? all : TextsAndOthers(all, false).known);
    if (!texts.empty()) TakeAlone(texts);
}

// Ticks and the marks of threads within a part are engraved as drawn, as all figures of scales are, and a line without length is none. Beside parts
// there may be dimensions.
static bool LeaveLinesOut()
{
    const auto records = ReadVectorFile(SelectionFile);
    const TScaleFigures figures;
    const auto isFigure = [&](const TKnownContour& contour) { return figures.hold(contour.places); };
    const auto contours = ContoursToMachine();
    const auto closed = ContoursIn(ClassifyContours(contours).closed), open = ContoursIn(ClassifyContours(contours).open),
               others = ContoursIn(JoinContours(ClosedOnes(OtherContours())));
    auto letters = LettersOfStrokes(ContoursIn(contours));
    if (!AreAllAmong(closed, letters))        // else all is writing, on a plate that was bought
        std::erase_if(letters, [&](const TKnownContour& letter) { return !LiesWithinSome(closed, letter) && !LiesWithinSome(others, letter); });
    auto outlines = closed;
    std::erase_if(outlines, [&](const TKnownContour& shape) { return isFigure(shape) || IsAmong(letters, shape); });
    AreTextsOfLines = AreTextsOfLines || (!closed.empty() && outlines.empty());
    auto around = outlines;
    if (!outlines.empty() && !AreTextsOfLines) Add(around, others);
    const TPartsWithin parts(around);
    const auto isWithin = [&](const TKnownContour& line) { return parts.goRound(MidpointRecord(line.places[0], line.places[1])); };
    auto beside = open;
    std::erase_if(beside, isWithin);
    const bool areClear = !outlines.empty() && !HoldOpenOutline(RecordsOf(beside));
    const auto isLine = [&](const TKnownContour& line) {
        if (line.length < ContourSlack || isFigure(line) || (!outlines.empty() && IsAmong(letters, line))) return true;
        return !SamePoint(line.places.front(), line.places.back()) && (areClear || isWithin(line));
    };
    const auto split = PickElementsIf(records, [&](auto element) {
        const auto drawn = ContoursIn({element.begin(), element.end()});
        return !drawn.empty() && std::ranges::all_of(drawn, isLine);
    });
    if (split.taken.empty()) return true;
    if (SelectionActive) return split.staying.empty() || ReturnFromSelection(split);
    return WriteVectorFile(SelectionFile, split.staying);
}

static void LeaveHelpLinesOut()        // unless somebody wants these alone
{
    const auto others = WithoutHelpLines(ReadVectorFile(SelectionFile));
    if (!others.empty()) TakeAlone(others);
}

static bool AreAreas(bool* areLines = nullptr)
{
    constexpr int notAllClosed = 1395, linesAsDrawn = 6905, goOn = 15;
    LeaveHelpLinesOut();
    const auto all = ContoursToMachine();
    if (!LeaveSingleLinesOut() || !LeaveLinesOut()) return false;
    const auto contours = ContoursToMachine();
    const bool areBorders = contours.size() < all.size() && LayerThatCutsOut(contours) && WithoutBorders(all, contours).empty();         // of lines
    if (areLines && (areBorders || AreTextsOfLines || (!SelectionActive && !LinesLeft(all).empty()))) return *areLines = true, false;
    if (ArrayContoursClosed(contours) && !areBorders && !AreTextsOfLines) return true;
    if (!areBorders && !AreTextsOfLines && !ClassifyContours(contours).closed.empty()) return AskYesNo(TextLines({notAllClosed, linesAsDrawn, goOn}));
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

bool TakeAreasToMachine(int editFlags, bool* areLines) { return TakeToMachine(editFlags, true) && AreAreas(areLines); }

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
