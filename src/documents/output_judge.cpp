#include "documents/output_judge.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "documents/judged_job.h"
#include "documents/known_contours.h"
#include "documents/path_sources.h"
#include "documents/tool_cuts.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/extents.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"

namespace {

// A cutter that follows the edge of the plate, or cuts out a part along it, still touches the plate. Around a part that lies on it, pointed corners
// and lead-ins go farther out.
TExtentsRecord RoomOf(const TVectorArray& job, const TPathTool& path)
{
    const auto start = size_t(path.Record), end = EndOfPath(job, start);
    const auto source = SourceOfPath(job, start);
    const auto drawn = source && source->runsBesideContours() ? source->contoursOf(std::span(job).subspan(start, end - start)) : std::nullopt;
    const auto part = drawn ? VectorArrayExtents(*drawn) : TExtentsRecord{};
    auto [low, high] = PlateExtents;
    const bool isOnPlate = !IsEmptyExtents(part) && part.min.x >= low.x - ContourSlack && part.min.y >= low.y - ContourSlack &&
                           part.max.x <= high.x + ContourSlack && part.max.y <= high.y + ContourSlack;
    const float radius = isOnPlate ? INFINITY : RadiusOf(path.Tool);
    low.x -= radius, low.y -= radius, high.x += radius, high.y += radius;
    return {low, high};
}

void FindPlacesBeyondPlate(const TJudgedJob& judged, TJobFindings& found)
{
    constexpr int beyondPlate = 1973;
    const auto& job = judged.paths;
    const auto isBeyond = [&](size_t first, size_t last, const TExtentsRecord& room) {
        constexpr float near = 0.0005f;
        return std::ranges::any_of(std::span(job).subspan(first, last - first), [&](const TVectorRecord& r) {
            const bool isCut = StartsElement(r.kind) || (IsLineTo(r) && r.z >= 0);
            return isCut && (r.x < room.min.x - near || r.y < room.min.y - near || r.x > room.max.x + near || r.y > room.max.y + near);
        });
    };
    const auto isDrawnBeyond = [&](const TStretch& drawn) { return isBeyond(drawn.first, drawn.last, PlateExtents); };
    const auto isPathBeyond = [&](const TPathTool& path) { return isBeyond(size_t(path.Record), EndOfPath(job, size_t(path.Record)), RoomOf(job, path)); };
    if (std::ranges::any_of(StretchesWithoutTool(job), isDrawnBeyond) || std::ranges::any_of(CollectPathTools(job), isPathBeyond))
        found.lines.push_back(GetProgramText(beyondPlate));
}

constexpr void (*Faults[])(const TJudgedJob& job, TJobFindings& found) = {             // in the order of their lines
    FindPlacesBeyondPlate,
    FindOtherTools,
    FindBothSidesCut,
    FindWrongDepthsInParts,
    FindDeepBites,
    FindThreadsWithoutHole,
    FindHolesThatOverlap,
    FindPathsInAir,
    FindShapesMilledAway,
    FindShapesAcrossEdges,
    FindWorkBesideParts,
    FindNarrowPlaces,
    FindPartsLeftTogether,
    FindTabsWithoutHold,
    FindLoosePartsMilled,
};

}  // namespace

std::string OfLayer(int layer) { return "Layer " + std::to_string(layer) + ": "; }

bool IsToldOf(const TJobFindings& found, int layer)
{
    return std::ranges::any_of(found.ofCutter, [name = OfLayer(layer)](const std::string& line) { return line.starts_with(name); });
}

void ShowMarked(const TVectorArray& records)
{
    if (records.empty()) return;
    HideSoftCursor();
    DrawVectors(records, ColorSelected);
}

void AppendContour(TVectorArray& records, const TPolygon& polygon)
{
    for (const auto& p : polygon) records.push_back({&p == &polygon.front() ? KindContour : KindLine, float(p.x), float(p.y)});
    records.push_back({KindLine, float(polygon.front().x), float(polygon.front().y)});
}

TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings found, const TVectorArray& relief, const TVectorArray& drawn)
{
    const TJudgedJob judged{job, cutBefore, relief, ContoursIn(drawn)};
    for (const auto find : Faults) find(judged, found);
    return found;
}

static std::vector<std::string> Answered;      // lines that the user went on with

void BeginQuestions() { Answered.clear(); }

void LeaveOutAnswered(std::vector<std::string>& lines)
{
    std::erase_if(lines, [](const std::string& line) { return std::ranges::count(Answered, line) > 0; });
}

TJobAnswer AskAboutJob(TJobFindings found, bool linesHavePaths)
{
    constexpr int output = 193, goOn = 15, pathsAndLines = 6420, whatIsMilled = 6421;
    auto& lines = found.lines;
    lines.insert(lines.end(), found.ofCutter.begin(), found.ofCutter.end());
    LeaveOutAnswered(lines);
    if (lines.empty() && !linesHavePaths) return TJobAnswer::GoOn;
    std::string message;
    for (const auto& line : lines) message += line + "\r\n";
    if (!found.remark.empty()) message += found.remark + "\r\n";
    message += linesHavePaths ? TextLines({pathsAndLines, whatIsMilled}) : GetProgramText(goOn);

    std::vector<TJobAnswer> answers{TJobAnswer::GoOn};
    std::vector<TChoiceButton> buttons{{GetProgramText(linesHavePaths ? 6422 : 1493), "OK"}};
    const auto add = [&](TJobAnswer answer, int text, const char* icon) { answers.push_back(answer), buttons.push_back({GetProgramText(text), icon}); };
    if (linesHavePaths) add(TJobAnswer::MillAll, 6423, "Fraesweg");
    if (found.canLeaveOut) add(TJobAnswer::LeaveOut, 7261, "Loeschen");
    if (found.toolToChange) add(TJobAnswer::ChangeTool, 1494, "Werkzeug");
    add(TJobAnswer::Cancel, 609, "Abbruch");
    const int harmless = lines.empty() ? 1 : int(answers.size());        // what F1 takes, too, as it accepts dialogs
    const int chosen = ShowChoiceBox(GetProgramText(output), message, buttons, harmless, harmless == 1 ? 2 : 1, false);
    const auto answer = chosen == 0 ? TJobAnswer::Cancel : answers[chosen - 1];
    if (answer != TJobAnswer::Cancel && answer != TJobAnswer::ChangeTool) Answered.insert(Answered.end(), lines.begin(), lines.end());
    return answer;
}

bool MayGoOut(std::string_view file, std::string_view cutBefore)
{
    BeginQuestions();
    const auto before = cutBefore.empty() ? TVectorArray{} : ReadVectorFile(cutBefore);
    auto found = JudgeJob(ReadVectorFile(file), before);
    found.toolToChange.reset();               // no layer holds it
    return AskAboutJob(found, false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}
