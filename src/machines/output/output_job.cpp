#include "machines/output/output_job.h"

#include <cmath>
#include <utility>

#include "formats/exported.h"
#include "post/writer.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/path_moves.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"

namespace {

constexpr int ToolRecords = 8;                // they end a header

bool HasPosition(const TVectorRecord& record) { return IsMoveRecord(record) || IsCutRecord(record); }

bool CanBeSent(const TVectorRecord& r) { return IsPossibleRecord(r.kind == KindArc ? TVectorRecord{KindContour, r.x, r.y} : r); }

void FindPaths(TOutputJob& job)
{
    const int count = int(job.Records.size());
    for (const auto& [tool, record] : CollectPathTools(job.Records)) {
        if (!job.Paths.empty()) job.Paths.back().End = std::max(record - RecordsBeforeTool, job.Paths.back().First);
        job.Paths.push_back({.First = std::min(record + ToolRecords, count), .End = count, .Number = tool.WSt});
        job.Tools.push_back(tool);
        job.Tools.back().WSt %= 100;
    }
}

void MeasurePath(TOutputJob& job, int number)
{
    auto& path = job.Paths[number];
    auto& tool = job.Tools[number];
    const auto records = RecordsOfPath(job, number);
    const bool projected = tool.PathKind == PathOnGrid || tool.PathKind == PathOnProfile;
    for (const auto& r : records) {
        if (HasPosition(r)) WidenExtentsXY(job.Extents, r);
        if (!IsCutRecord(r)) continue;
        path.Depth = std::max(path.Depth, r.kind == KindLine ? +r.z : +tool.FEt);
        if (projected) job.SurfaceTop = std::min(job.SurfaceTop, r.z - tool.FEt);
    }
    path.Contours = CountContours(records);
    tool.Weg = float(CutLength(records, tool.FEt));
    for (size_t i = 0; i < sizeof tool.Zu / sizeof(float); i++) tool.Zu[i] = path.Depth;
}

bool GiveToolTo(TVectorArray& records, const std::vector<TStretch>& stretches)
{
    constexpr int noToolData = 841, useOneTool = 1925, partWithoutTool = 5900, chooseOne = 5902, name = 5903, chooseTool = 540;
    if (!AskYesNo(CollectPathTools(records).empty() ? TextLines({noToolData, useOneTool}) : TextLines({partWithoutTool, chooseOne}))) return false;
    TToolRecord tool{.FEt = 1, .FrS = 0.1f, .FWi = 10, .VXY = 1, .EVZ = 0.8f, .Spd = 10000, .WSt = 1, .ToolColor = uint16_t(LayerColor(0))};
    tool.FrText = GetProgramText(name);
    int chosen = 0;
    if (!ChooseTool(GetProgramText(chooseTool), {&tool, 1}, chosen, ToolPageStartsAtDepth) || !ValidateTool(tool)) return false;
    TVectorArray out;
    size_t taken = 0;
    const auto takeUpTo = [&](size_t end) { out.insert(out.end(), records.data() + std::exchange(taken, end), records.data() + end); };
    for (const auto& [first, end] : stretches) {
        takeUpTo(first);
        const size_t start = StartPathHeader(out, 0, tool, 0);
        takeUpTo(end);
        FinishPathHeader(out, start);
    }
    takeUpTo(records.size());
    records = std::move(out);
    return true;
}

bool SameValues(const TToolRecord& a, const TToolRecord& b)
{
    const auto values = [](const TToolRecord& t) { return std::array{t.FEt, t.Off, t.FrS, t.FWi, t.FrK, t.SnR, t.VXY, t.EVZ, t.Spd, t.StZ}; };
    return TrimTrailingBlanks(a.FrText) == TrimTrailingBlanks(b.FrText) && a.WSt == b.WSt && values(a) == values(b);
}

}  // namespace

TOutputJob BuildOutputJob(TVectorArray records)
{
    if (!std::ranges::all_of(records, CanBeSent)) return {};
    TOutputJob job{.Records = std::move(records)};
    FindPaths(job);
    for (int path = 0; path < int(job.Paths.size()); path++) MeasurePath(job, path);
    if (job.Extents.min.x > job.Extents.max.x) return {};
    job.HeaderExtents = job.Extents;
    for (const auto& r : job.Records)
        if (r.kind == KindBoxMin || r.kind == KindBoxMax) WidenExtentsXY(job.HeaderExtents, r);
    return job;
}

std::optional<TOutputJob> LoadOutputJob(std::string_view file)
{
    auto records = WithHeightsOfRapids(ReadVectors(file).value_or(TVectorArray{}));
    const bool damaged = !std::ranges::all_of(records, CanBeSent);
    if (const auto plain = StretchesWithoutTool(records); !damaged && !plain.empty() && !GiveToolTo(records, plain)) return std::nullopt;
    auto job = BuildOutputJob(std::move(records));
    if (!job.Paths.empty()) return job;
    if (damaged) ErrorBoxText(TextLines({5, 5353, 5354}));
    else ErrorBox(MessageNothingThere);
    return std::nullopt;
}

bool EditJobTools(TOutputJob& job, int title, int& path, int page)
{
    constexpr int toolsChanged = 7801;
    const auto before = job.Tools;
    if (!ChooseTool(GetProgramText(title), job.Tools, path, page)) return false;
    for (size_t i = 0; i < job.Paths.size(); i++)
        if (job.Tools[i].FEt != before[i].FEt) job.Paths[i].Depth = std::max(job.Paths[i].Depth, +job.Tools[i].FEt);
    if (std::ranges::equal(before, job.Tools, SameValues)) return true;
    AlertSound();
    ShowHelpTopic(toolsChanged);
    return true;
}

std::vector<TDepthPass> DepthPassesOf(const TOutputJob& job, int path)
{
    constexpr float same = 0.001f;
    const auto& tool = job.Tools[path];
    const float deepest = job.Paths[path].Depth;
    std::vector<TDepthPass> passes;
    for (size_t i = 0; i < sizeof tool.Zu / sizeof(float); i++) {
        const float depth = tool.Zu[i], reached = passes.empty() ? 0 : passes.back().Depth;
        const bool on = tool.ZuFlags >> i & 1;
        if (on && depth > reached + same && depth < deepest - same) passes.push_back({depth, depth / deepest});
    }
    passes.push_back({deepest});
    return passes;
}

float DepthInPass(const TVectorRecord& record, float flatDepth, const TDepthPass& pass)
{
    return record.kind == KindPoint ? flatDepth * pass.Factor : std::min(+record.z, pass.Depth);
}

bool IsMoveRecord(const TVectorRecord& r)
{
    return r.kind == KindContour || r.kind == KindPenUp || r.kind == KindContour28 || r.kind == KindArc || (r.kind == KindPoint && r.z <= PenUpDepth);
}

bool IsCutRecord(const TVectorRecord& record) { return IsLineTo(record) && !IsMoveRecord(record); }

std::span<const TVectorRecord> RecordsOfPath(const TOutputJob& job, int path)
{
    const auto& entry = job.Paths[path];
    return {job.Records.begin() + entry.First, job.Records.begin() + entry.End};
}

int FirstRecordOf(const TOutputJob& job, const TOutputStart& start)
{
    const auto& path = job.Paths[start.Path];
    return std::clamp(start.Record, path.First, path.End);
}

int CountContours(std::span<const TVectorRecord> records)
{
    int contours = 0;
    bool cutting = false;
    for (const auto& r : records) {
        if (IsMoveRecord(r)) cutting = false;
        else if (IsCutRecord(r) && !std::exchange(cutting, true)) contours++;
    }
    return contours;
}

void AddToMeter(TCutMeter& meter, const TVectorRecord& r)
{
    if (IsMoveRecord(r)) meter.At = {KindContour, r.x, r.y, 0};
    if (!IsCutRecord(r)) return;
    const TVectorRecord to{r.kind, r.x, r.y, r.kind == KindLine ? +r.z : meter.FlatDepth};
    const auto from = meter.At.value_or(TVectorRecord{KindContour, r.x, r.y, 0});
    meter.Length += r.kind == KindLine ? PointDistance3D(from, to) : PointDistance(from, to) + std::abs(to.z - from.z);
    meter.At = to;
}

double CutLength(std::span<const TVectorRecord> records, float flatDepth)
{
    TCutMeter meter{flatDepth};
    for (const auto& record : records) AddToMeter(meter, record);
    return meter.Length;
}
