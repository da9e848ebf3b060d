// The tools of a job and their numbers: the machine changes them by the number alone.
#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "documents/judged_job.h"
#include "documents/path_sources.h"
#include "documents/tool_cuts.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"

static std::unique_ptr<TToolTable> ToolsBeforeJob;

namespace {

struct TJobTool {
    TToolRecord tool;
    int layer, row;                           // of the tool list; -1: none
    bool isListed;                            // as it was there, and not changed for its path alone
    bool cutsOut;
};

std::vector<TJobTool> ToolsOfJob(const TVectorArray& job)
{
    std::vector<TJobTool> tools;
    for (const auto& [tool, record] : CollectPathTools(job)) {
        const auto source = SourceOfPath(job, size_t(record));
        const bool isListed = source ? source->hasToolOfList() : tool.PathKind == FamilyStamps && tool.DepthPassMark == 0;
        const TJobTool next{tool, LayerInJob(job, size_t(record)), source ? +source->settings().ToolNumber : -1, isListed, source && source->cutsOut()};
        const auto isSame = [&](const TJobTool& t) {
            return t.layer == next.layer && t.tool.WSt == tool.WSt && !IsOtherToolOfStation(t.tool, tool) && t.tool.FEt == tool.FEt &&
                   t.isListed == next.isListed && t.cutsOut == next.cutsOut;
        };
        if (tool.WSt != 0 && std::ranges::none_of(tools, isSame)) tools.push_back(next);
    }
    return tools;
}

std::string OtherData(const std::string& tools) { return tools + ": " + GetProgramText(1496) + ' ' + GetProgramText(1497); }

// The machine changes its tool by the number alone.
void FindTwoTools(std::span<const TJobTool> tools, TJobFindings& found)
{
    for (size_t i = 0; i < tools.size(); i++) {
        const auto& next = tools[i];
        const auto before = std::ranges::find_if(tools.first(i), [&](const TJobTool& t) { return IsOtherToolOfStation(t.tool, next.tool); });
        if (before == tools.begin() + i) continue;
        const auto layers = "Layer: " + std::to_string(before->layer) + (before->layer == next.layer ? "" : " + " + std::to_string(next.layer));
        found.ofCutter.push_back(OtherData(next.layer < 0 ? TextOfTool(NameOf(before->tool)) + " + " + NameOf(next.tool).second : layers));
        if (next.layer >= 0 && !found.toolToChange) found.toolToChange = {next.layer, next.tool.WSt};
        return;
    }
}

// Rows behind those of the layers don't belong to a drawing: another one may have changed their depth before this one was opened.
bool WasSoBefore(int row, const TToolRecord& tool)
{
    const auto now = ReadToolRecord(row);
    return row >= LayerToolCount && ToolsBeforeJob && now.WSt == tool.WSt && !IsOtherToolOfStation(now, tool) && (*ToolsBeforeJob)[row].FEt == now.FEt;
}

// What the machine holds is what the user's list says: paths keep the tool that they were made with, and some modules bring their own.
// Whoever has made others with the depth of the list changed it from one job to the next, and the common cutters take the thickness of the
// plate: no pocket does. But all parts are cut out of the same plate, and only for a pocket or an engraving their cutter is made less deep.
void FindOtherToolsInList(std::span<const TJobTool> tools, TJobFindings& found)
{
    constexpr int otherValues = 6431, enterTool = 6990, makePathsAnew = 6701;
    const auto table = GetParam(ToolTableBlock);
    const std::span all(table.data(), ToolCount - 1), ofLayers = all.first(LayerToolCount);           // those of stamps may stand behind them
    for (const auto& [tool, layer, row, isListed, cutsOut] : tools) {
        const auto hasNumber = [&](const TToolRecord& t) { return t.WSt == tool.WSt; };
        const auto list = row >= 0 && row < std::ssize(all) && hasNumber(all[row]) ? all.subspan(row, 1) : ofLayers;
        const auto isInUse = [&](float depth) {
            return std::ranges::any_of(tools, [&](const TJobTool& other) {
                if (other.tool.FEt != depth) return false;
                if (cutsOut) return depth < tool.FEt && hasNumber(other.tool) && !other.cutsOut;
                return other.isListed && (hasNumber(other.tool) || other.cutsOut);
            });
        };
        const auto isCutter = [&](const TToolRecord& t) { return hasNumber(t) && !IsOtherToolOfStation(t, tool); };
        const bool goesAsDeep = !isListed || std::ranges::any_of(all, [&](const TToolRecord& t) { return isCutter(t) && t.FEt == tool.FEt; });
        const auto isAlike = [&](const TToolRecord& t) { return isCutter(t) && (goesAsDeep || isInUse(t.FEt)); };
        const auto first = std::ranges::find_if(list, hasNumber);
        if (IsLasersOwn(tool) || first == list.end() || std::ranges::any_of(list, isAlike) || WasSoBefore(row, tool)) continue;
        const bool changed = isListed || NameOf(*first) == NameOf(tool);
        const auto depths = IsOtherToolOfStation(*first, tool) ? "" : ", " + RealToText(0, 1, tool.FEt) + " -> " + RealToText(0, 1, first->FEt) + " mm";
        const auto place = layer < 0 ? "" : "Layer " + std::to_string(layer) + ", ";
        const auto line = changed ? place + TextOfTool(NameOf(tool)) + depths + ": " + GetProgramText(otherValues) + ' ' + GetProgramText(makePathsAnew)
                                  : OtherData(TextOfTool(NameOf(tool)) + " + " + NameOf(*first).second) + "\r\n" + TextLines({enterTool, makePathsAnew});
        if (!std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
    }
}

}  // namespace

void NoteToolsBeforeJob() { ToolsBeforeJob = std::make_unique<TToolTable>(GetParam(ToolTableBlock)); }

void FindOtherTools(const TJudgedJob& job, TJobFindings& found)
{
    const auto tools = ToolsOfJob(job.paths);
    const size_t before = found.ofCutter.size();
    FindOtherToolsInList(tools, found);
    if (found.ofCutter.size() == before) FindTwoTools(tools, found);       // one cause, one line
}
