#include "store/tool_table.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <ranges>

#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"
#include "ui/vector_painter.h"

namespace {

std::unique_ptr<TToolTable> ReadTable() { return std::make_unique<TToolTable>(GetParam(ToolTableBlock)); }

void ResetTools(int count)
{
    const auto tools = ReadTable();
    for (int i = 0; i < count; i++) (*tools)[i] = InitToolRecord(LayerColor(i));
    PutParam(ToolTableBlock, *tools);
}

constexpr bool Within(float value, float low, float high) { return value >= low && value <= high; }    // a number that is none isn't

bool IsPointedToolInOrder(const TToolRecord& t)
{
    return t.WSt > 0 && t.Off > 0.01f && t.FrS > 0.0002f && t.FWi > 20 && t.FrK < 0.001f && t.SnR > 0.1f && t.VXY > 0.01f && t.EVZ > 0.01f &&
           t.Spd > 1000;
}

bool IsToolInOrder(const TToolRecord& t)
{
    return t.WSt > 0 && t.SnR > 0 && t.VXY > 0 && t.EVZ > 0 && t.Spd > 0 && (t.FrS > 0 || t.FrK > 0);
}

// Whole numbers that path headers keep in floats.
int WholeOf(float value, float limit) { return value >= 0 && value < limit ? int(std::nearbyint(value)) : 0; }

std::string NamePart(const TVectorRecord& record)
{
    struct { uint8_t length; char characters[11]; } part;
    static_assert(sizeof part == sizeof record - 1);
    std::memcpy(&part, reinterpret_cast<const char*>(&record) + 1, sizeof part);
    return {part.characters, std::min<size_t>(part.length, 10)};
}

}  // namespace

TToolRecord ReadToolRecord(int number)
{
    return number >= 0 && number < ToolCount ? (*ReadTable())[number] : TToolRecord{};
}

void StoreToolRecord(int number, const TToolRecord& tool)
{
    if (number < 0 || number >= ToolCount) return;
    const auto tools = ReadTable();
    (*tools)[number] = tool;
    ChangeTools(*tools);
}

void DefaultToolTable() { ResetTools(ToolCount); }
void ResetLayerTools() { ResetTools(LayerToolCount); }

// --- one tool ---

TToolRecord InitToolRecord(int color) { return {.ToolColor = uint8_t(color)}; }

TToolRecord MakeLaserTool(int layer, float width)
{
    auto tool = InitToolRecord(LayerColor(layer));
    tool.FrText = "Laser";
    tool.FrS = tool.SnR = width / 2;
    tool.VXY = tool.EVZ = 1;
    tool.WSt = 1;
    return tool;
}

void UpgradeToolRecord(TToolRecord& tool)
{
    constexpr uint8_t current = 53;
    if (tool.version >= current) return;
    tool.version = current;
    tool.reserved1 = 0;
    tool.SpanEintWi = tool.reserved2 = 0;
}

int CheckTool(const TToolRecord& tool, int needs)
{
    int missing = 0;
    if (!(tool.FEt > 0)) missing |= NeedsDepth;
    if (!(tool.FrS > 0 || tool.FrK > 0)) missing |= NeedsTip;
    if (!(tool.VXY > 0)) missing |= NeedsFeed;
    if (!(tool.EVZ > 0)) missing |= NeedsPlungeFeed;
    if (tool.WSt == 0) missing |= NeedsStation;
    return missing & needs;
}

bool ValidateTool(const TToolRecord& tool, int needs)
{
    constexpr struct { int needs, message; } messages[] = {
        {NeedsDepth, 1031}, {NeedsTip, 1032}, {NeedsFeed | NeedsPlungeFeed, 1033}, {NeedsStation, 1034},
    };
    const int missing = CheckTool(tool, needs);
    const auto* first = std::ranges::find_if(messages, [&](const auto& m) { return (missing & m.needs) != 0; });
    if (first == std::end(messages)) return true;
    InfoBox(GetProgramText(first->message) + "\r\n\r\n" + TextLines({6124, 6125, 6126, 6127}));
    return false;
}

bool IsOtherToolOfStation(const TToolRecord& a, const TToolRecord& b)
{
    const bool otherWidth = a.FWi > 0 && a.SnR != b.SnR;   // of drills alone the shank tells it
    return a.WSt == b.WSt && (a.FrS != b.FrS || a.FWi != b.FWi || a.FrK != b.FrK || otherWidth);
}

int SisterStation(int worn, int step, TToolRecord cutter, std::span<const TToolRecord> job, const std::map<int, int>& sisters)
{
    const auto isOther = [&](const TToolRecord& tool) { return IsOtherToolOfStation(tool, cutter); };
    do cutter.WSt = uint16_t(worn += step);
    while (std::ranges::any_of(job, isOther) || std::ranges::count(sisters | std::views::values, worn) > 0);
    return worn;
}

int StationInUse(int station, const std::map<int, int>& sisters)
{
    for (auto sister = sisters.find(station); sister != sisters.end(); sister = sisters.find(station)) station = sister->second;
    return station;
}

bool IsEmptyTool(const TToolRecord& t)
{
    return t.FrText.empty() && t.FEt == 0 && t.FrS == 0 && t.FWi == 0 && t.FrK == 0 && t.Spd == 0 && t.StZ == 0 && t.STi == 0 && t.BrZ == 0 &&
           t.Sof == 0 && t.Off == 1 && t.SnR == 2 && t.VXY == 2 && t.EVZ == 1 && t.WSt == 0;
}

bool IsImplausibleTool(const TToolRecord& t)
{
    const std::initializer_list<float> lengths{t.FEt, t.Off, t.FrS, t.FrK, t.SnR, t.VXY, t.EVZ, t.STi, t.BrZ, t.Zu[0], t.Zu[1], t.Zu[2], t.Zu[3], t.Zu[4]};
    return t.FrText.length > 40 || !std::ranges::all_of(lengths, [](float value) { return Within(value, 0, 1000); }) ||
           !Within(t.FWi, 0, 90) || !Within(t.Spd, 0, 500000) || !Within(t.StZ, 0, 99999) || !Within(t.Sof, 0, 99) || t.WSt > 10000;
}

void TellRefusedTools(std::span<const int> numbers)
{
    constexpr size_t mostNamed = 12;
    if (numbers.empty()) return;
    std::string list;
    for (const int number : numbers.first(std::min(numbers.size(), mostNamed))) list += " #" + std::to_string(number);
    InfoBox(TextLines({5250, 5251}) + list + (numbers.size() > mostNamed ? " ..." : ""));
}

bool AnyToolDefined(int last)
{
    const auto tools = ReadTable();
    return !std::all_of(tools->begin(), tools->begin() + std::clamp(last + 1, 0, ToolCount), IsEmptyTool);
}

bool CurrentToolUsable()
{
    const auto tool = ReadToolRecord(CurrentLayer);
    return tool.WSt != 0 && tool.FEt > 0 && (tool.FrS > 0.005f || tool.FrK > 0.005f);
}

float CurrentToolWidth()
{
    return CuttingRadius(ReadToolRecord(CurrentLayer));
}

void EnsureRasterCutTool(int number)
{
    if (number >= ToolCount) number = 0;
    if (IsPointedToolInOrder(ReadToolRecord(number))) return;
    auto tool = InitToolRecord(LayerColor(number));
    tool.FrText = "RasterCut Basic";
    tool.FrS = 0.001f, tool.FWi = 30;
    tool.VXY = tool.EVZ = 1;
    tool.Spd = 20000;
    const auto tools = ReadTable();
    const auto isTaken = [&](int station) { return std::ranges::any_of(*tools, [=](const TToolRecord& other) { return other.WSt == station; }); };
    tool.WSt = 1;
    while (isTaken(tool.WSt)) tool.WSt++;
    StoreToolRecord(number, tool);
}

void EnsureReliefStartTool(int number)
{
    if (IsToolInOrder(ReadToolRecord(number))) return;
    auto tool = InitToolRecord(LayerColor(number));
    tool.FrText = "Relief Start";
    tool.FWi = 10, tool.FrK = 1;
    tool.VXY = 1, tool.EVZ = 0.8f;
    tool.Spd = 20000;
    tool.WSt = 1;
    StoreToolRecord(number, tool);
}

// --- tools of paths ---

// ColorIndexOfRGB finds the index by these, so they aren't the colours of the palette.
TColor ToolColorRGB(int index)
{
    constexpr TColor colors[] = {             // of the indexes 1 to 14, and again from 15 and 29 on
        RgbColor(0, 0, 128), RgbColor(0, 128, 0), RgbColor(0, 128, 128), RgbColor(128, 0, 0), RgbColor(128, 0, 128), RgbColor(128, 0, 0),
        RgbColor(192, 192, 192), RgbColor(128, 128, 128), RgbColor(0, 0, 255), RgbColor(0, 255, 0), RgbColor(0, 255, 255),
        RgbColor(255, 0, 0), RgbColor(255, 0, 255), RgbColor(255, 255, 0),
    };
    return index >= 1 && index <= 31 ? colors[(index - 1) % 14] : RgbColor(0, 0, 0);
}

void ApplyPathHeaderRecord(const TVectorRecord& r, TToolRecord& tool)
{
    switch (r.kind) {
    case KindToolShape: tool.SnR = r.x, tool.FrS = r.y, tool.FWi = r.z; break;
    case KindToolCorner: tool.FrK = r.x, tool.ToolColor = uint16_t(ColorIndexOfRecord(r)); break;
    case KindToolName1: tool.FrText = NamePart(r); break;
    case KindToolName2: tool.FrText = tool.FrText.str() + NamePart(r); break;
    case KindToolPlunge: tool.PathKind = uint8_t(WholeOf(r.x, 255.5f)), tool.DepthPassMark = uint8_t(WholeOf(r.y, 255.5f)), tool.EVZ = r.z; break;
    case KindToolDepths: tool.VXY = r.x, tool.FEt = r.y, tool.Off = r.z; break;
    case KindToolNumber: tool.Spd = r.x, tool.StZ = r.y, tool.WSt = uint16_t(WholeOf(r.z, 65535.5f)), tool.WidthClamped = 0; break;
    default: break;
    }
}

TToolRecord ToolFromHeaderRecords(std::span<const TVectorRecord> path)
{
    auto tool = InitToolRecord(0);
    for (const auto& record : path.first(std::min<size_t>(PathHeaderLength, path.size()))) {
        ApplyPathHeaderRecord(record, tool);
        if (record.kind == KindToolNumber) break;
    }
    const auto name = tool.FrText.str();
    tool.FrText = name.substr(0, name.find('\0'));
    return tool;
}

TToolRecord ReadToolFromPathFile(std::string_view name)
{
    auto in = OpenVectorFile(name);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) {
        const auto head = std::ranges::find(block, KindToolShape, &TVectorRecord::kind);
        if (head != block.end()) return ToolFromHeaderRecords({head, block.end()});
    }
    return InitToolRecord(0);
}

void WriteToolToPathHeader(std::span<TVectorRecord> path, const TToolRecord& tool)
{
    const auto written = BuildPathHeader(0, tool, 0);
    for (auto to = path.begin(); const auto& from : std::span(written.records).last<RecordsOfTool>()) {
        const float link = to->y;
        if (from.kind == KindToolPlunge) to->z = from.z;
        else if (from.kind != KindToolUnused) *to = from;
        if (from.kind == KindToolCorner) to->y = std::min(link, -link);
        ++to;
    }
}
