#include "vectorops/depth_gradients.h"

#include "paths/contours.h"
#include "paths/offset_engine.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "vectorops/line_input_settings.h"
#include "vectorops/selection_offset.h"

namespace {

bool AskDepths(TLineInputSettings& depths, const TVectorArray& line)
{
    constexpr int markColor = 13;
    SetDrawMode(CopyMode, markColor);
    DrawPathStartMarker(line.front());
    DrawPathStartMarker(line.back());
    const auto depth = Row::Number(0, 9999);
    return EditSettings(depths, 2130, {{2131, &TLineInputSettings::RampStart, depth}, {2132, &TLineInputSettings::RampEnd, depth}},
                        {.Position = DialogTopRight, .Picture = {"Edit3DLinVerlauf", 192, 63}, .Dimmed = false});
}

// The contours go back to their layer, and the new lines are selected in their place.
void SelectGradient(float cornerLimit)
{
    float distance = 1;
    if (!AskOffsetDistance(distance)) return;
    auto contours = ReadVectors(SelectionFile);
    if (!contours) return;
    auto gradient = OffsetGradientOfSelection(*contours, OffsetRight, cornerLimit, distance);
    if (gradient.empty()) return;
    if (const float depth = ReadToolRecord(CurrentLayer).FEt; depth > 0)
        for (auto& r : gradient) r.z *= depth;
    TakeUndoSnapshot();
    if (ReturnSelectionToLayer() && WriteVectorFile(SelectionFile, gradient)) SetSelectionActive(true);
    RedrawInMode(ModeDrawing);
}

}  // namespace

std::optional<TVectorArray> RampedAlongPath(const TVectorArray& records, float startDepth, float endDepth)
{
    const auto lines = SplitContours(records);
    if (lines.size() != 1) return {};
    const auto& line = lines[0];
    std::vector<double> lengths{0};
    for (size_t i = 1; i < line.size(); i++) lengths.push_back(lengths.back() + PointDistance(line[i - 1], line[i]));
    if (!(lengths.back() > 0)) return {};

    TVectorArray ramped;
    size_t point = 0;
    for (const auto& r : records) {
        if (!BeginsContour(r) && !DrawsLine(r)) {
            ramped.push_back(r);
            continue;
        }
        const float depth = float(std::lerp(double(startDepth), double(endDepth), lengths[point] / lengths.back()));
        if (point == 0) ramped.push_back(line[0]);
        const bool wasStartDepth = point == 1 && lengths[1] == 0;
        if (!wasStartDepth) ramped.push_back({KindLine, r.x, r.y, depth});
        point++;
    }
    UpdatePathBoxes(ramped);
    return ramped;
}

std::optional<TVectorArray> RampDepthAlongPath(const TVectorArray& records)
{
    auto depths = GetParam(LineInputBlock);
    if (!RampedAlongPath(records, depths.RampStart, depths.RampEnd)) {
        InfoBox(GetProgramText(MessageUnsuitable));
        return {};
    }
    if (!AskDepths(depths, SplitContours(records)[0])) return {};
    PutParam(LineInputBlock, depths);
    return RampedAlongPath(records, depths.RampStart, depths.RampEnd);
}

void RampDepthOfSelection()
{
    if (!ConfirmVectorFileEdit(SelectionFile, EditAsksPaths)) return;
    TakeUndoSnapshot();
    if (const auto selected = ReadVectors(SelectionFile))
        if (const auto ramped = RampDepthAlongPath(*selected)) WriteVectorFile(SelectionFile, *ramped);
    RedrawInMode(ModeDrawing);
}

void ApplyLinearGradient3D()
{
    auto menu = MenuAtCursor(2130);
    menu.HintLines = {GetProgramText(2281), GetProgramText(2282), GetProgramText(2283)};
    RunOperationMenu(menu, {
        {2280, "LiearVerl3D", [] { SelectGradient(float(Pi / 5)); }},
        {2313, "LiearVerl3D", [] { SelectGradient(float(Pi)); }},
        {2133, "LiearVerl3D", RampDepthOfSelection},
    });
}
