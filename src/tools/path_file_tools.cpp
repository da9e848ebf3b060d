#include "tools/path_file_tools.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int ToolTitle = 1509;

struct TToolOrderKey {
    int text;
    std::string_view icon;
    float (*value)(const TToolRecord& tool) = nullptr;
};
constexpr TToolOrderKey OrderKeys[] = {        // in the order of TToolOrder
    {2623, "_WZTYPAUSW", [](const TToolRecord& t) { return float(t.WSt); }},
    {2624, "_WZTYPAUSW", [](const TToolRecord& t) { return -float(t.WSt); }},
    {542, "WerkzNam"},
    {2901, "WERKZSNR", [](const TToolRecord& t) { return t.SnR; }},
    {2902, "WerkzFrS", [](const TToolRecord& t) { return t.FrS; }},
    {2903, "WerkzFrK", [](const TToolRecord& t) { return t.FrK; }},
    {2904, "WerkzFWi", [](const TToolRecord& t) { return t.FWi; }},
    {2905, "WerkzOff", [](const TToolRecord& t) { return t.Off; }},
    {2906, "WerkzFEt", [](const TToolRecord& t) { return t.FEt; }},
    {2907, "WerkzVXY", [](const TToolRecord& t) { return t.VXY; }},
    {2908, "WerkzEVZ", [](const TToolRecord& t) { return t.EVZ; }},
    {2909, "WerkzSpd", [](const TToolRecord& t) { return t.Spd; }},
    {2910, "WerkzStZ", [](const TToolRecord& t) { return t.StZ; }},
    {1502, "SchiebeXY"},
};
static_assert(std::size(OrderKeys) == OrderReversed);

// Paths that are equal in this stay in their order: an opening is cut before the outline around it.
std::vector<size_t> OrderOf(const std::vector<TPathTool>& paths, int key)
{
    std::vector<size_t> order(paths.size());
    std::iota(order.begin(), order.end(), size_t(0));
    if (key == OrderReversed) std::ranges::reverse(order);
    const auto sortBy = [&](auto value) { std::ranges::sort(order, {}, [&](size_t i) { return std::pair(value(paths[i].Tool), i); }); };
    const auto number = OrderKeys[key - 1].value;
    if (key == OrderByName) sortBy([](const TToolRecord& tool) { return tool.FrText.str(); });
    else if (number) sortBy([=](const TToolRecord& tool) { return std::isnan(number(tool)) ? 0 : number(tool); });
    return order;
}

// The machine takes one tool for both, and one of the paths is cut wrong.
std::vector<int> StationsWithSeveralTools(const std::vector<TPathTool>& paths)
{
    std::vector<int> stations;
    for (size_t i = 0; i < paths.size(); i++)
        for (size_t j = i + 1; j < paths.size(); j++) {
            const int station = paths[i].Tool.WSt;
            if (!IsOtherToolOfStation(paths[i].Tool, paths[j].Tool) || (!stations.empty() && stations.back() == station)) continue;
            stations.push_back(station);
        }
    return stations;
}

std::string TextOfSeveralTools(int station) { return TextLines({1505, 1608}) + " " + std::to_string(station) + "\r\n" + TextLines({1496, 1497}); }

// Up to the path's end, with its plunges.
float LengthOfPath(std::span<const TVectorRecord> records, float depth)
{
    double length = 0;
    TVectorRecord at;
    for (const auto& r : records) {
        if (r.kind == KindPathEnd) break;
        const bool lifted = at.kind == KindContour, moves = BeginsContour(r);
        if (moves) {
            at = {KindContour, r.x, r.y, 0};
            continue;
        }
        if (r.kind == KindPoint) length += PointDistance(at, r) + (lifted ? depth : 0);
        else if (r.kind == KindLine) length += PointDistance3D(at, r);
        else continue;
        at = {r.kind, r.x, r.y, r.kind == KindLine ? +r.z : depth};
    }
    return float(length);
}

}  // namespace

std::vector<TPathTool> CollectPathTools(const TVectorArray& records)
{
    std::vector<TPathTool> paths;
    for (size_t i = RecordsBeforeTool; i + RecordsOfTool <= records.size(); i++)
        if (records[i].kind == KindToolShape) paths.push_back({ToolFromHeaderRecords(std::span(records).subspan(i)), int(i)});
    return paths;
}

std::vector<TStretch> StretchesWithoutTool(const TVectorArray& records)
{
    std::vector<TStretch> stretches;
    const auto add = [&](size_t first, size_t last) {
        if (first < last && std::ranges::any_of(std::span(records).subspan(first, last - first), DrawsLine)) stretches.push_back({first, last});
    };
    size_t first = 0;
    for (const auto& path : CollectPathTools(records)) {
        add(first, path.Record - RecordsBeforeTool);
        first = size_t(std::find_if(records.begin() + path.Record + 1, records.end(), IsPathBorder) - records.begin()) + 1;
    }
    add(first, records.size());
    return stretches;
}

TVectorArray WithoutToolPaths(const TVectorArray& records)
{
    TVectorArray drawn;
    for (const auto& [first, last] : StretchesWithoutTool(records)) drawn.insert(drawn.end(), records.begin() + first, records.begin() + last);
    return drawn;
}

bool CheckPathTools(const TVectorArray& records)
{
    constexpr int messageImpossibleTool = 5255;
    auto paths = CollectPathTools(records);
    const auto damaged = std::ranges::find_if(paths, [](auto& path) {
        path.Tool.FEt = std::abs(path.Tool.FEt), path.Tool.Off = std::abs(path.Tool.Off);       // paths may lie above the zero point
        return IsImplausibleTool(path.Tool);
    });
    if (damaged == paths.end()) return true;
    InfoBox(GetProgramText(messageImpossibleTool) + " #" + std::to_string(damaged - paths.begin() + 1));
    return false;
}

void EditPathFileTools(std::string_view name, int index)
{
    auto records = ReadVectors(name);
    if (!records) return;
    auto paths = CollectPathTools(*records);
    if (paths.empty()) return ErrorBox(MessageNothingThere);
    for (auto& [tool, record] : paths) tool.Weg = LengthOfPath(std::span(*records).subspan(record), tool.FEt);
    std::vector<TToolRecord> tools;
    for (const auto& path : paths) tools.push_back(path.Tool);
    if (!ChooseTool(GetProgramText(ToolTitle), tools, index, ToolPagePlain)) return;
    bool passes = false;
    for (size_t i = paths.size(); i-- > 0;) {              // from the end: tabs may get more records
        const bool changed = std::memcmp(&paths[i].Tool, &tools[i], sizeof(TToolRecord)) != 0;
        if (!changed) continue;
        const auto head = records->begin() + paths[i].Record, first = head + RecordsOfTool;
        const auto last = std::find_if(first, records->end(), IsPathBorder);
        WriteToolToPathHeader({head, first}, tools[i]);
        TVectorArray points(first, last);
        const TToolCut before{paths[i].Tool.FEt, paths[i].Tool.FrS, true};
        passes |= FollowTool(points, {&before, 1}, CutOf(tools[i]));
        records->insert(records->erase(first, last), points.begin(), points.end());
    }
    if (passes) TellOfPasses();
    TakeUndoSnapshot();
    WriteVectorFile(name, *records);
}

bool EditOneTool(TToolRecord& tool)
{
    int index = 0;
    return ChooseTool(GetProgramText(ToolTitle), {&tool, 1}, index, ToolPagePlain);
}

int ChooseToolOrderKey()
{
    TPopupMenuRecord menu{.Title = GetProgramText(2622)};
    for (const auto& key : OrderKeys) menu.Entries.push_back({GetProgramText(key.text), std::string(key.icon)});
    for (const int hint : {2619, 2620, 2621}) menu.HintLines.push_back(GetProgramText(hint, -20));
    return ShowPopupMenu(menu);
}

void OrderPathsByTool(std::string_view name, int key)
{
    const auto records = ReadVectors(name);
    if (!records || key < 1 || key > OrderReversed) return;
    const auto paths = CollectPathTools(*records);
    if (paths.size() < 2) return InfoBox(GetProgramText(paths.empty() ? 2625 : 2626));
    for (const int station : StationsWithSeveralTools(paths)) InfoBox(TextOfSeveralTools(station));

    const auto startOf = [&](size_t path) { return path < paths.size() ? records->begin() + paths[path].Record - RecordsBeforeTool : records->end(); };
    TVectorArray ordered(records->begin(), startOf(0));       // lines that belong to no path
    for (const size_t path : OrderOf(paths, key)) ordered.insert(ordered.end(), startOf(path), startOf(path + 1));
    WriteVectorFile(name, ordered);
}

void ChooseToolOrderAndSort(std::string_view name)
{
    if (const int key = ChooseToolOrderKey(); key > 0) OrderPathsByTool(name, key);
}
