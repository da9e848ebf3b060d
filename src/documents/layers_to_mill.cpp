#include "documents/layers_to_mill.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <string>

#include "documents/collected_paths.h"
#include "documents/dimensions.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/milled_lines.h"
#include "documents/path_sources.h"
#include "documents/unmilled_lines.h"
#include "paths/contours.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "text/text_layout.h"
#include "tools/path_file_tools.h"

namespace {

void TellUncut(const TVectorArray& outlines, TJobFindings& found)
{
    constexpr int withoutPath = 7610;
    if (outlines.empty()) return;
    ShowMarked(outlines);
    found.remark = GetProgramText(withoutPath) + ' ' + std::to_string(SplitContours(outlines).size());
}

}  // namespace

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer)
{
    std::vector<size_t> found;
    for (size_t i = 0; i < texts.lines.size(); i++)
        if (texts.lines[i].line.layer == layer && TextLineHasText(texts.lines[i].line)) found.push_back(i);
    return found;
}

TVectorArray LinesOf(const TVectorArray& layer)
{
    auto drawn = WithoutToolPaths(layer);
    PenUpPointsToStarts(drawn);
    return drawn;
}

TVectorArray ShapesOf(const TCollection& out, const TLayerToMill& layer)
{
    TVectorArray shapes;
    for (const auto& contour : SplitContours(LinesOf(layer.records)))
        if (contour.size() > 3 && SamePoint(contour.front(), contour.back())) shapes.insert(shapes.end(), contour.begin(), contour.end());
    for (const size_t text : layer.texts) std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(shapes));
    return shapes;
}

bool HoldsPaths(const TLayerToMill& layer) { return !CollectPathTools(layer.records).empty(); }
bool HoldsLines(const TLayerToMill& layer) { return !layer.texts.empty() || !LinesOf(layer.records).empty(); }

TVectorArray StonesOf(const TLayerToMill& layer)
{
    const auto drawn = LinesOf(layer.records);
    return layer.texts.empty() && HoldsOnlyPoints(drawn) ? drawn : TVectorArray{};
}

bool LacksTools(const TToolTable& tools, const TLayersToMill& job)
{
    return std::ranges::any_of(job, [&](const TLayerToMill& layer) { return tools[layer.number].WSt == 0 && HoldsLines(layer); });
}

TLayersToMill WithoutPaths(TLayersToMill job, const std::vector<TOldPaths::TPlace>& paths)
{
    for (const auto& [layer, number] : paths | std::views::reverse) {
        auto& records = std::ranges::find(job, layer, &TLayerToMill::number)->records;
        const size_t start = size_t(CollectPathTools(records)[number].Record);
        records.erase(records.begin() + start - RecordsBeforeTool, records.begin() + EndOfPath(records, start));
    }
    return job;
}

void LeaveOut(const TCollection& out, const TMilledLines& milled, TLayerToMill& layer)
{
    layer.records = milled.without(layer.records);
    std::erase_if(layer.texts, [&](size_t text) { return milled.hold(LettersOfLine(out.texts.header, out.texts.lines[text].line)); });
}

TLayersToMill PathsAlone(const TCollection& out, TLayersToMill job, const TVectorArray& pathsThatStay, const TOldPaths& old, TJobFindings& found)
{
    std::vector<TVectorArray> paths, drawn;
    for (const auto& layer : job) {
        if (HoldsPaths(layer)) paths.push_back(layer.records);
        drawn.push_back(LinesOf(layer.records));
    }
    if (!paths.empty()) paths.push_back(pathsThatStay);
    const auto unmilled = LeftUnmilled(paths, JoinContours(drawn));
    std::vector<TVectorArray> known{old.contours, JoinContours(ContoursOfStamp()), unmilled.lines};
    drawn.push_back(DrawingTexts.vectors(-1));
    if (!paths.empty()) known.push_back(RecordsOf(MarksOfDimensions(ContoursIn(JoinContours(drawn)))));
    if (FileThere(StampsGoneOut)) known.push_back(ReadVectorFile(StampsGoneOut));
    for (const auto& layer : job) known.push_back(ContoursOfCollected(layer.records));
    const TMilledLines milled(paths, JoinContours(known));
    auto uncut = unmilled.outlines;
    const auto captions = paths.empty() ? TVectorArray{} : RecordsOf(CaptionsOfParts());
    const auto drawnIn = [&](const TLayerToMill& layer) {
        auto lines = LinesOf(layer.records);
        for (const size_t text : layer.texts) std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(lines));
        return lines;
    };
    for (auto& layer : job) {
        const auto& tool = out.tools[layer.number];
        const auto singleLines = LinesAroundParts(unmilled, LinesOf(layer.records), tool);
        LeaveOut(out, milled, layer);
        const auto leaveUncut = [&](const TVectorArray& lines) {
            if (lines.empty()) return;
            const auto before = drawnIn(layer);
            LeaveOut(out, TMilledLines({}, lines), layer);
            const auto left = drawnIn(layer);
            if (left.size() < before.size()) std::ranges::copy(Divide(before, ContoursIn(left)).others, std::back_inserter(uncut));
        };
        const bool areSeats = UseOf(tool) == ToolForParts && tool.FEt < MostOfPart * unmilled.through;         // and wait for their path
        if (tool.WSt == 0 || (!areSeats && SpoilsOutline(tool, unmilled.heads))) leaveUncut(unmilled.heads);
        leaveUncut(singleLines);
        leaveUncut(captions);
    }
    TellUncut(uncut, found);
    TVectorArray stones;
    for (const auto& layer : job) std::ranges::copy(StonesOf(layer), std::back_inserter(stones));
    const TMilledLines guides({}, ContoursUnder(stones));
    for (auto& layer : job)
        if (StonesOf(layer).empty()) LeaveOut(out, guides, layer);
    return job;
}
