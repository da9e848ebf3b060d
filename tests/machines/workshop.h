// A machine of one type, set up and connected, the screen beside it, and small jobs for it. The work's surface lies at
// Z 10 of the machine, and the jobs' zero at 100, 80.
#pragma once
#include <cmath>
#include <iomanip>
#include <sstream>

#include "machines/machine_interface.h"
#include "machines/output/output_menu.h"
#include "machines/simulated_machine.h"
#include "services/whole_files.h"
#include "store/path_header.h"
#include "support/main_screen.h"
#include "support/menus.h"

constexpr double Surface = 10;

inline TMachineRecord MachineOfType(TMachineType type)
{
    TMachineRecord machine;
    SetMachineType(machine, type);
    machine.AxisLetters = {'X', 'Y', 'Z', 'A'};
    machine.ParkX = 5;
    machine.ParkY = 7;
    CurrentDevice(machine) = {100, 80, float(Surface) + (ProgramControlsZ(machine) ? ToolLength(machine, 1) : 0)};
    return machine;
}

inline TToolRecord Cutter(int number = 1, float depth = 0.5f)
{
    return {.FrText = "cutter", .FEt = depth, .FrS = 0.1f, .VXY = 1.2f, .EVZ = 0.6f, .Spd = 12000, .WSt = uint16_t(number)};
}

struct TTestPath {
    TToolRecord tool;
    TVectorArray records;
};

inline TVectorArray PathRecords(const std::vector<TTestPath>& paths)
{
    TVectorArray records;
    for (const auto& path : paths) {
        const size_t start = StartPathHeader(records, 0, path.tool, 0);
        records.insert(records.end(), path.records.begin(), path.records.end());
        FinishPathHeader(records, start);
    }
    return records;
}
inline TOutputJob JobOf(const std::vector<TTestPath>& paths) { return BuildOutputJob(PathRecords(paths)); }
inline TVectorArray Stroke(float x1, float y1, float x2, float y2) { return {{KindContour, x1, y1}, {KindPoint, x2, y2}}; }

inline std::string Text(TSpot spot)
{
    std::ostringstream text;
    for (const double value : {spot.x, spot.y, spot.z}) text << (text.tellp() > 0 ? " " : "") << std::round(value * 100) / 100 + 0.0;
    return text.str();
}

inline void LetItSettle()                     // a button is up again, and what was typed has been taken
{
    for (int turn = 0; turn < 5; turn++) Script::Call([] {});
}

inline void ChooseAndSettle(int entry)
{
    ChooseEntry(entry);
    LetItSettle();
}

struct TWorkshop : TMainScreen {
    TMachineRecord machine;
    TSimulatedMachine far;

    explicit TWorkshop(const TMachineRecord& settings) : machine(settings), far(settings)
    {
        SoundMode = 3;
        WriteWholeFile("VHF.DEV", "IN; {reset} PA 0,0;\r\n");
    }
    explicit TWorkshop(TMachineType type = TypeLangMcg) : TWorkshop(MachineOfType(type)) {}

    bool Mill(const TOutputJob& job, const TOutputStart& start = {})
    {
        const bool finished = StartDirectOutput(machine, job, start, ToMachine);
        far.Settle();
        CHECK(Script::Done());
        return finished;
    }

    // The user loses patience while the machine is busy with the answer to its question of this number.
    void StopAtQuestion(int number)
    {
        far.afterQuestion = [this, number]() mutable {
            far.lateBy = --number == 0 ? 1000 : 3;
            if (number == 0) PushKey(27);
        };
        Script::PressButton("Ja");
    }
    void CheckLeftSafe()
    {
        far.Settle();
        CHECK(Script::Done());
        CHECK(far.at.z == 0);
        CHECK((!far.spindle && !far.flapOpen && !far.colletOpen));
        CHECK(far.received.ends_with(machine.MachineType == TypeLangMcg ? "T" : "STOP"));
        CHECK(!ComPortIsOpen());
    }

    static bool Cuts(const TSeenMove& move, double surface = Surface)
    {
        return std::max(move.from.z, move.to.z) > surface + 0.002 && std::hypot(move.to.x - move.from.x, move.to.y - move.from.y) > 1e-6;
    }
    // Every sideways move in the work, as "from > to > to; from > to".
    std::string Grooves(double surface = Surface) const
    {
        std::string text, end;
        for (const auto& move : far.moves) {
            if (!Cuts(move, surface)) continue;
            CHECK(move.spindle);
            if (Text(move.from) != end) text += (text.empty() ? "" : "; ") + Text(move.from);
            text += " > " + (end = Text(move.to));
        }
        return text;
    }
};
