#include "documents/output_judge.h"

#include <algorithm>
#include <array>

#include "documents/deep_bites.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"

namespace {

// --- tools and their numbers ---------------------------------------------------------------------

struct TJobTool { TToolRecord tool; int layer; TPathOrigin origin; };

std::array<float, 5> DrivingValues(const TToolRecord& tool) { return {tool.FEt, tool.VXY, tool.EVZ, tool.Spd, tool.Off}; }

std::vector<TJobTool> ToolsOfJob(const TVectorArray& job)
{
    std::vector<TJobTool> tools;
    for (const auto& [tool, record] : CollectPathTools(job)) {
        const bool isBeam = tool.FEt == 0 && tool.Spd == 0;              // a laser's own: its number says how it burns
        const int layer = int(LayerOfPath(std::span(job).subspan(record - RecordsBeforeTool)));
        const TJobTool next{tool, layer, OriginOf(ReadFirstOperation(FindPathSource(job, record)))};
        const auto isSame = [&](const TJobTool& t) {
            return t.layer == next.layer && t.tool.WSt == tool.WSt && !IsOtherToolOfStation(t.tool, tool) && DrivingValues(t.tool) == DrivingValues(tool) &&
                   t.origin.toolRow == next.origin.toolRow && DrivingValues(t.origin.tool) == DrivingValues(next.origin.tool);
        };
        if (tool.WSt != 0 && !isBeam && std::ranges::none_of(tools, isSame)) tools.push_back(next);
    }
    return tools;
}

std::string TextOfTool(const TToolName& tool) { return 'T' + std::to_string(tool.first) + (tool.second.empty() ? "" : ' ' + tool.second); }

std::string OtherData(const std::string& tools) { return tools + ": " + GetProgramText(1496) + ' ' + GetProgramText(1497); }

// The machine changes its tool by the number alone.
void FindTwoTools(std::span<const TJobTool> tools, TJobFindings& found)
{
    for (size_t i = 0; i < tools.size(); i++) {
        const auto& next = tools[i];
        const auto before = std::ranges::find_if(tools.first(i), [&](const TJobTool& t) { return IsOtherToolOfStation(t.tool, next.tool); });
        if (before == tools.begin() + i) continue;
        const auto layers = "Layer: " + std::to_string(before->layer) + (before->layer == next.layer ? "" : " + " + std::to_string(next.layer));
        found.lines.push_back(OtherData(next.layer < 0 ? TextOfTool(NameOf(before->tool)) + " + " + NameOf(next.tool).second : layers));
        if (next.layer >= 0) found.toolToChange = {next.layer, next.tool.WSt};
        return;
    }
}

// What the machine holds is what the user's list says: paths keep the tool that they were made with, and some modules bring their own.
// A path is compared with its own row of the list while that has its number, and then depth, feeds, speed and flying height count, too. For stamps,
// whose tools may stand behind those of the layers, the depth does.
void FindOtherToolsInList(std::span<const TJobTool> tools, TJobFindings& found)
{
    constexpr int otherValues = 6431;
    const auto table = GetParam(ToolTableBlock);
    const std::span all(table.data(), table.size());
    for (const auto& [tool, layer, origin] : tools) {
        const auto hasNumber = [&](const TToolRecord& t) { return t.WSt == tool.WSt; };
        const bool hasRow = origin.toolRow >= 0 && origin.toolRow < std::ssize(all) && hasNumber(all[size_t(origin.toolRow)]);
        const bool isStamp = tool.PathKind == FamilyStamps && tool.DepthPassMark == 0, depthCounts = hasRow || isStamp;
        const float depth = hasRow ? origin.tool.FEt : tool.FEt;
        const auto list = hasRow ? all.subspan(size_t(origin.toolRow), 1) : isStamp ? all : all.first(LayerToolCount);
        const auto listed = std::ranges::find_if(list, hasNumber);
        const auto isDrivenAlike = [&](const TToolRecord& t) {
            if (!hasRow) return !isStamp || t.FEt == tool.FEt;
            const auto then = DrivingValues(origin.tool), own = DrivingValues(tool), now = DrivingValues(t);
            for (size_t i = 0; i < now.size(); i++)
                if (now[i] != then[i] && now[i] != own[i]) return false;               // its own was set by hand
            return true;
        };
        const auto isAlike = [&](const TToolRecord& t) { return hasNumber(t) && !IsOtherToolOfStation(t, tool) && isDrivenAlike(t); };
        if (listed == list.end() || std::ranges::any_of(list, isAlike)) continue;
        const bool changed = hasRow || NameOf(*listed) == NameOf(tool);
        const bool isAsDeep = !depthCounts || listed->FEt == depth || listed->FEt == tool.FEt;
        const auto depths = isAsDeep ? "" : ", " + RealToText(0, 1, depth) + " -> " + RealToText(0, 1, listed->FEt) + " mm";
        const auto others = OtherData(TextOfTool(NameOf(tool)) + " + " + NameOf(*listed).second);
        if (changed) found.oldPaths[TextOfTool(NameOf(tool)) + depths + ": " + GetProgramText(otherValues)].insert(layer);
        else if (!std::ranges::count(found.lines, others)) found.lines.push_back(others);
    }
}

void FindDeepBites(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings& found)
{
    constexpr int deeperThanThick = 6430;
    constexpr float hair = 0.02f;
    for (const auto& [tool, bite] : DeepestBites(job, cutBefore))
        if (bite.depth > bite.thickness + hair)
            found.lines.push_back(TextOfTool(tool) + ", " + RealToText(0, 1, bite.depth) + " mm: " + GetProgramText(deeperThanThick));
}

bool IsBeyondPlate(const TExtentsRecord& box)
{
    constexpr float near = 0.0005f;
    return box.min.x < PlateExtents.min.x - near || box.min.y < PlateExtents.min.y - near ||
           box.max.x > PlateExtents.max.x + near || box.max.y > PlateExtents.max.y + near;
}

}  // namespace

TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore)
{
    constexpr int beyondPlate = 1973;
    TJobFindings found;
    const auto tools = ToolsOfJob(job);
    if (IsBeyondPlate(VectorArrayExtents(job))) found.lines.push_back(GetProgramText(beyondPlate));
    FindTwoTools(tools, found);
    FindOtherToolsInList(tools, found);
    FindDeepBites(job, cutBefore, found);
    return found;
}

std::vector<std::string> AllLines(const TJobFindings& found)
{
    constexpr int makeAnew = 6701, makeAnewInLayers = 7730, deleteThoseLeft = 7731;
    auto lines = found.lines;
    if (found.oldPaths.empty()) return lines;
    bool inLayers = false;                    // there, new paths may come to the old ones, and would be cut with them; modules replace theirs
    for (const auto& [change, layers] : found.oldPaths) {
        std::string numbers;
        for (const int layer : layers)
            if (layer != InNoLayer) numbers += (numbers.empty() ? "Layer " : ", ") + std::to_string(layer);
        lines.push_back(numbers + (numbers.empty() ? "" : ": ") + change);
        inLayers = inLayers || !numbers.empty();
    }
    const auto whatToDo = inLayers ? GetProgramText(makeAnewInLayers) + ' ' + GetProgramText(deleteThoseLeft) : GetProgramText(makeAnew);
    if (found.oldPaths.size() > 1) lines.push_back(whatToDo);
    else lines.back() += ' ' + whatToDo;
    return lines;
}

TJobAnswer AskAboutJob(const TJobFindings& found)
{
    constexpr int output = 193;
    const auto lines = AllLines(found);
    if (lines.empty()) return TJobAnswer::GoOn;
    std::string message;
    for (const auto& line : lines) message += line + "\r\n";
    std::vector<TJobAnswer> answers{TJobAnswer::GoOn};
    std::vector<TChoiceButton> buttons{{GetProgramText(1493), "OK"}};
    const auto add = [&](TJobAnswer answer, int text, const char* icon) { answers.push_back(answer), buttons.push_back({GetProgramText(text), icon}); };
    if (found.toolToChange) add(TJobAnswer::ChangeTool, 1494, "Werkzeug");
    add(TJobAnswer::Cancel, 609, "Abbruch");
    const int harmless = int(answers.size());  // what F1 takes, too, as it accepts dialogs
    const int chosen = ShowChoiceBox(GetProgramText(output), message + GetProgramText(MessageGoOn), buttons, harmless, 1, harmless);
    return chosen == 0 ? TJobAnswer::Cancel : answers[size_t(chosen) - 1];
}

std::string OfLayer(int layer) { return "Layer " + std::to_string(layer) + ": "; }

void FindOldPaths(std::span<const TRecordedPath> paths, TJobFindings& found)
{
    for (const auto& path : paths) {
        if (path.change == 0) continue;
        found.oldPaths[GetProgramText(path.change)].insert(path.layer);
        HideSoftCursor();
        DrawVectors(path.way, ColorSelected);
    }
}

bool MayGoOut(std::string_view file)
{
    auto job = ReadVectorFile(file);
    TJobFindings found;
    FindOldPaths(PathsOfModule(job), found);
    FindOtherToolsInList(ToolsOfJob(job), found);
    FindDeepBites(job, {}, found);
    if (AskAboutJob(found) != TJobAnswer::GoOn) return Fail(ErrorAborted);
    UnlinkPaths(job);
    return WriteVectorFile(file, job);
}
