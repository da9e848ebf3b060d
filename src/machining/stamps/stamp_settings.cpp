#include "machining/stamps/stamp_settings.h"

#include <algorithm>
#include <cstring>

#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/value_limits.h"
#include "services/whole_files.h"
#include "store/correction_parameters.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_library.h"
#include "ui/drawing.h"

namespace {

constexpr TToolFileKind ParameterSets{".AKV", 17};
constexpr int MessageNoTool = 510, MessageRadiiFall = 511, MessageCornersLast = 1553, MessageFlankOnly = 1554, MessageClamped = 3128;

#pragma pack(push, 1)
struct TParameterSet {                        // behind the file's note
    TStampParams Stamp;
    TCorrectionParams Correction;
    TToolRecord Tools[MostStampPasses];       // of the passes
};
#pragma pack(pop)
static_assert(ToolFileNoteSize + sizeof(TParameterSet) == 1760);

bool RadiiRise(std::span<const TStampPassRow> rows)
{
    for (size_t i = 1; i < rows.size(); i++)
        if (rows[i].CuttingRadius < rows[i - 1].CuttingRadius) return false;
    return rows.size() < 2 || rows.back().CuttingRadius > rows[rows.size() - 2].CuttingRadius;
}

// Corners are what the next tool leaves, so that one has to be clearly larger.
int Objection(std::span<const TStampPassRow> rows, char clearing)
{
    for (size_t i = 0; i < rows.size(); i++)
        if (rows[i].Strategy == PassCorners && (i + 1 == rows.size() || 2 * rows[i].TipRadius > rows[i + 1].TipRadius)) return MessageCornersLast;
    return rows.back().Strategy == PassFlankOnly && clearing != ClearNothing ? MessageFlankOnly : 0;
}

bool AnyWidthClamped(std::span<const TStampPassRow> rows)
{
    return std::ranges::any_of(rows, [](const auto& row) {
        auto tool = ReadToolRecord(row.Tool);
        CuttingWidthAtDepth(tool);
        return tool.WidthClamped != 0;
    });
}

// The limits are those of the dialogs that have made a parameter set.
bool WithinLimits(const TStampParams& p) { return AllWithin({{p.ClearingAngle, -360, 360}, {p.ClearingWidth, 0, 100}, {p.ExtraOffset, -100, 10}}); }

bool WithinLimits(const TCorrectionParams& p)
{
    const auto special = p.SpecialTool;
    return AllWithin({
        {p.RoundingAngle, 5, 180}, {p.OutlineAngle, 5, 180}, {p.Overlap1, 0, 90}, {p.Overlap2, 0, 90},
        {float(p.Preparation), 1, 6}, {float(p.Tiling), 1, 3}, {float(p.StartMode), 1, 3}, {p.ProfileValue, 0.01f, 10}, {p.ProfileWidth, 0.01f, 100},
        {special.CuttingHeight, 0.001f, 1000}, {special.CuttingAngle, 0, 80}, {special.PassDepth, 0.00001f, 1000}, {float(special.PassCount), 1, 9999},
        {special.ExtraOffset, -200, 100}, {special.PlungeAngle, 10, 90},
    });
}

}  // namespace

std::vector<TStampPassRow> StampRowsOf(const TStampParams& params)
{
    std::vector<TStampPassRow> rows;
    for (const auto& pass : params.Passes) {
        auto tool = ReadToolRecord(pass.Tool);
        if (pass.Tool < 0 || !(tool.FEt > 0) || !(tool.FrK > 0 || tool.FrS > 0)) break;
        const float radius = params.VCutMode == SizeAtBottom ? +tool.FrS : CuttingRadius(tool);
        rows.push_back({pass.Tool, int16_t(tool.ToolColor), tool.FEt, tool.Off, tool.FrS, tool.FWi, tool.FrK, radius, pass.Kind});
    }
    return rows;
}

bool ConfirmStampParams(TStampParams& params)
{
    const auto refuse = [](int message) {
        ErrorBox(message);
        return false;
    };
    const auto rows = StampRowsOf(params);
    if (rows.empty()) return refuse(MessageNoTool);
    if (params.ExtraOffset < -rows[0].TipRadius) {
        params.ExtraOffset = -rows[0].TipRadius;
        InfoBox(TextLines({3126, 3127}));
        return false;
    }
    if (!RadiiRise(rows)) return AskGoOn(GetProgramText(MessageRadiiFall));
    if (const int objection = Objection(rows, params.Clearing)) return refuse(objection);
    if (params.VCutMode != SizeAtBottom && AnyWidthClamped(rows)) InfoBox(GetProgramText(MessageClamped));
    return true;
}

void LimitRingValue(TStampParams& params)
{
    const auto rows = StampRowsOf(params);
    if (rows.empty() || (params.Clearing != ClearRings && params.Clearing != ClearRingsAndRest)) return;
    const float radius = rows.back().CuttingRadius;
    params.RingValue = std::clamp(+params.RingValue, radius, 100 * radius);
}

void AssignToolGroup(TStampParams& params, int first)
{
    for (auto& pass : params.Passes) pass.Tool = -1;
    params.Passes[0].Tool = int16_t(first);
    int row = 0;
    for (int tool = first; tool < first + MostStampPasses; tool++)
        if (ReadToolRecord(tool).WSt != 0) params.Passes[row++].Tool = int16_t(tool);
}

void SaveParameterSet(const TStampParams& params)
{
    constexpr int colorOfNoTool = ColorRed;
    TParameterSet set{params, GetParam(CorrectionBlock), {}};
    for (int i = 0; i < MostStampPasses; i++) set.Tools[i] = params.Passes[i].Tool < 0 ? InitToolRecord(colorOfNoTool) : ReadToolRecord(params.Passes[i].Tool);
    SaveToolFile(ParameterSets, BytesOf(set));
}

void LoadParameterSet(TStampParams& params)
{
    constexpr int messageOutOfRange = 2330;
    const auto name = ChooseToolFile(ParameterSets, OpenExisting);
    if (name.empty()) return;
    ErrorCode = 0;
    const auto bytes = ReadWholeFile(name);
    if (ErrorCode > 0) return;
    TParameterSet set;
    if (bytes.size() != ToolFileNoteSize + sizeof set) return InfoBox(GetProgramText(MessageIncomplete));
    std::memcpy(static_cast<void*>(&set), bytes.data() + ToolFileNoteSize, sizeof set);

    if (!WithinLimits(set.Stamp) || !WithinLimits(set.Correction)) return InfoBox(GetProgramText(messageOutOfRange));
    params = set.Stamp;
    PutParam(CorrectionBlock, set.Correction);
    std::vector<int> refused;
    for (int i = 0; i < MostStampPasses; i++) {
        auto& pass = params.Passes[i];
        if (pass.Tool < 0 || pass.Tool >= ToolCount) pass.Tool = -1;
        else if (IsImplausibleTool(set.Tools[i])) refused.push_back(+pass.Tool);
        else StoreToolRecord(pass.Tool, set.Tools[i]);
    }
    TellRefusedTools(refused);
}
