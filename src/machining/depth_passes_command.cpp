#include "machining/depth_passes_command.h"

#include <algorithm>
#include <utility>

#include "documents/milled_lines.h"
#include "documents/parts_around.h"
#include "documents/tool_cuts.h"
#include "documents/unmilled_lines.h"
#include "machining/machined_path.h"
#include "machining/milling_settings.h"
#include "paths/contours.h"
#include "paths/depth_passes.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "tools/required_tools.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr float SmallestDepth = 0.001f;
constexpr int HasPasses = 3933;

// --- the dialog -----------------------------------------------------------------------------------

// As little as it takes to cut through is what was meant; more may have been typed as the whole depth.
bool ConfirmTotalDepth(float extra, float depth)
{
    const auto whole = TextLines({4013, 4014, 4015}) + ' ' + RealToText(0, 3, extra + depth) + " mm\r\n";
    return extra <= depth / 4 || AskYesNo(whole + GetProgramText(4016));
}

bool EditLayerDepths(TGeneralSettings& settings, float depth, const TToolRecord* tool)
{
    using T = TGeneralSettings;
    const TDialogPicture layers{"_SchichtEd1", 80, 80}, extra{"_SchichtEd2", 80, 80}, order{"_SchichtEd3", 80, 80}, division{"_SchichtEd4", 80, 80};
    DimScreen(80);
    bool accepted = false;
    {
        const auto panel = tool ? std::make_unique<TToolPanel>(*tool, ScreenMaxX / 2 + 145, ScreenMaxY / 2 - 127) : nullptr;
        do {
            accepted = EditSettings(settings, GetProgramText(742) + "  " + GetProgramText(757), {
                {1879, &T::ExtraDepth, Row::Number(0, 9999), extra},
                {1880, &T::Infeed, Row::Number(0.001f, 9999), layers},
                {1881, &T::RampAngle, Row::Number(0, 90), layers},
                {1075, &T::ContourWise, Row::YesNo(), order},
                {2596, &T::PassDivision, Row::Choice({2597, 2598}), division},
            }, {.Dimmed = false});
            settings.Infeed = std::min(+settings.Infeed, depth);
            if (!accepted || ConfirmTotalDepth(settings.ExtraDepth, depth)) break;
            settings.ExtraDepth = 0;
        } while (true);
    }
    UndimScreen();
    if (accepted) PutParam(GeneralBlock, settings);
    return accepted;
}

// --- the command ----------------------------------------------------------------------------------

// How deep plain contours are cut; 0: the user was told what the tool lacks.
float DepthOfContours(float deepest, const TToolRecord& tool)
{
    const float depth = std::max(deepest, +tool.FEt);
    if (depth >= SmallestDepth) return depth;
    InfoBox(GetProgramText(1272) + ' ' + RealToText(0, 3, depth) + "\r\n" + GetProgramText(2027));
    return 0;
}

std::optional<TVectorArray> AskAndCut(std::string_view file, TToolRecord tool, bool showsTool, bool onceMore)
{
    const auto paths = PathsToDivide(ReadVectorFile(file));
    if (paths.empty()) return InfoBox(GetProgramText(HasPasses)), std::nullopt;
    const auto found = CountPathsAndMaxDepth(paths);
    if (found.paths == 0) {
        if (!RequireTool(CurrentLayer)) return {};
        tool = ReadToolRecord(CurrentLayer);
        if (!MayFollowLines(tool, true, paths)) return {};           // in passes they would be no drawing any more
    }
    auto settings = GetParam(GeneralBlock);
    if (!onceMore) settings.ExtraDepth = 0;
    if (!onceMore && tool.STi >= 0.01f && tool.STi < tool.FEt) settings.Infeed = tool.STi;
    float depth = found.maxDepth;
    if (found.paths > 0) {
        if (!onceMore) settings.Infeed = depth;
        if (found.inPasses > 0 && !AskYesNo(TextLines({HasPasses, 3934, 15}))) return {};
    } else if (depth = DepthOfContours(depth, tool); depth == 0) return {};
    if (!onceMore && DepthPassCount(depth, settings.Infeed) < 2) settings.Infeed = InfeedForCutter(paths, tool, depth / 2);
    if (!EditLayerDepths(settings, depth, showsTool || found.paths == 0 ? &tool : nullptr)) return {};

    TakeUndoSnapshot(file == SelectionFile ? 0 : UndoTexts);
    auto passes = GenerateDepthPasses(file, tool, DepthPassSettingsOf(settings));
    const int count = PassesDownTo(settings.ExtraDepth, settings.Infeed) + DepthPassCount(depth, settings.Infeed);
    if (passes) ShowStatusMessage(GetProgramText(742) + ": " + std::to_string(count));     // from above they look like one
    return passes;
}

std::vector<int> LayersThatNeedPasses()
{
    const auto goesOut = GetParam(OutputLayersBlock);
    auto layers = ShownLayersWithPaths();
    std::erase_if(layers, [&](int layer) { return !(goesOut[layer] & IsMilled) || !NeedsPasses(ReadVectorFile(LayerFileName(layer))); });
    return layers;
}

// Beside paths, lines go out as they were drawn. In passes they would be no drawing any more, so they get a path as well.
bool MakePathOfLines()
{
    const auto goesOut = GetParam(OutputLayersBlock);
    std::vector<TVectorArray> paths;
    for (const int layer : ShownLayersWithPaths()) paths.push_back(ReadVectorFile(LayerFileName(layer)));
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = LayerActive[layer] && (goesOut[layer] & IsMilled) ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
        const auto drawn = WithoutToolPaths(records);
        const auto unmilled = LeftUnmilled(paths, drawn);
        const auto tool = ReadToolRecord(layer);
        const auto lines = TMilledLines(paths, JoinContours({unmilled.lines, LinesAroundParts(unmilled, drawn, tool)})).without(drawn);
        TVectorArray job;
        StartPathHeader(job, layer, tool, 0);
        job.insert(job.end(), lines.begin(), lines.end());
        if (!NeedsPasses(job)) continue;
        auto params = ProposedMilling();
        params.ToolNumber = int16_t(layer), params.DeleteOriginals = 'N', params.StoreWithTool = 'J';
        params.TargetLayer = int16_t(LayerForNewPaths(LayerThatCutsOut(lines).value_or(params.TargetLayer)));
        return WriteVectorFile(SelectionFile, lines) && StoreMachinedPath(lines, params, {.tool = tool, .menuLine = CommandAsDrawn});
    }
    return false;
}

// Right after a path was made, the drawing's layer is still the current one.
std::optional<int> LayerToDivide()
{
    constexpr int noPathsHere = 3744, cancel = 609;
    enum { Cancelled, OtherLayer, ThisLayer };
    const auto layers = ShownLayersWithPaths();
    if (SelectionActive || layers.empty()) return CurrentLayer;
    const auto here = PathsToDivide(ReadVectorFile(CurrentLayerFile()));
    const bool isHere = std::ranges::count(layers, CurrentLayer) > 0;
    if (isHere && !here.empty() && CountPathsAndMaxDepth(here).inPasses == 0) return CurrentLayer;
    auto wanted = LayersThatNeedPasses();
    if (wanted.empty() && MakePathOfLines()) {
        wanted = LayersThatNeedPasses();
        return wanted.empty() ? std::nullopt : std::optional(wanted.front());
    }
    if (wanted.empty() && isHere) return CurrentLayer;
    if (wanted.empty()) wanted = layers;
    const int deepest = std::ranges::max(wanted, {}, DeepestPathIn);
    const auto button = [](int layer) { return TChoiceButton{"Layer " + std::to_string(layer)}; };
    switch (ShowChoiceBox(GetProgramText(742), GetProgramText(isHere ? HasPasses : noPathsHere),
                          {button(deepest), button(CurrentLayer), {GetProgramText(cancel), "Abbruch"}}, OtherLayer, ThisLayer)) {
    case OtherLayer: return deepest;
    case ThisLayer: return CurrentLayer;
    default: return {};
    }
}

// The layer, with its texts among its contours: the machine cuts them, too, and would go through them at once.
std::string LayerWithTexts(const TVectorArray& texts)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    auto records = ReadVectorFile(CurrentLayerFile());
    records.insert(records.end(), texts.begin(), texts.end());
    return WriteVectorFile(scratch, records) ? std::string(scratch) : "";
}

}  // namespace

bool CutDepthPassesOfPath(bool onceMore)
{
    const auto passes = AskAndCut(SelectionFile, ReadToolFromPathFile(SelectionFile), true, onceMore);
    return passes && WriteVectorFile(SelectionFile, *passes);
}

static bool CutPassesOfLayer()
{
    const bool selected = SelectionActive && VectorRecordCount(SelectionFile) > 0;
    const auto texts = selected || FileHasPathRecords(CurrentLayerFile()) ? TVectorArray{} : DrawingTexts.vectors(CurrentLayer);
    if (ErrorCode > 0 || (!texts.empty() && !AskYesNo(TextLines({1645, 6178, 15})))) return false;
    const auto file = texts.empty() ? EditSourceFileName() : CurrentLayerFile();
    if (file.empty() || (selected && !MeansDrawing(file)) || !ConfirmVectorFileEdit(file, EditClearsMarkers)) return false;
    const auto source = texts.empty() ? file : LayerWithTexts(texts);
    if (source.empty() || (selected && !WriteVectorFile(file, SelectedInOrder()))) return false;
    auto passes = AskAndCut(source, ReadToolRecord(CurrentLayer), false, false);
    if (!passes) return false;
    ClearContourStartMarkers(*passes);
    if (!(selected ? ReturnSelectionAs(*passes) : WriteVectorFile(file, *passes))) return false;
    if (!texts.empty()) DrawingTexts.remove(CurrentLayer);
    UpdateCurrentLayerCount();
    return true;
}

void CutDepthPassesCommand()
{
    const auto layer = LayerToDivide();
    if (!layer) return;
    const int drawingLayer = std::exchange(CurrentLayer, *layer);
    const bool areCut = CutPassesOfLayer();
    CurrentLayer = drawingLayer;
    if (areCut) RedrawInMode(ModeDrawing);
}
