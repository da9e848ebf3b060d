#include "machines/output/output_job.h"

#include <cmath>
#include <utility>

#include "formats/exported.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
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

bool IsPlausible(float value)
{
    constexpr float largest = 1e6f;
    return std::abs(value) < largest;
}

bool HasPlausibleValues(const TToolRecord& tool)           // a flying height below 0 would send rapids through the work
{
    return tool.Off >= 0 && std::ranges::all_of(std::array{tool.FEt, tool.Off, tool.Spd}, IsPlausible);
}

bool CanBeSent(const TVectorRecord& r)
{
    if (!HasPosition(r) && r.kind != KindToolPlunge && r.kind != KindToolDepths) return true;
    const bool usesZ = r.kind == KindLine || !HasPosition(r);
    return IsPlausible(r.x) && IsPlausible(r.y) && (!usesZ || IsPlausible(r.z));
}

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
    auto& path = job.Paths[size_t(number)];
    auto& tool = job.Tools[size_t(number)];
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

std::optional<TOutputJob> JobOfPlainDrawing(const TVectorArray& drawing)
{
    constexpr int noToolData = 841, useOneTool = 1925, chooseTool = 540;
    if (!AskYesNo(TextLines({noToolData, useOneTool}))) return std::nullopt;
    TToolRecord tool{.FrText = "Export Grafik", .FEt = 1, .FrS = 0.1f, .FWi = 10, .VXY = 1, .EVZ = 0.8f, .Spd = 10000, .WSt = 1,
                     .ToolColor = uint16_t(LayerColor(0))};
    int chosen = 0;
    if (!ChooseTool(GetProgramText(chooseTool), {&tool, 1}, chosen, ToolPageStartsAtDepth) || !ValidateTool(tool)) return std::nullopt;
    TVectorArray records;
    StartPathHeader(records, 0, tool, 0);
    records.insert(records.end(), drawing.begin(), drawing.end());
    FinishPathHeader(records, 0);
    return BuildOutputJob(std::move(records));
}

bool SameValues(const TToolRecord& a, const TToolRecord& b)
{
    const auto values = [](const TToolRecord& t) { return std::array{t.FEt, t.Off, t.FrS, t.FWi, t.FrK, t.SnR, t.VXY, t.EVZ, t.Spd, t.StZ}; };
    return a.FrText.str() == b.FrText.str() && a.WSt == b.WSt && values(a) == values(b);
}

}  // namespace

TOutputJob BuildOutputJob(TVectorArray records)
{
    if (!std::ranges::all_of(records, CanBeSent)) return {};
    TOutputJob job{.Records = std::move(records)};
    FindPaths(job);
    if (!std::ranges::all_of(job.Tools, HasPlausibleValues)) return {};
    for (int path = 0; path < int(job.Paths.size()); path++) MeasurePath(job, path);
    if (job.Extents.min.x > job.Extents.max.x) return {};
    job.HeaderExtents = job.Extents;
    for (const auto& r : job.Records)
        if (r.kind == KindBoxMin || r.kind == KindBoxMax) WidenExtentsXY(job.HeaderExtents, r);
    return job;
}

std::optional<TOutputJob> LoadOutputJob(std::string_view file)
{
    auto records = ReadVectors(file).value_or(TVectorArray{});
    const bool plain = CollectPathTools(records).empty() && std::ranges::any_of(records, IsCutRecord);
    auto job = plain ? JobOfPlainDrawing(records) : BuildOutputJob(std::move(records));
    if (!job || !job->Paths.empty()) return job;
    ErrorBox(MessageNothingThere);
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
    const auto& tool = job.Tools[size_t(path)];
    const float deepest = job.Paths[size_t(path)].Depth;
    std::vector<TDepthPass> passes;
    for (size_t i = 0; i < sizeof tool.Zu / sizeof(float); i++) {
        const float depth = tool.Zu[i], reached = passes.empty() ? 0 : passes.back().Depth;
        if (depth > reached + same && depth < deepest - same) passes.push_back({depth, depth / deepest, (tool.ZuFlags >> i & 1) != 0});
    }
    passes.push_back({deepest});
    return passes;
}

bool IsMoveRecord(const TVectorRecord& r)
{
    return r.kind == KindContour || r.kind == KindPenUp || r.kind == KindContour28 || (r.kind == KindPoint && r.z <= PenUpDepth);
}

bool IsCutRecord(const TVectorRecord& record) { return IsLineTo(record) && !IsMoveRecord(record); }

std::span<const TVectorRecord> RecordsOfPath(const TOutputJob& job, int path)
{
    const auto& entry = job.Paths[size_t(path)];
    return {job.Records.begin() + entry.First, job.Records.begin() + entry.End};
}

int FirstRecordOf(const TOutputJob& job, const TOutputStart& start)
{
    const auto& path = job.Paths[size_t(start.Path)];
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
