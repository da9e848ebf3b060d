#include "machines/machine_dialogs.h"

#include <map>

#include "formats/exported.h"
#include "machines/drivers/vhf_cnc750.h"
#include "machines/machine_rows.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/popup_menu.h"

namespace {

using M = TMachineRecord;
constexpr int MachineParameters = 1256;

std::map<uint8_t, TMachineRecord> OtherTypes;         // as they were left since the program has started

// --- resolutions ---

struct TDrive { std::string name; double step; };

std::vector<TDrive> DrivesOf(const TMachineRecord& machine)
{
    constexpr int stepsText = 5942, firstMotorText = 5946;
    std::vector<TDrive> drives;
    if (machine.MachineType == TypeKuhlmann) {
        for (int text = firstMotorText; const double steps : {200.0, 250.0, 204.8, 125.0}) drives.push_back({GetProgramText(text++), 1 / steps});
        return drives;
    }
    for (const int pitch : {5, 8, 10, 25})
        for (const int steps : {6400, 3200})
            drives.push_back({std::to_string(pitch) + " mm / " + std::to_string(steps) + ' ' + GetProgramText(stepsText), double(pitch) / steps});
    return drives;
}

TPopupMenuRecord CentredMenu(std::string title) { return {.X = ScreenMaxX / 2 - 60, .Y = ScreenMaxY / 2 - 64, .Title = std::move(title), .Chosen = 1}; }

std::optional<float> ChooseAxisResolution(const TMachineRecord& machine)
{
    constexpr int title = 2523;
    if (IsOneOf(machine, {TypeMimaki, TypeGravograph, TypeRoland3D, TypeRoland2D})) return 0.01f;
    if (machine.MachineType == TypeVhf) return 0.001f;
    if (!IsOneOf(machine, {TypeLangMcg, TypeKuhlmann})) return std::nullopt;
    const auto drives = DrivesOf(machine);
    auto menu = CentredMenu(GetProgramText(title));
    for (const auto& drive : drives) menu.Entries.push_back({drive.name});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? std::optional(float(drives[chosen - 1].step)) : std::nullopt;
}

// --- axis letters ---

constexpr std::string_view Letters = "XxYyZzAa";

TMachineRow LetterRow(int caption, size_t axis)
{
    return NestedRow(caption, Row::Choice({"+X", "-X", "+Y", "-Y", "+Z", "-Z", "+A", "-A"}, 4),
                     [=](const M& m) { return float(std::min(Letters.find(m.AxisLetters[axis]), Letters.size() - 1) + 1); },
                     [=](M& m, float choice) { m.AxisLetters[axis] = Letters[size_t(choice) - 1]; });
}

bool NamesEachAxisOnce(const TMachineRecord& machine, size_t axes)
{
    std::string named;
    for (size_t i = 0; i < axes; i++) named += UpperCaseGerman({&machine.AxisLetters[i], 1});
    return std::ranges::is_permutation(named, std::string_view("XYZA", axes));
}

// --- files ---

void OpenMachineFile(TMachineRecord& machine)
{
    const auto file = RunFileDialog(GetParam(OutputFolderBlock).str(), ".PAM", 0, OpenExisting);
    if (file.empty()) return;
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(file)));
    LoadMachineFile(machine, file);
}

// New settings, loaded ones or the factory's, move no machine and change no tool.
void TakeOverSettings(TMachineRecord& machine, TMachineRecord settings)
{
    settings.LastMachineX = machine.LastMachineX;
    settings.LastMachineY = machine.LastMachineY;
    if (settings.SpindleTool != machine.SpindleTool) ForgetSpindleTool(settings);
    PresetFileMachine(settings);
    StoreMachineRecord(machine = settings);
}

void SaveMachineFile(const TMachineRecord& machine)
{
    std::string bytes;
    AddBytes(bytes, machine);
    if (const auto file = AskExportFile(".PAM"); !file.empty()) WriteExportFile(file, bytes);
}

void SetMachineDefaults(TMachineRecord& machine)
{
    constexpr int reallyDelete = 1019;
    if (!AskYesNo(TextLines({MachineParameters, reallyDelete}))) return;
    OtherTypes.clear();
    TakeOverSettings(machine, {});
}

void EditOutputBits(TMachineRecord& machine)
{
    constexpr int invalid = 1610, bits = 15;
    auto edited = machine;
    if (!EditSettings(edited, 2528, {{2525, &M::OutputBits, Row::Text(bits)}})) return;
    if (edited.OutputBits.size() == bits) StoreMachineRecord(machine = edited);
    else InfoBox(GetProgramText(invalid));
}

void RunMachineParameterFileMenu(TMachineRecord& machine)
{
    constexpr int parameters = 1456, open = 1681, save = 739, clear = 134;
    const auto entry = [](int verb) { return GetProgramText(parameters) + ' ' + GetProgramText(verb); };
    auto menu = CentredMenu(GetProgramText(open) + '/' + GetProgramText(save));
    menu.Entries = {{entry(open), "OEFFNEN"}, {entry(save), "SpeichUnter"}, {entry(clear), "LOESCHEN"}};
    if (machine.MachineType == TypeVhf) menu.Entries.push_back({"vhf-" + GetProgramText(parameters) + " INI", "AnwendungsDaten"});
    if (machine.MachineType == TypeKuhlmann) menu.Entries.push_back({GetProgramText(2528), "Parameter"});
    switch (ShowPopupMenu(menu)) {
    case 1: return OpenMachineFile(machine);
    case 2: return SaveMachineFile(machine);
    case 3: return SetMachineDefaults(machine);
    case 4: return machine.MachineType == TypeVhf ? RequestVhfInit() : EditOutputBits(machine);
    }
}

}  // namespace

void EditGeneralMachineValues(TMachineRecord& machine)
{
    const bool controlledLengths = machine.ToolLengthControl > 0;
    const auto rows = RowsOfType(machine, {
        {{857, &M::SpindleSpeedOutput, Row::Whole(0, 100)}, On({TypeMimaki, TypeLangMcg, TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 858, &M::RapidSpeed, Row::Number(0.1f, 999.999f)), On({TypeMimaki, TypeLangMcg, TypeKuhlmann, TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 859, &M::MaxFeed, Row::Number(0.1f, 999.999f))},
        {{860, &M::McgStartValue, Row::Whole(1, 99)}, On({TypeLangMcg, TypePcNc, TypeIselCpm})},
        {{861, &M::StepsPerTurn, Row::Whole(200, 32767)}, On({TypeLangMcg, TypePcNc, TypeIselCpm})},
        {{862, &M::MaxSpindleSpeed, Row::Whole(100, 999999)}, NotOn({TypeMimaki, TypeNone, TypeDinIso})},
        {{863, &M::MinSpindleSpeed, Row::Whole(0, 999999)}, NotOn({TypeMimaki, TypeNone, TypeDinIso})},
        {{2595, &M::SendLwAfterSpindleOn}, On({TypeKuhlmann, TypePcNc, TypeIselCpm})},
        {{864, &M::ReferenceAtEveryOpen}, On({TypePcNc, TypeIselCpm})},
        {{865, &M::ProbeInputFitted}, On({TypeLangMcg, TypePcNc, TypeIselCpm})},
        {{866, &M::UseZOffset}, NotOn({TypeRoland2D})},
        {LengthRow(machine, 867, &M::ZOffset, Row::Number(0.001f, 99.999f)), NotOn({TypeRoland2D})},
        {{2043, &M::PositionRefreshMs, Row::Whole(100, 2000)}, On({TypeMimaki, TypePcNc, TypeIselCpm})},
        {{1994, &M::ToolLengthControl, Row::Whole(0, 100)}, NotOn({TypeNone, TypeDinIso, TypeGravograph, TypeRoland3D, TypeRoland2D})},
        {{3004, &M::MinimumMove, Row::Number(0.001f, 0.5f)}, On({TypeVhf, TypePcNc, TypeIselCpm, TypeGravograph, TypeRoland3D})},
    });
    if (!EditMachine(machine, 868, rows) || !controlledLengths || machine.ToolLengthControl > 0) return;
    machine.ToolLengthMode = LengthFromTable;
    machine.ToolMagazine = 'N';
    const float length = ProgramControlsZ(machine) ? ToolLength(machine, machine.SpindleTool) : 0;        // the zero points are still right for this tool
    for (auto& device : machine.ClampingDevices) device.Z = std::max(device.Z - length, 0.0f);
    SetAllToolLengths(machine, 0);
    StoreMachineRecord(machine);
}

void EditAxisValues(TMachineRecord& machine)
{
    constexpr int usualValues = 4607;
    constexpr struct { int caption; float M::* field; } resolutions[] = {
        {873, &M::ResolutionX}, {874, &M::ResolutionY}, {875, &M::ResolutionZ}, {876, &M::ResolutionA},
    };
    const auto travel = Row::Number(10, LongestLength), step = Row::Number(0.000001f, 0.999f, 8, 10);
    const auto rows = RowsOfType(machine, {
        {LengthRow(machine, 869, &M::TravelX, travel)},
        {LengthRow(machine, 870, &M::TravelY, travel)},
        {LengthRow(machine, 871, &M::TravelZ, travel), NotOn({TypeRoland2D})},
        {{872, &M::TravelA, travel}, On({TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 873, &M::ResolutionX, step), NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 874, &M::ResolutionY, step), NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 875, &M::ResolutionZ, step), NotOn({TypeNone, TypeDinIso, TypeRoland2D})},
        {{876, &M::ResolutionA, Row::Number(0.001f, 999.999f, 6, 10)}, On({TypePcNc, TypeIselCpm})},
        {{2524, &M::CheckTravelLimits}},
    });
    TParamDialogOptions options;
    if (ProgramControlsZ(machine)) options.Buttons = {{GetProgramText(usualValues), "Parameter", LeaveMiddle}};

    auto edited = machine;
    auto result = EditSettings(edited, 877, rows, options);
    for (; result.Code == LeaveMiddle; result = EditSettings(edited, 877, rows, options)) {
        const auto isAxis = [&](const auto& resolution) { return result.Item > 0 && result.Item == LineOf(rows, resolution.caption); };
        const bool ofOne = std::ranges::any_of(resolutions, isAxis);           // on any other line: all three
        const auto chosen = ChooseAxisResolution(edited);
        for (const auto& resolution : resolutions)
            if (chosen && (ofOne ? isAxis(resolution) : resolution.field != &M::ResolutionA)) SetFieldOf(edited, resolution.field, *chosen);
    }
    if (result) StoreMachineRecord(machine = edited);
}

void EditParkPosition(TMachineRecord& machine)
{
    constexpr int title = 884, parkZ = 881, parkA = 882;
    const auto rows = RowsOfType(machine, {
        {{878, &M::ParkAtEnd}},
        {LengthRow(machine, 879, &M::ParkX)},
        {LengthRow(machine, 880, &M::ParkY)},
        {LengthRow(machine, parkZ, &M::ParkZ), On({TypeNone, TypeLangMcg, TypeDinIso, TypePcNc, TypeIselCpm})},
        {{parkA, &M::ParkA, Row::Number(0, 360.999f)}, On({TypePcNc, TypeIselCpm})},
        {LengthRow(machine, 883, &M::ParkSpareValue, Row::Number(0, 999.999f)), On({TypePcNc, TypeIselCpm})},
    });
    const int axes = AxesXY | (LineOf(rows, parkZ) ? AxisZ : 0) | (LineOf(rows, parkA) ? AxisA : 0);
    const auto result = EditSettings(machine, title, rows, {.Buttons = TeachButtonIfAble(machine)});
    if (!result) return;

    TJogPosition park{machine.ParkX, machine.ParkY, axes & AxisZ ? machine.ParkZ : 0, axes & AxisA ? machine.ParkA : 0};
    if (result.Code == LeaveMiddle && CanTeachSettings(machine)) {
        const TJogOptions options{.Title = GetProgramText(title), .Axes = axes, .Extra = JoystickIfFitted(machine)};
        park = MoveToEnteredPosition(machine, park, options, {.NeedsCurrentTool = true}).value_or(park);
    }
    machine.ParkX = park.x;
    machine.ParkY = park.y;
    machine.ParkZ = park.z;
    machine.ParkA = park.a;
    StoreMachineRecord(machine);
}

void EditAxisLetters(TMachineRecord& machine)
{
    constexpr int invalid = 3049;
    const size_t axes = IsOneOf(machine, {TypeMimaki, TypeRoland2D}) ? 2 : IsOneOf(machine, {TypePcNc, TypeIselCpm}) ? 4 : 3;
    TMachineRows rows{LetterRow(722, 0), LetterRow(723, 1), LetterRow(724, 2), LetterRow(885, 3)};
    rows.erase(rows.begin() + axes, rows.end());
    for (auto edited = machine; EditSettings(edited, 721, rows); InfoBox(GetProgramText(invalid)))
        if (NamesEachAxisOnce(edited, axes)) return StoreMachineRecord(machine = edited);
}

void EditPortSettings(TMachineRecord& machine)
{
    constexpr int highestPort = 99;
    constexpr std::string_view parities = "ENO";
    if (IsOneOf(machine, {TypeNone, TypeDinIso})) return;
    struct TEditedLine : TSerialPortSettings { int ParityChoice; };
    using T = TEditedLine;
    T line{LineSettings(machine), 0};
    line.ParityChoice = int(std::min(parities.find(line.Parity), parities.size() - 1)) + 1;
    const bool freeFrame = machine.MachineType == TypeMimaki, freeBaud = !IsOneOf(machine, {TypeKuhlmann, TypePcNc});
    const bool accepted = EditSettings(line, 891, {
        {143, &T::Port, Row::Whole(CanWriteControlFile(machine) ? 0 : 1, highestPort)},
        {886, &T::Baud, Row::Whole(1200, 57600), {}, freeBaud},
        {887, &T::ParityChoice, Row::Choice({"E", "N", "O"}), {}, freeFrame},
        {888, &T::StopBits, Row::Whole(1, 2), {}, freeFrame},
        {889, &T::DataBits, Row::Whole(7, 8), {}, freeFrame},
        {890, &T::Handshake, Row::Choice({"RTS/CTS", "DTR/DSR", "XON/XOFF"}), {}, freeFrame},
        {1077, &T::Delay, Row::Whole(0, 255)},
    });
    if (!accepted) return;
    line.Parity = parities[line.ParityChoice - 1];
    machine.PortSettings = line;
    StoreMachineRecord(machine);
}

bool LoadMachineFile(TMachineRecord& machine, std::string_view file)
{
    constexpr int error = 2955, notLoaded = 2463;
    const auto bytes = FileByteSize(file) == sizeof machine ? ReadWholeFile(file) : "";
    TMachineRecord loaded;
    if (bytes.size() == sizeof loaded) std::memcpy(static_cast<void*>(&loaded), bytes.data(), sizeof loaded);
    if (bytes.size() != sizeof loaded || !IsSoundMachineRecord(loaded)) {
        InfoBox(TextLines({error, MachineParameters, notLoaded}));
        return false;
    }
    UpgradeMachineRecord(loaded);
    const auto name = SplitFileName(loaded.OutputFileName);   // it is overwritten without a question
    loaded.OutputFileName = name.base.empty() ? M{}.OutputFileName.str() : name.base + name.extension;
    TakeOverSettings(machine, loaded);
    return true;
}

void ChangeMachineType(TMachineRecord& machine, TMachineType type)
{
    OtherTypes[machine.MachineType] = machine;
    if (OtherTypes.contains(type)) return StoreMachineRecord(machine = OtherTypes[type]);
    if (type == TypeVhf && ChangesToolsItself(machine)) SetAllToolLengths(machine, 1);
    SetMachineType(machine, type);
    StoreMachineRecord(machine);
}

void RunMachineParameterPanel(TMachineRecord& machine)
{
    constexpr void (*tabs[])(TMachineRecord&) = {
        EditGeneralMachineValues, EditAxisValues, EditParkPosition, EditAxisLetters, EditPortSettings, RunMachineParameterFileMenu,
    };
    RunMachinePanel(MachineParameters, {959, 960, 961, 962, 963, 692}, [&](int tab) { tabs[tab](machine); });
}
