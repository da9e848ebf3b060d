#include "post/control_programs.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "platform/character_set.h"
#include "post/dialects.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/forms/file_dialog.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

namespace {

using S = TDinIsoSettings;
using TPath = TText<255> S::*;

enum TMenuExtras { NoExtras, RapidSpeedLine, ClearPathsLine };

// What one control program needs to know; its menu shows it.
struct TControlProgram {
    std::string_view title;
    std::string_view dataExtension;
    TPath program = nullptr;                   // its executable, when it is started
    TPath ownData = nullptr;                  // the data file that it always reads
    TMenuExtras extras = NoExtras;
    std::string_view firstData = "";          // proposed while there is none
};
constexpr TControlProgram Editask{"isel - ncp - Export", ".NCP", &S::EditaskProgram, nullptr, RapidSpeedLine};
constexpr TControlProgram GPilote{"GPilote - Export", ".ISO", &S::GPiloteProgram};
constexpr TControlProgram IselRemote{"isel - REMOTE - Export", ".NCP", &S::IselRemoteProgram};
constexpr TControlProgram WinPcNc{"WinPC-NC - Export", ".TMP", &S::WinPcNcProgram, nullptr, ClearPathsLine};
constexpr TControlProgram Kinetic{"KinetiC-NC - Export", ".DIN", nullptr, &S::KineticDataFile};
constexpr TControlProgram Mach3{"Mach3 - Export", ".TAP", nullptr, &S::Mach3DataFile};
constexpr TControlProgram GieTecDxf{"Gie-Tec Laser - Export (DXF)", ".DXF", &S::GieTecProgram, nullptr, NoExtras, "export.DXF"};
constexpr TControlProgram GieTecHpgl{"Gie-Tec Laser - Export (HPGL)", ".PLT", &S::GieTecProgram, nullptr, NoExtras, "export.PLT"};

struct TTarget {
    std::string_view name;
    int type;                                  // ControlProgramType
    const TControlProgram* program = nullptr;
};
constexpr TTarget Targets[] = {                // of the hand-off
    {"Auto - Export", 0},
    {"isel - Editask", 1, &Editask},
    {"Charlyrobot GPilote", 2, &GPilote},
    {"isel - REMOTE", 3, &IselRemote},
    {"WinPC-NC + DIN/ISO", 4, &WinPcNc},
    {"WinPC-NC + HPGL", 5, &WinPcNc},
    {"Kinetic_NC", 6, &Kinetic},
    {"Mach3", 7, &Mach3},
    {"Gie-Tec Laser DXF", 8, &GieTecDxf},
    {"Gie-Tec Laser HPGL", 9, &GieTecHpgl},
};
constexpr TTarget Programs[] = {               // of the output commands
    {"KinetiC-NC", 6, &Kinetic},
    {"WinPC-NC + DIN/ISO", 4, &WinPcNc},
    {"WinPC-NC + HPGL", 5, &WinPcNc},
    {"WinPC-NC + EPS", 8, &WinPcNc},
    {"Mach3", 7, &Mach3},
};

TPopupMenuRecord MenuAtCursor(std::string_view title)
{
    return {.X = CursorX, .Y = CursorY - 32, .Title = std::string(title)};
}

constexpr int Found = 17, Missing = 19;        // states of an entry

// A path that is there stands alone, one that isn't behind its caption.
TPopupMenuEntry PathEntry(std::string_view caption, const TText<255>& path, bool there)
{
    const auto shown = ShownPath(path.str());
    return there ? TPopupMenuEntry{"\x88" + shown, "", Found} : TPopupMenuEntry{std::string(caption) + shown, "", Missing};
}

TPopupMenuEntry DataEntry(const TControlProgram& program, const TText<255>& path)
{
    if (&program != &Mach3) return PathEntry("Data: ", path, FolderThere(path));
    auto entry = PathEntry("Data: ", path, false);       // always behind its caption
    entry.State = Found;
    return entry;
}

// --- the menu of one control program -------------------------------------------------------------

void ChooseExecutable(TText<255>& path)
{
    const auto chosen = RunFileDialog(ExtractFileFolder(path), ".*", 0, OpenExisting);       // programs have any name here
    if (!chosen.empty() && FileThere(chosen)) path = chosen;
}

void ChooseDataFile(const TControlProgram& program, TDinIsoSettings& settings)
{
    const auto current = settings.StoredOutputFile.empty() ? std::string(program.firstData) : settings.StoredOutputFile.str();
    const auto chosen = RunFileDialog(program.firstData.empty() ? ExtractFileFolder(current) : current, program.dataExtension, 0, SaveAs);
    if (chosen.empty()) return;
    settings.StoredOutputFile = chosen;
    if (program.ownData) settings.*program.ownData = chosen;
}

void AskRapidSpeed(TDinIsoSettings& settings)
{
    float speed = settings.RapidSpeed;
    const auto title = GetProgramText(3005, -8) + " m/min";
    if (RunSpinBox(title, CursorX / 8, CursorY / 16 - 2, true, speed, 0.1f, 20, 0.5f, 3) != LeaveCancel) settings.RapidSpeed = speed;
}

void EditControlProgram(const TControlProgram& program)
{
    auto settings = ReadDinIsoSettings();
    if (&program == &WinPcNc && FileThere(settings.WinPcNcProgram)) {    // it reads this file beside itself
        settings.StoredOutputFile = ExtractFileFolder(settings.WinPcNcProgram) + "WINPCNC.TMP";
        StoreDinIsoSettings(settings);
    }
    auto menu = MenuAtCursor(program.title);
    for (;;) {
        if (program.ownData) settings.StoredOutputFile = settings.*program.ownData;
        enum { DataLine, ProgramLine, ExtraLine };
        std::vector<int> lines;
        menu.Entries.clear();
        const auto add = [&](int line, TPopupMenuEntry entry) { lines.push_back(line), menu.Entries.push_back(std::move(entry)); };
        if (program.program) add(ProgramLine, PathEntry("Program: ", settings.*program.program, FileThere(settings.*program.program)));
        add(DataLine, DataEntry(program, settings.StoredOutputFile));
        if (program.extras == RapidSpeedLine) add(ExtraLine, {GetProgramText(3005, -8) + " = " + RealToText(0, 3, settings.RapidSpeed) + " m/min"});
        if (program.extras == ClearPathsLine) add(ExtraLine, {GetProgramText(5360)});

        const int chosen = ShowPopupMenu(menu);
        if (chosen < 1) return;
        const int line = lines[chosen - 1];
        if (line == DataLine) ChooseDataFile(program, settings);
        else if (line == ProgramLine) ChooseExecutable(settings.*program.program);
        else if (program.extras == RapidSpeedLine) AskRapidSpeed(settings);
        else settings.WinPcNcProgram = settings.StoredOutputFile = "";
        StoreDinIsoSettings(settings);
    }
}

void EditHandOffParameters()
{
    const auto position = Row::Number(-9999.999f, 9999.999f);
    auto settings = ReadDinIsoSettings();
    const THelpAbout help(3107);
    const bool accepted = EditSettings(settings, 1864, {
        {6432, &S::StartX, position},
        {229, &S::StartY, position},
        {222, &S::CylinderDiameter, position},
        {573, &S::CoolantOn, Row::YesNo()},
        {220, &S::EndPositionX, position},
        {221, &S::EndPositionY, position},
        {227, &S::SafeHeight, position},
    });
    if (accepted) StoreDinIsoSettings(settings);
}

template <size_t Count>
TPopupMenuRecord TargetMenu(const TTarget (&targets)[Count])
{
    constexpr int normal = 1, marked = 2;
    const int type = ReadDinIsoSettings().ControlProgramType;
    auto menu = MenuAtCursor(GetProgramText(3116));
    for (const auto& target : targets) menu.Entries.push_back({std::string(target.name), "", target.type == type ? marked : normal});
    return menu;
}

void TakeTarget(const TTarget& target)
{
    auto settings = ReadDinIsoSettings();
    settings.ControlProgramType = uint16_t(target.type);
    StoreDinIsoSettings(settings);
    if (target.program) EditControlProgram(*target.program);
}

}  // namespace

void ChooseHandOffTarget()
{
    auto menu = TargetMenu(Targets);
    if (const int chosen = ShowPopupMenu(menu); chosen > 0) TakeTarget(Targets[chosen - 1]);
}

void ChooseControlProgram()
{
    auto menu = TargetMenu(Programs);
    menu.Entries.push_back({GetProgramText(1864)});
    const int chosen = ShowPopupMenu(menu);
    if (chosen > int(std::size(Programs))) EditHandOffParameters();
    else if (chosen > 0) TakeTarget(Programs[chosen - 1]);
}

bool ControlProgramSelected()
{
    const int type = ReadDinIsoSettings().ControlProgramType;
    return type >= 4 && type <= 8;
}

bool ControlProgramMissing()
{
    const auto settings = ReadDinIsoSettings();
    const bool onlyReadsAFile = settings.ControlProgramType == 6 || settings.ControlProgramType == 7;
    if (onlyReadsAFile) return false;
    if (!settings.WinPcNcProgram.empty() && !settings.StoredOutputFile.empty() && FileThere(settings.WinPcNcProgram)) return false;
    InfoBox(TextLines({3117, 3908, 3909}));
    return true;
}
