#include "reliefmachining/layers/layer_machining.h"

#include <algorithm>

#include "relief/relief_settings.h"
#include "reliefmachining/layers/layer_loop.h"
#include "reliefmachining/machining_pages.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/draping.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/frame_and_tracks.h"
#include "store/tool_table.h"
#include "ui/widgets/status_message.h"

namespace {

using TRecord = TReliefMachiningRecord;
constexpr int MostLayers = 1000;
constexpr int TextTool = 1793, TextLayers = 1794, TextOfFirstResolution = 3095, Resolutions = 6;

template <class TMake>
void RunLayers(const TReliefGrid& relief, const TToolRecord& tool, bool projection, TMake makePaths)
{
    constexpr int textNoPaths = 6703;
    BeginReliefMachining();
    const std::optional<TVectorArray> paths = makePaths();
    const bool done = paths && !paths->empty() && WriteReliefPathLayer(0, tool, *paths);
    EndReliefMachining(done, TReliefSurface(relief, projection).bottom());
    if (paths && paths->empty()) InfoBox(GetProgramText(textNoPaths));
}

// --- milling ---

std::vector<std::string> ResolutionNames()
{
    std::vector<std::string> names;
    for (int i = 0; i < Resolutions; i++) names.push_back(GetProgramText(TextOfFirstResolution + i));
    return names;
}

int ResolutionIndex(const TGeneralSettings& settings)
{
    const int choice = settings.ReliefResolution;
    return choice >= 1 && choice <= Resolutions ? choice - 1 : Resolutions - 1;
}

void LayerMachiningParamsDialog()
{
    using T = TGeneralSettings;
    auto settings = GetParam(GeneralBlock);
    const auto names = ResolutionNames();
    if (EditSettings(settings, 2373, {
            {1881, &T::RampAngle,        Row::Number(10, 90)},
            {3093, &T::ReliefResolution, Row::Choice({names.begin(), names.end()})},
        })) PutParam(GeneralBlock, settings);
}

TVectorArray ShownFrame()
{
    const auto file = FrameFileName();
    return file.empty() ? TVectorArray() : FlatContours(ReadVectorFile(file));
}

// Both commands keep their settings in the record of the roughing pass.
struct TLayerSetUp {
    TReliefGrid relief = LoadReliefToMachine();
    TReliefMachiningParams params = GetParam(ReliefMachiningBlock);

    TRecord& record() { return params.passes[PassRoughing]; }
    TToolRecord tool() { return ReadToolRecord(record().ToolIndex); }
    float step() { return ToolPercentDistance(tool(), record().SpacingPercent); }

    std::vector<TInfoPair> layerValues()
    {
        const float thickness = TReliefSurface(relief, ProjectionOn()).bottom() / float(record().Layers), width = ToolWidth(tool());
        return {PageValue(1799, thickness), PageValue(1800, width > 0 ? thickness / width * 100 : 0)};
    }

    // The tool's fields stand before the given ones.
    bool ask(TMachiningPage page, const std::vector<TPageField>& fields, std::function<std::vector<TInfoPair>()> values)
    {
        record().FormatByte = 2;
        record().ToolIndex = std::clamp<int16_t>(+record().ToolIndex, 0, ToolCount - 1);
        record().Layers = std::clamp<int16_t>(+record().Layers, 1, MostLayers);
        record().SpacingPercent = std::max<int16_t>(+record().SpacingPercent, 1);
        const TPageValue index(record(), &TRecord::ToolIndex);
        TPageColumn column{.fields = {ToolField(TextTool, index, false), ToolNameField(index),
                                      NumberField(TextLayers, {record(), &TRecord::Layers}, 1, MostLayers)},
                           .tool = [this] { return tool(); }, .values = std::move(values)};
        Append(column.fields, fields);
        page.columns = {column};
        if (!RunMachiningPage(page)) return false;
        if (CheckTool(tool(), NeedsEverything & ~NeedsDepth) != 0) return ErrorBox(MessageToolIncomplete), false;
        PutParam(ReliefMachiningBlock, params);
        return true;
    }

    void run(TReliefLayerJob job, const std::array<float, Resolutions>& cellsInStep)
    {
        const auto settings = GetParam(GeneralBlock);
        const float cells = cellsInStep[ResolutionIndex(settings)];
        job.layers = record().Layers;
        job.step = step();
        job.cellSize = cells > 0 ? step() / cells : 0;
        job.rampAngle = settings.RampAngle;
        job.projection = ProjectionOn();
        job.frame = ShownFrame();
        job.correction = GetParam(CorrectionBlock);
        RunLayers(relief, tool(), job.projection, [&] {
            auto paths = ReliefLayerPaths(relief, tool(), job);
            if (paths) ShowReliefPaths(*paths);
            return paths;
        });
    }
};

// --- lasers ---

TToolRecord LaserOf(const TLayerHatchParams& params) { return MakeLaserTool(0, params.Spacing / (1 - std::min(+params.OverlapPercent, 99.0f) / 100)); }

void BeamOverlapDialog(TLayerHatchParams& params)
{
    struct TBeam { float width, overlap; } beam{0, std::clamp(+params.OverlapPercent, 0.0f, 99.0f)};
    beam.width = params.Spacing / (1 - beam.overlap / 100);
    if (!EditSettings(beam, 2860, {{2859, &TBeam::width, Row::Number(0.001f, 1)}, {518, &TBeam::overlap, Row::Whole(0, 99)}})) return;
    params.OverlapPercent = beam.overlap;
    params.Spacing = (1 - beam.overlap / 100) * beam.width;
}

std::vector<std::string> DirectionNames()
{
    constexpr std::string_view angles[] = {"[0°/90°]"_t, "[0°/60°/120°]"_t, "[0°/45°/90°/..]"_t, "[0°/36°/72°/..]"_t, "[0°/30°/60°/..]"_t};
    std::vector<std::string> names{GetProgramText(2862)};
    for (const auto spread : angles) names.push_back(IntToText(int(names.size()) + 1) + " " + GetProgramText(2863) + " " + std::string(spread));
    return names;
}

// Linked lines run both ways, so each of the two switches may move the other.
bool LayerHatchDialog(TLayerHatchParams& params)
{
    using T = TLayerHatchParams;
    const auto link = [&](bool yes) {
        params.LinksLines = yes ? 'J' : 'N';
        if (yes) params.OneWay = 0;
    };
    const auto runBothWays = [&](bool yes) {
        params.OneWay = !yes;
        if (!yes) params.LinksLines = 'N';
    };
    auto spacing = NumberField(139, {params, &T::Spacing}, 0.01f, 99.999f, 3);
    spacing.choose = [&] { BeamOverlapDialog(params); };
    auto directions = NumberField(2394, {params, &T::Directions}, 1, 6);
    directions.choose = [&] {
        if (const int chosen = ChooseFromList(2861, DirectionNames())) params.Directions = uint8_t(chosen);
    };
    const auto chooseOrder = [&](int, int) {
        if (const int chosen = ChooseFromList(2869, {GetProgramText(2870), GetProgramText(2871)})) params.Upwards = chosen == 2;
    };
    return RunMachiningPage({
        .title = 2864,
        .columns = {{
            .fields = {
                spacing,
                YesNoField(1929, [&] { return params.LinksLines == 'J'; }, link),
                YesNoField(2222, [&] { return !params.OneWay; }, runBothWays),
                YesNoField(2091, params.CutsOutlines),
                directions,
                NumberField(2865, {params, &T::Thickness}, 0.001f, 99.999f, 3),
                PickedField(2866, [&] { return GetProgramText(params.Upwards ? 2868 : 2867); }, chooseOrder),
            },
            .tool = [&] { return LaserOf(params); },
        }},
        .furtherSettings = spacing.choose,
    });
}

}  // namespace

void LayerMachiningCommand()
{
    TLayerSetUp setUp;
    if (setUp.relief.empty()) return;
    auto& record = setUp.record();
    const auto ofHatch = [&record](TFieldState otherwise) {
        return [&record, otherwise] { return record.ClearsByOffsets == 'J' ? otherwise : FieldInUse; };
    };
    const std::vector<TPageField> fields{
        NumberField(1795, {record, &TRecord::SpacingPercent}, 1, 999),
        YesNoField(2612, record.CutsOverEdge),
        NumberField(1796, {record, &TRecord::HatchAngle}, -360, 360, 3).with(ofHatch(FieldClosed)),
        YesNoField(2613, record.CutsOutlines).with(ofHatch(FieldWithoutEffect)),
        YesNoField(1797, record.ClearsByOffsets, 1801),
        NumberField(1798, {record, &TRecord::LayerAllowance}, 0, 1000, 3),
    };
    const auto values = [&] {
        auto shown = setUp.layerValues();
        shown.push_back(PageValue(210, setUp.step()));
        return shown;
    };
    if (!setUp.ask({.title = 1792, .picture = {"RelSchichtBild", 192, 63}, .furtherSettings = LayerMachiningParamsDialog}, fields, values)) return;
    const auto clearing = record.ClearsByOffsets == 'J' ? LayerByOffsets
        : record.CutsOutlines == 'J' ? LayerByHatchAndOutlines : LayerByHatch;
    setUp.run({.clearing = clearing, .allowance = record.LayerAllowance, .hatchAngle = record.HatchAngle, .cutsOverEdge = record.CutsOverEdge == 'J'},
              {0, 32, 16, 10, 6, 4});
}

void LayerContourCommand()
{
    constexpr int textResolution = 3094;
    TLayerSetUp setUp;
    if (setUp.relief.empty()) return;
    int resolution = ResolutionIndex(GetParam(GeneralBlock));
    const auto choose = [&](int, int) {
        if (const int chosen = ChooseFromList(textResolution, ResolutionNames())) resolution = chosen - 1;
    };
    const auto field = PickedField(textResolution, [&] { return ResolutionNames()[resolution]; }, choose);
    const auto values = [&] { return setUp.layerValues(); };
    if (!setUp.ask({.title = 1802, .picture = {"RelNurSchicht", 80, 63}}, {field}, values)) return;
    auto settings = GetParam(GeneralBlock);
    settings.ReliefResolution = int16_t(resolution + 1);
    PutParam(GeneralBlock, settings);
    setUp.run({.clearing = LayerOutlinesOnly}, {0, 64, 32, 16, 8, 4});
}

void LayerHatchCommand()
{
    constexpr int textFinished = 6704;
    const auto relief = LoadReliefFromItsTop();
    auto params = GetParam(LayerHatchBlock);
    if (relief.empty() || !LayerHatchDialog(params)) return;
    PutParam(LayerHatchBlock, params);
    int count = 0;
    RunLayers(relief, LaserOf(params), false, [&]() -> std::optional<TVectorArray> {
        auto slices = LaserSlicePaths(relief, params);
        if (!slices) return std::nullopt;
        count = slices->count;
        return std::move(slices->paths);
    });
    if (count > 0) ShowStatusMessage(IntToText(count) + ' ' + GetProgramText(textFinished));
}
