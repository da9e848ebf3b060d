#include "paths/depth_passes_command.h"

#include <algorithm>

#include "paths/depth_passes.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr float SmallestDepth = 0.001f;

// --- the dialog -----------------------------------------------------------------------------------

bool ConfirmTotalDepth(float depth)
{
    return AskYesNo(TextLines({4013, 4014, 4015}) + ' ' + RealToText(0, 3, depth) + " mm\r\n" + GetProgramText(4016));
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
                {7753, &T::RampAngle, Row::Number(0, 90), layers},
                {1075, &T::ContourWise, Row::YesNo(), order},
                {2596, &T::PassDivision, Row::Choice({2597, 2598}), division},
            }, {.Dimmed = false});
            settings.Infeed = std::min(+settings.Infeed, depth);
            if (!accepted || settings.ExtraDepth <= 0 || ConfirmTotalDepth(settings.ExtraDepth + depth)) break;
            settings.ExtraDepth = 0;
        } while (true);
    }
    UndimScreen();
    if (accepted) PutParam(GeneralBlock, settings);
    return accepted;
}

// --- the command ----------------------------------------------------------------------------------

bool ConfirmPaths(std::string_view file, int paths)
{
    if (CountMarkedPaths(file) > 0 && !AskGoOn({3933, 3934})) return false;
    if (paths < 2) return true;
    return AskGoOn(GetProgramText(1882) + "\r\n" + std::to_string(paths) + ' ' + TextLines({1883, 1884, 1885}));
}

// How deep plain contours are cut; 0: the user was told what the tool lacks.
float DepthOfContours(float deepest, const TToolRecord& tool)
{
    if (!ValidateTool(tool)) return 0;
    const float depth = std::max(deepest, +tool.FEt);
    if (depth >= SmallestDepth) return depth;
    InfoBox(GetProgramText(1272) + ' ' + RealToText(0, 3, depth) + "\r\n" + GetProgramText(2027));
    return 0;
}

std::optional<TVectorArray> AskAndCut(std::string_view file, const TToolRecord& tool, bool showsTool, bool onceMore)
{
    auto settings = GetParam(GeneralBlock);
    if (!onceMore) settings.ExtraDepth = 0;
    if (!onceMore && tool.STi >= 0.01f && tool.STi < tool.FEt) settings.Infeed = tool.STi;
    const auto found = CountPathsAndMaxDepth(file);
    float depth = found.maxDepth;
    if (found.paths > 0) {
        if (!onceMore) settings.Infeed = depth;
        if (!ConfirmPaths(file, found.paths)) return {};
    } else if (depth = DepthOfContours(depth, tool); depth == 0) return {};
    if (!EditLayerDepths(settings, depth, showsTool || found.paths == 0 ? &tool : nullptr)) return {};

    TakeUndoSnapshot(file == SelectionFile ? 0 : UndoTexts);
    const auto paths = ReadVectors(file);
    auto passes = paths ? GenerateDepthPasses(*paths, tool, DepthPassSettingsOf(settings)) : std::nullopt;
    if (passes) ShowStatusMessage(GetProgramText(742) + ": " + std::to_string(DepthPassCount(depth, settings.Infeed)));     // from above they look like one
    return passes;
}

// The layer, with its texts among its contours: the machine cuts them, too, and would go through them at once.
std::string LayerWithTexts(const TVectorArray& texts)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    auto records = ReadVectorFile(CurrentLayerFile());
    Append(records, texts);
    return WriteVectorFile(scratch, records) ? std::string(scratch) : "";
}

}  // namespace

bool CutDepthPassesOfPath(bool onceMore)
{
    const auto passes = AskAndCut(SelectionFile, ReadToolFromPathFile(SelectionFile), true, onceMore);
    return passes && WriteVectorFile(SelectionFile, *passes);
}

void CutDepthPassesCommand()
{
    const bool selected = SelectionActive && VectorRecordCount(SelectionFile) > 0;
    const auto texts = selected || FileHasPathRecords(CurrentLayerFile()) ? TVectorArray{} : DrawingTexts.vectors(CurrentLayer);
    if (ErrorCode > 0 || (!texts.empty() && !AskGoOn({1645, 6178}))) return;
    const auto file = texts.empty() ? EditSourceFileName() : CurrentLayerFile();
    if (file.empty() || !ConfirmVectorFileEdit(file, EditClearsMarkers)) return;
    const auto source = texts.empty() ? file : LayerWithTexts(texts);
    if (source.empty() || (selected && !WriteVectorFile(file, SelectedInOrder()))) return;
    auto passes = AskAndCut(source, ReadToolRecord(CurrentLayer), false, false);
    if (!passes) return;
    ClearContourStartMarkers(*passes);
    if (!(selected ? ReturnSelectionAs(*passes) : WriteVectorFile(file, *passes))) return;
    if (!texts.empty()) DrawingTexts.remove(CurrentLayer);
    UpdateCurrentLayerCount();
    RedrawInMode(ModeDrawing);
}
