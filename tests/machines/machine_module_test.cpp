// The whole program: a drawing goes to the machine, and the user comes back to it.
#include "machines/workshop.h"
#include "program/user.h"
#include "services/vector_arrays.h"

TEST_CASE("a drawing is milled from the machine's module, once, whatever is clicked afterwards")
{
    const auto paths = PathRecords({{Cutter(), Stroke(10, 10, 30, 20)}});
    WriteVectorFile("Layer0.TMP", paths);
    const TProgramUser user;
    StoreMachineRecord(MachineOfType(TypeLangMcg));
    TSimulatedMachine far(ReadMachineRecord());
    user.choose(OutputToMachine);
    Script::PressKey(Key::F1);                // the layers
    user.choose(RunOnScreen);                 // the preview
    Script::Call([&] { far.Settle(); CHECK(far.received == ""); });
    user.choose(StartMachine);
    LetItSettle();
    Script::Click(500, 500);
    LetItSettle();
    user.choose(BackToDrawing);
    Script::Call([] { CHECK((ActiveModule == ModuleMain && MainScreenActive)); });
    user.run();

    far.Settle();
    CHECK(std::ranges::count_if(far.moves, [](const auto& move) { return TWorkshop::Cuts(move); }) == 1);
    CHECK(Text(far.at) == "5 7 0");
    CHECK(ReadVectorFile("Layer0.TMP").size() == paths.size());
}

TEST_CASE("a machine that is chosen in the module comes with what its type has, and the former one as it was")
{
    WriteVectorFile("Layer0.TMP", PathRecords({{Cutter(), Stroke(10, 10, 30, 20)}}));
    const TProgramUser user;
    const auto choose = [&](int entry) {
        Script::MoveMouse(300, 300);
        LetItSettle();
        user.choose(MachineTypes);
        LetItSettle();
        ChooseAndSettle(entry);
    };
    user.choose(OutputToMachine);
    Script::PressKey(Key::F1);
    choose(5);
    Script::Call([] {
        const auto machine = ReadMachineRecord();
        CHECK((machine.MachineType == TypeRoland2D && machine.TravelX == 305 && machine.PortSettings.Baud == 9600));
    });
    choose(2);
    user.choose(BackToDrawing);
    user.run();
    const auto machine = ReadMachineRecord();
    CHECK((machine.MachineType == TypeLangMcg && machine.TravelX == 480 && machine.MaxSpindleSpeed == 60000));
}
