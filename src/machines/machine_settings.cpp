#include "machines/machine_settings.h"

#include "edit/path_view_3d.h"
#include "machines/machine_interface.h"
#include "machines/machine_rows.h"
#include "machines/probing/probing_menu.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/undo.h"

namespace {

using M = TMachineRecord;

void EditPreviewOptions(TMachineRecord& machine)
{
    struct TEdited : TMachineRecord { bool SetsView = false; } edited{machine};
    if (!EditSettings(edited, 920, {{916, &M::PreviewOn}, {917, &M::PreviewMachineCoordinates}, {919, &TEdited::SetsView}})) return;
    TViewAngles view{machine.PreviewRotation, machine.PreviewTilt, machine.PreviewLineKind};
    if (edited.SetsView && View3DDialogProc(view) == ViewCancelled) return;
    edited.PreviewRotation = view.turn;
    edited.PreviewTilt = view.tilt;
    edited.PreviewLineKind = uint8_t(view.kind);
    StoreMachineRecord(machine = edited);
}

void EditDriverOptions(TMachineRecord& machine)
{
    EditMachine(machine, 931, RowsOfType(machine, {
        {{921, &M::SuctionOn}, NotOn({TypeMimaki, TypeDinIso, TypeGravograph, TypeRoland3D, TypeRoland2D})},
        {{922, &M::CoolantOn}, NotOn({TypeMimaki, TypeGravograph, TypeRoland3D, TypeRoland2D})},
        {{923, &M::SpindleControl}, NotOn({TypeDinIso})},
        {{972, &M::SpindleWaitSeconds, Row::Number(0, 20)}, On({TypeLangMcg, TypeKuhlmann, TypePcNc, TypeIselCpm})},
        {{2301, &M::OutputSwitchWaitMs, Row::Whole(500, 4000)}, On({TypeLangMcg, TypeKuhlmann, TypePcNc, TypeIselCpm})},
        {{924, &M::OpenOption}},
        {{925, &M::ToolSelectOption}, NotOn({TypeNone, TypeDinIso})},
        {{926, &M::DriverSpareFlag1}, On({TypePcNc, TypeIselCpm})},
        {{927, &M::DriverSpareFlag2}, On({TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 928, &M::DriverSpareValue, Row::Number(0, 99.999f)), On({TypePcNc, TypeIselCpm})},
        {{3025, &M::KeepPortOpen}, NotOn({TypeMimaki, TypeNone, TypeLangMcg, TypeDinIso, TypeKuhlmann})},
        {{930, &M::DriverSpareFlag}, On({TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 2324, &M::HeadSpacingX, Row::Number(-1000, 1000, 3, 9)), On({TypeLangMcg, TypePcNc, TypeIselCpm})},
    }));
}

// The way back from the machine to the drawing.
TVectorRecord DrawingPointOf(const TMachineRecord& machine, TJogPosition at)
{
    const auto& device = CurrentDevice(machine);
    const float fromZero[] = {at.x - device.X, at.y - device.Y, at.z + ToolLength(machine, machine.SpindleTool) - device.Z};
    float values[3] = {};
    for (size_t axis = 0; axis < std::size(values); axis++) {
        const size_t letter = std::string_view("XYZxyz").find(machine.AxisLetters[axis]);
        if (letter != std::string_view::npos) values[letter % 3] = letter < 3 ? fromZero[axis] : -fromZero[axis];
    }
    return {KindLine, values[0], values[1], values[2]};
}

TVectorArray CollectPoints(TMachineRecord& machine, const std::string& title, bool withZ)
{
    const TJogOptions options{.Title = title, .Prompt = withZ ? "Input XYZ" : "Input XY", .Extra = JoystickIfFitted(machine), .Lifts = false};
    TVectorArray records;
    TJogPosition previous{machine.LastMachineX, machine.LastMachineY};
    while (const auto at = RunJogDialog(machine, previous, options)) {
        if (at->x == previous.x && at->y == previous.y && at->z == previous.z) continue;
        const auto point = DrawingPointOf(machine, previous = *at);
        records.push_back({KindContour, point.x, point.y, 0});
        records.push_back(withZ ? point : TVectorRecord{KindPoint, point.x, point.y, 0});
    }
    return records;
}

}  // namespace

void EditDirectOutputOptions(TMachineRecord& machine)
{
    const auto rows = RowsOfType(machine, {
        {{904, &M::ArrayMode}},
        {LengthRow(machine, 905, &M::ArraySpacingX)},
        {LengthRow(machine, 906, &M::ArraySpacingY)},
        {{907, &M::ArrayColumns, Row::Whole(1, 100)}},
        {{908, &M::ArrayRows, Row::Whole(1, 100)}},
        {NestedRow(4608, Row::Choice({4609, 4610, 4611, 4612}), [](const M& m) { return float(m.MarkKind + 1); },
                  [](M& m, float choice) { m.MarkKind = uint8_t(choice - 1); })},
        {{910, &M::MarkTool, Row::Whole(0, 199)}},
        {{911, &M::ArraySpareFlag}, On({TypePcNc, TypeIselCpm, TypeGravograph})},
        {{912, &M::RepeatCount, Row::Whole(0, 999)}},
    });
    if (!EditMachine(machine, 913, rows) || machine.ArrayMode != 'J' || machine.RepeatCount == 0) return;
    machine.ArrayMode = 'N';
    StoreMachineRecord(machine);
    InfoBox(TextLines({914, 915}));
}

void RunXyzInput(TMachineRecord& machine)
{
    constexpr int title = 2148;
    struct TInput { int layer = 14; bool withZ = false; } input;
    if (!EditSettings(input, title, {{1423, &TInput::layer, Row::Layer()}, {2149, &TInput::withZ}})) return;
    TVectorArray points;
    WithOpenMachine(machine, [&] {
        points = CollectPoints(machine, GetProgramText(title), input.withZ);
        const TDespiteMachineError despite;
        MachineLift(machine);
        OfferParking(machine);
    });
    StoreMachineRecord(machine);
    if (points.empty()) return;
    TakeUndoSnapshot();
    AppendVectorFile(LayerFileName(input.layer), points);
    UpdateLayerCount(input.layer);
}

void RunFurtherSettingsPanel(TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int xyzInput = 2148;
    constexpr void (*laterTabs[])(TMachineRecord&) = {EditDirectOutputOptions, EditPreviewOptions, EditDriverOptions, RunXyzInput};
    std::vector captions{968, 969, 970, 971};
    if (machine.MachineType == TypeLangMcg) captions.push_back(xyzInput);
    RunMachinePanel(1258, captions, [&](int tab) { tab == 0 ? EditClampingDevices(machine, job) : laterTabs[tab - 1](machine); });
}
