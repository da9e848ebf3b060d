#include "documents/judged_layers.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>
#include <span>
#include <string>

#include "documents/collected_paths.h"
#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/judged_job.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/milled_lines.h"
#include "documents/parts_around.h"
#include "documents/property_cuts.h"
#include "documents/texts_in_parts.h"
#include "documents/tool_cuts.h"
#include "documents/unmilled_lines.h"
#include "edit/path_collection.h"
#include "paths/contour_areas.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/hole_dialogs.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"
#include "tools/path_file_tools.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"

namespace {

bool HoldsPropertyCuts(const TLayerToMill& layer) { return HasPropertyCuts(layer.records); }

TVectorArray DrillPointsIn(const TVectorArray& drawn)      // without holes that have a size of their own
{
    TVectorArray points;
    for (const auto& contour : SplitContours(drawn))
        if (contour.size() == 2 && SamePoint(contour[0], contour[1]) && !HasPropertyCuts(contour)) points.push_back(contour[0]);
    return points;
}

bool CutsMoreThanPoints(const TToolRecord& tool, const TCollection& out, const TLayersToMill& job)
{
    return std::ranges::any_of(job, [&](const TLayerToMill& layer) {
        const auto isOfPath = [&](const TPathTool& path) { return path.Tool.WSt == tool.WSt; };
        const bool cutsLines = out.tools[layer.number].WSt == tool.WSt && HoldsLines(layer) && StonesOf(layer).empty();
        return cutsLines || std::ranges::any_of(CollectPathTools(layer.records), isOfPath);
    });
}

// The tool goes straight down there, as wide as it is. A pointed one only scratches them, as it may where they belong to lines.
std::string FaultOfDrillPoints(const TToolRecord& tool, const TVectorArray& drawn, bool isMeantForThem)
{
    constexpr int holesOf = 7840, holesOverlap = 6902;
    constexpr float little = 0.25f, mostOfHole = 0.9f;     // what stands close may touch
    const float diameter = 2 * RadiusOf(tool);
    const auto points = DrillPointsIn(drawn);
    const bool isDrill = UseOf(tool) == ToolForDrilling;
    if (!IsCutter(tool) || points.empty()) return "";
    if (!isDrill && (tool.FWi > 0 ? HoldsOnlyPoints(drawn) : !isMeantForThem && diameter > GetParam(CutOutBlock).HoleDiameter + little))
        return GetProgramText(holesOf) + ' ' + RealToText(0, 1, diameter) + " mm!";
    return (isDrill || tool.FWi == 0) && AnyCloserThan(diameter * mostOfHole, points) ? GetProgramText(holesOverlap) : "";
}

void FindWrongTools(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    constexpr int tooThick = 6980, textsLackPaths = 6424, onceMore = 8220;
    const bool hasHoles = std::ranges::any_of(job, HoldsPropertyCuts);
    TVectorArray drawn;                       // as they may lie in other layers than their heads
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (hasHoles && LayerRecordCounts[layer] > 0) std::ranges::copy(LinesOf(ReadVectorFile(LayerFileName(layer))), std::back_inserter(drawn));
    const bool hasDrill = std::ranges::any_of(TypedTools(out.tools), [&](int row) { return UseOf(out.tools[row]) == ToolForDrilling; });
    for (const auto& layer : job) {
        const auto& [number, records, texts] = layer;
        const auto& tool = out.tools[number];
        auto lines = records;
        for (const size_t text : texts) std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(lines));
        const auto isWritten = [&](size_t text) { return !HasOutlinedLetters(out.texts.header, out.texts.lines[text].line); };
        const bool hasEngraver = IsCutter(tool) && IsForPartsAlone(out.tools, tool) && std::ranges::any_of(texts, isWritten);
        if (!HoldsPaths(layer) && tool.WSt > 0 && (hasEngraver || IsTooThick(tool, lines))) {
            found.ofCutter.push_back(OfLayer(number) + GetProgramText(tooThick));
            found.toolToChange = {number, tool.WSt};
        }
        const bool isMeantForPoints = !hasDrill && !CutsMoreThanPoints(tool, out, job);      // as whoever types a drill doesn't always say so
        const int ofHoles = FaultOfHoles(tool, LinesOf(records), drawn);
        if (const auto fault = ofHoles > 0 ? GetProgramText(ofHoles) : FaultOfDrillPoints(tool, LinesOf(records), isMeantForPoints); !fault.empty()) {
            found.ofCutter.push_back(OfLayer(number) + fault);
            if (!StonesOf(layer).empty()) found.toolToChange = {number, tool.WSt, true};         // nothing else there needs it
        }
        if (HoldsPaths(layer) && !texts.empty()) found.lines.push_back(OfLayer(number) + GetProgramText(textsLackPaths) + ' ' + GetProgramText(onceMore));
    }
}

// Closed shapes in a part, where "Mill contour" has made paths for others of their layer, or nobody has chosen a tool for that. It leaves out what goes
// round holes or through them.
bool HoldsShapesLeft(const TVectorArray& lines, int layer, const TPartsWithin& parts, std::span<const TVectorArray> paths)
{
    const auto isInPart = [](const TMadePath& path) { return path.made.Kind == OperationContourMilling && !path.cutsPartsOut(); };
    const auto milled = ContoursOf(TMadePaths().paths, &TMadePath::milled, isInPart), drawn = ContoursIn(LinesOfLayer(layer));
    if (!AreSomeAmong(drawn, milled) && IsOwnTool(GetParam(ToolTableBlock), layer)) return false;
    const auto left = ContoursIn(WithoutHelpLines(lines)), heads = ContoursIn(LeftUnmilled(paths, lines).heads);
    return std::ranges::any_of(left, [&](const TKnownContour& shape) { return IsClosed(shape) && parts.hold(shape) && !IsAmong(heads, shape); });
}

// Of letters in a part a pointed tool would engrave the edges alone.
bool HoldsLettersLeft(const TVectorArray& lines, const TToolRecord& tool, const TPartsWithin& parts)
{
    auto shapes = ContoursIn(lines);
    const auto borders = BordersAmong(shapes);
    std::erase_if(shapes, [&](const TKnownContour& shape) { return !parts.hold(shape) || IsAmong(borders, shape); });
    const auto letters = RecordsOf(DrawnInParts(shapes, true).surely);
    return !letters.empty() && StrokeWidth(letters) > 2 * RadiusOf(tool);
}

// In the layer of an engraver, though the list has cutters: nothing in the drawing is engraving, and so these aren't, either.
bool HoldsPartsForCutter(const TVectorArray& lines, const TToolRecord& tool)
{
    if (UseOf(tool) != ToolForLines || lines.empty() || DrawingTexts.any() || TypedCutters(GetParam(ToolTableBlock)).empty()) return false;
    const auto shapes = ContoursIn(lines), drawn = ContoursIn(WithoutHelpLines(RecordsOf(TMadePaths().drawn)));
    const auto crosses = [](int group) { return group != Alone; };
    if (!std::ranges::all_of(drawn, IsClosed) || std::ranges::any_of(MeetingGroups(PolygonsOfAll(drawn)), crosses)) return false;
    const auto hold = [](const TKnownContours& parts, const TKnownContours& openings) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return !DrawnWithin(part, openings).empty(); });
    };
    auto [engraved, others] = DrawnInParts(drawn);
    Add(engraved, others);
    const auto isInPart = [&](const TKnownContour& shape) { return LiesWithinSome(drawn, shape); };
    if (std::ranges::any_of(engraved, isInPart)) return false;
    return hold(shapes, drawn) || (hold(drawn, shapes) && std::ranges::all_of(shapes, IsClosed) && !AreBorders(lines));
}

TVectorArray WithoutLettersOfStrokes(const TVectorArray& lines, const TPartsWithin& parts)
{
    auto letters = LettersOfStrokes(ContoursIn(lines));
    std::erase_if(letters, [&](const TKnownContour& letter) { return !parts.hold(letter); });
    return Divide(lines, letters).others;
}

constexpr TToolRecord AnyCutter{.FrS = 1, .WSt = 1};        // of a layer that has none yet

struct TMilledSoFar {
    explicit TMilledSoFar(const TLayersToMill& job)
    {
        for (const auto& layer : job | std::views::filter(HoldsPaths)) paths.push_back(layer.records);
    }
    const TKnownContours cutOut = ContoursOf(TMadePaths().paths, &TMadePath::parts);
    const TPartsWithin parts{cutOut};         // their texts wait for "Mill contour", too
    std::vector<TVectorArray> paths;
};

// Parts and letters that nobody has made a path for, or the one hole that was forgotten. Who wants a groove there has it as a path on the line.
TVectorArray ShapesWithoutPath(const TCollection& out, const TLayerToMill& layer, const TMilledSoFar& made)
{
    const auto& [number, records, texts] = layer;
    const auto& tool = out.tools[number];
    if (tool.WSt == 0 || !HoldsLines(layer)) return {};
    auto lines = WithoutLettersOfStrokes(WithoutBordersOfTexts(LinesOf(records), number), made.parts);
    const bool holdsSigns = tool.FWi == 0 && BeginsWithOutlines(records) && HoldsOutline(lines, tool);
    const auto isSpoilt = [&](size_t text) {
        const auto& line = out.texts.lines[text].line;
        const auto letters = LettersOfLine(out.texts.header, line);
        const bool hasRoom = StrokeWidth(letters) > 2 * RadiusOf(tool);            // else its lines are all there is of them
        const bool isInPart = made.parts.holdSomeOf(ContoursIn(letters));
        if (HasOutlinedLetters(out.texts.header, line)) return SpoilsOutline(tool, letters) || (hasRoom && isInPart);
        return isInPart && (tool.FEt >= DepthOfPartAround(letters) || IsTooThick(tool, letters));      // "Mill contour" follows them
    };
    const bool areGrooves = UseOf(tool) == ToolForRoundings && tool.FEt < DepthOfPartAround(lines);
    const auto lackPaths = [&] {
        return holdsSigns || SpoilsOutline(tool, lines) || std::ranges::any_of(texts, isSpoilt) || HoldOneMorePart(lines) ||
               HoldsShapesLeft(lines, number, made.parts, made.paths) || HoldsLettersLeft(lines, tool, made.parts) ||
               HoldsPartsForCutter(lines, tool);
    };
    if (areGrooves || !lackPaths()) return {};
    for (const size_t text : texts) std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(lines));
    return lines;
}

// Letters and openings that "Mill contour" makes no path for: no tool of the list gets into them, or all are too thick for their lines.
bool AreTooNarrow(const TVectorArray& shapes, const TCollection& out, const TLayerToMill& layer)
{
    TVectorArray strokes;
    for (const size_t text : layer.texts)
        if (const auto& line = out.texts.lines[text].line; !HasOutlinedLetters(out.texts.header, line))
            std::ranges::copy(LettersOfLine(out.texts.header, line), std::back_inserter(strokes));
    auto closed = ContoursIn(ChainPathEnds(Divide(shapes, ContoursIn(strokes)).others, {}).records);
    std::erase_if(closed, [](const TKnownContour& shape) { return !IsClosed(shape); });
    if (layer.texts.empty() && (closed.empty() || DepthOfPartAround(shapes) == 0)) return false;
    const auto areas = WeldedContours(RecordsOf(closed));
    const bool areDrawn = !layer.texts.empty() || !DrawnInParts(closed, true).surely.empty();
    const auto tools = OfferedTools();
    const auto isDrilled = [&](const TKnownContour& hole) {
        const float diameter = DrawnDiameter(hole.places);
        return diameter > 0 && UseOf((*tools)[size_t(ToolForHole(*tools, layer.number, diameter))]) == ToolForDrilling;
    };
    return std::ranges::none_of(closed, isDrilled) && std::ranges::none_of(*tools, [&](const TToolRecord& tool) {
        const auto use = UseOf(tool);
        const bool isMeant = CheckTool(tool) == 0 && (use == ToolForParts || (areDrawn && use == ToolForLines));
        return isMeant && (GetsInto(areas, GetParam(MillingBlock), tool) || (!strokes.empty() && !IsTooThick(tool, strokes)));
    });
}

std::string TellNarrow(const TVectorArray& shapes, const TLayerToMill& layer)
{
    constexpr int tooNarrow = 5203;
    ShowMarked(shapes);
    return OfLayer(layer.number) + GetProgramText(tooNarrow) + ' ' + std::to_string(SplitContours(shapes).size());
}

void FindContoursOnLine(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    constexpr int cutOnLine = 6975, pathsBeside = 7010, onceMore = 8220, elseGrey = 7580, tooThick = 6980;
    const TMilledSoFar made(job);
    std::vector<TVectorArray> withoutPath;
    for (const auto& layer : job) {
        const auto shapes = ShapesWithoutPath(out, layer, made);
        if (shapes.empty()) continue;
        const auto name = OfLayer(layer.number);
        const bool wasTold = std::erase(found.ofCutter, name + GetProgramText(tooThick)) > 0;            // for a path that isn't to be
        if (wasTold && found.toolToChange->layer == layer.number) found.toolToChange.reset();
        if (AreTooNarrow(shapes, out, layer)) {
            found.ofCutter.push_back(TellNarrow(shapes, layer));
            continue;
        }
        found.ofCutter.push_back(name + GetProgramText(cutOnLine));
        withoutPath.push_back(shapes);
    }
    if (withoutPath.empty()) return;
    const bool liesInParts = LayerThatCutsOut(JoinContours(withoutPath)).has_value();      // whoever has just cut them out knows the command
    found.ofCutter.push_back(GetProgramText(liesInParts ? onceMore : pathsBeside));
    if (std::ranges::any_of(job, HoldsPaths)) found.ofCutter.push_back(GetProgramText(elseGrey));       // they may be a title block, or dimensions
}

// By their properties pockets and parts have the depth of their layer, and so have single lines: these would divide a part.
void FindPocketsWithoutFloor(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    constexpr float hair = 0.02f;
    if (std::ranges::none_of(job, HoldsPropertyCuts)) return;
    struct TParts { TKnownContours outlines; float through; bool havePath; };
    std::vector<TParts> parts;
    for (const auto& layer : job) {
        parts.push_back({PartsIn(LinesOf(layer.records)), out.tools[layer.number].FEt, false});
        for (const auto& path : MadePathsIn(layer.records)) parts.push_back({path.parts(), path.depth, true});
    }
    for (const auto& layer : job)
        for (const auto& [outlines, through, havePath] : parts) {
            const float depth = out.tools[layer.number].FEt;
            const TPartsWithin within(outlines);
            if (outlines.empty() || depth < through - hair) continue;
            auto deep = PocketsIn(LinesOf(layer.records));
            if (!havePath) Add(deep, SingleLinesIn(LinesOf(layer.records)));
            std::erase_if(deep, [&](const TKnownContour& pocket) { return !within.goRoundSomeOf({pocket}); });
            if (deep.empty()) continue;
            ShowMarked(RecordsOf(deep));
            const auto line = OfLayer(layer.number) + DepthInPart(depth, through);
            if (!std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
        }
}

// By their properties: what cuts one out takes an edge off the next.
void FindPartsTooClose(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    constexpr int tooNarrow = 5203;
    constexpr double hair = 0.1;
    for (const auto& layer : job) {
        const auto polygons = PolygonsOfAll(PartsIn(LinesOf(layer.records)));
        const TContourMap map(polygons);
        const double across = 2 * RadiusOf(out.tools[layer.number]) - hair;
        std::set<int> spoilt;
        for (const auto& polygon : polygons)
            for (const auto& corner : polygon)
                if (const auto near = map.near(corner, std::max(across, 0.0)); near.size() > 1) spoilt.insert(near.begin(), near.end());
        if (spoilt.empty()) continue;
        TVectorArray marked;
        for (const int i : spoilt) AppendContour(marked, polygons[size_t(i)]);
        ShowMarked(marked);
        found.ofCutter.push_back(OfLayer(layer.number) + GetProgramText(tooNarrow) + ' ' + std::to_string(spoilt.size()));
    }
}

// Nothing is left of them unless they go deeper.
void FindShapesInPockets(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    constexpr int isMilledAway = 8210;
    constexpr float hair = 0.05f;
    for (const auto& layer : job) {
        const auto pockets = PocketsIn(LinesOf(layer.records));
        const TPartsWithin area(pockets);
        TKnownContours lost;
        for (const auto& other : job)
            if (out.tools[other.number].FEt <= out.tools[layer.number].FEt + hair) Add(lost, ContoursIn(ShapesOf(out, other)));
        std::erase_if(lost, [&](const TKnownContour& shape) { return !area.hold(shape); });
        ShowMarked(RecordsOf(lost));
        if (!lost.empty()) found.ofCutter.push_back(OfLayer(layer.number) + GetProgramText(isMilledAway));
    }
}

constexpr void (*Faults[])(const TCollection& out, const TLayersToMill& job, TJobFindings& found) = {      // in the order of their lines
    FindWrongTools,
    FindContoursOnLine,                       // takes back what was said of the tool there: the path will have its own
    FindPocketsWithoutFloor,
    FindPartsTooClose,
    FindShapesInPockets,
};

}  // namespace

void JudgeLayers(const TCollection& out, const TLayersToMill& job, TJobFindings& found)
{
    for (const auto find : Faults) find(out, job, found);
}

// Who goes on gets all else: cut on their lines, these would be spoilt.
TLayersToMill WithoutNarrowShapes(TCollection out, TLayersToMill job, TJobFindings& found)
{
    if (std::ranges::none_of(job, HoldsPaths)) return job;
    for (auto& tool : out.tools)
        if (tool.WSt == 0) tool = AnyCutter;
    const TMilledSoFar made(job);
    for (auto& layer : job) {
        const auto shapes = ShapesWithoutPath(out, layer, made);
        if (shapes.empty() || !AreTooNarrow(shapes, out, layer)) continue;
        found.lines.push_back(TellNarrow(shapes, layer));
        LeaveOut(out, TMilledLines({}, shapes), layer);
    }
    return job;
}

// Before a tool is asked for that nothing needs: beside paths, outlines in a layer without one were forgotten, or aren't to be milled.
bool MayLackPaths(TCollection out, const TLayersToMill& job)
{
    if (std::ranges::none_of(job, HoldsPaths)) return true;
    const auto tools = out.tools;
    for (auto& tool : out.tools) tool = tool.WSt == 0 ? AnyCutter : TToolRecord{};
    TJobFindings found;
    FindContoursOnLine(out, job, found);
    if (!found.ofCutter.empty()) {            // the part around them may lack its path, too
        found = {};
        std::ranges::transform(tools, out.tools.begin(), [](const TToolRecord& tool) { return tool.WSt == 0 ? AnyCutter : tool; });
        FindContoursOnLine(out, job, found);
    }
    return AskAboutJob(found, false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}

TOldPaths TellOldPaths(const TLayersToMill& job, TJobFindings& found)
{
    constexpr int otherContours = 6761, makeAnew = 6701, contoursDeleted = 7260;
    std::vector<int> withPaths;
    for (const auto& layer : job)
        if (!CollectPathTools(layer.records).empty()) withPaths.push_back(layer.number);
    auto old = FindOldPaths(withPaths);
    ShowMarked(old.ways);                      // others of their layer may be new
    const auto tell = [&](int layer, const std::string& change) { found.lines.push_back(OfLayer(layer) + change); };
    const auto tellOld = [&](int layer, int change) { tell(layer, GetProgramText(change) + ' ' + GetProgramText(makeAnew)); };
    for (const int layer : old.changed) tellOld(layer, otherContours);
    for (const int layer : old.deleted) tell(layer, GetProgramText(contoursDeleted));
    for (const auto& layer : job)
        if (const int change = ChangeOfRelief(layer.records)) tellOld(layer.number, change);
    found.canLeaveOut = !old.superfluous.empty();
    return old;
}

// It went out, and what would go out now as lines may be the next one.
void FindOldStamp(const TLayersToMill& job, TJobFindings& found)
{
    constexpr int stamps = 9929, otherContours = 6761, makeAnew = 6701;
    const auto stamp = ContoursOfStamp();
    if (stamp.empty() || PathsWait(PathLayers3D) || std::ranges::none_of(job, HoldsLines)) return;
    std::vector<TVectorArray> drawn;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        drawn.push_back(DrawingTexts.vectors(layer));
        if (LayerRecordCounts[layer] > 0) drawn.push_back(LinesOf(ReadVectorFile(LayerFileName(layer))));
    }
    const TMilledLines known({}, JoinContours(drawn));
    if (std::ranges::any_of(stamp, [&](const TVectorArray& contours) { return known.without(contours).empty(); })) return;
    found.lines.push_back('"' + MenuTextOfCommand(stamps) + "\": " + GetProgramText(otherContours) + ' ' + GetProgramText(makeAnew));
}

TCutThrough TextsCutThroughParts(const TCollection& out, const TLayersToMill& job)
{
    constexpr float hair = 0.02f;
    for (const auto& part : job) {
        const auto& tool = out.tools[part.number];
        if (UseOf(tool) != ToolForParts || tool.FEt <= hair) continue;
        const auto outlines = ContoursIn(ShapesOf(out, {part.number, part.records, {}}));
        const TPartsWithin within(outlines);
        for (const auto& [number, records, texts] : job) {
            if (out.tools[number].FEt < tool.FEt - hair) continue;
            TVectorArray marked;
            for (const size_t text : texts) {
                const auto letters = LettersOfLine(out.texts.header, out.texts.lines[text].line);
                if (within.holdSomeOf(ContoursIn(letters))) marked.insert(marked.end(), letters.begin(), letters.end());
            }
            if (!marked.empty()) return {OfLayer(number) + DepthInPart(out.tools[number].FEt, tool.FEt), marked};
        }
    }
    return {};
}
