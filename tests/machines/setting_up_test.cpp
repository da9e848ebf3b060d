// The user at the machine before a job: dialogs, files of settings, moving by hand, changing a tool.
#include "formats/exported.h"
#include "machines/jogging.h"
#include "machines/machine_dialogs.h"
#include "machines/machine_settings.h"
#include "machines/output/tool_change.h"
#include "machines/probing/probing_menu.h"
#include "machines/probing/tool_probing.h"
#include "machines/tool_measuring.h"
#include "machines/workshop.h"
#include "services/vector_arrays.h"

namespace {

constexpr std::string_view Esc = "\x1B";

void Accept() { Script::PressKey(Key::F1); }
void MoveThere() { Script::PressKey(Key::F2); }

std::optional<TJogPosition> Jog(TWorkshop& shop, TJogPosition start, TJogExtra extra = JogPlain)
{
    const auto reached = MoveToEnteredPosition(shop.machine, start, {.Title = "Jog", .Axes = AxesXYZ, .Extra = extra}, {.AsksToPark = false});
    shop.far.Settle();
    CHECK(Script::Done());
    CHECK(!ComPortIsOpen());
    return reached;
}

std::string Text(const std::optional<TJogPosition>& at) { return at ? ::Text({at->x, at->y, at->z}) : "none"; }

std::string BytesOf(const TMachineRecord& machine)
{
    std::string bytes;
    AddBytes(bytes, machine);
    return bytes;
}

}  // namespace

TEST_CASE("jogging moves by steps within the travel, and gives the axes that were stored")
{
    const struct { TJogPosition start; char letterOfX; const char *keys, *stored, *lastStop; } cases[] = {
        {{10, 10}, 'X', "669xye", "16 12 0", "16 12 0"},
        {{10, 10}, 'x', "6+6xe", "3 10 0", "3 10 0"},
        {{479, 1}, 'X', "33xye", "480 0 0", "480 0 0"},
        {{10, 10}, 'X', "6\t-222ze", "10 10 3", "12 10 0"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.keys);
        TWorkshop shop;
        shop.machine.AxisLetters[0] = c.letterOfX;
        Script::PressKeys(c.keys);
        CHECK(Text(Jog(shop, c.start)) == c.stored);
        CHECK(Text(shop.far.at) == c.lastStop);
    }
}

TEST_CASE("the keys Y, J and Enter don't press the button under the pointer, as a click does")
{
    TWorkshop shop;
    Script::Click(ScreenMaxX - 352 + 140, TopBarHeight + 270);
    LetItSettle();
    Script::PressKeys("yjyx\r");
    CHECK(Text(Jog(shop, {10, 10})) == "12 10 0");
}

TEST_CASE("jogging that is cancelled lifts the tool, and one that goes on after Esc counts")
{
    TWorkshop shop;
    Script::PressKeys("\t22z");
    Script::PressKeys(Esc);
    Script::PressButton("Ja");
    CHECK(!Jog(shop, {10, 10}));
    CHECK(Text(shop.far.at) == "10 10 0");

    Script::PressKeys(Esc);
    Script::PressButton("Nein");
    Script::PressKeys("6xe");
    CHECK(Text(Jog(shop, {10, 10})) == "12 10 0");
    CHECK(ErrorCode == 0);
}

TEST_CASE("a position that the machine never reached can't be confirmed")
{
    TWorkshop shop;
    Script::Call([&] { shop.far.Unplug(); });
    Script::PressKeys("6");
    Script::PressButton("OK");
    CHECK(!Jog(shop, {10, 10}));
}

TEST_CASE("jogging follows the machine's joystick")
{
    TWorkshop shop;
    Script::Click(ScreenMaxX - 352 + 170, TopBarHeight + 360);
    LetItSettle();
    Script::Call([&] { shop.far.at = {33.5, 44.25, 2}; });
    LetItSettle();
    Script::PressKeys("xyze");
    CHECK(Text(Jog(shop, {10, 10}, JogHolds)) == "33.5 44.25 2");
    CHECK(Text(shop.far.at) == "33.5 44.25 0");
}

TEST_CASE("a tool that a job has left just above the work rises before it goes to be set up")
{
    TWorkshop shop(TypeMimaki);
    shop.machine.ParkAtEnd = 'N', shop.machine.MeasurePointZ = 4;
    CHECK(shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
    shop.far.moves.clear();
    Script::PressKeys("6xe");
    CHECK(TeachMeasuringPoint(shop.machine, false, false));
    shop.far.Settle();
    CHECK(Text(shop.far.moves.front().to) == "109 80 0");
    CHECK(::Text({shop.machine.MeasurePointX, 0, shop.machine.MeasurePointZ}) == "2 0 4");
}

TEST_CASE("a job is cut from the zero point that the tool was driven to")
{
    for (const auto type : {TypeMimaki, TypeRoland3D, TypeGravograph, TypeVhf}) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.machine.SpindleTool = 2, shop.machine.ToolSlots[1].Length = 3;
        const auto job = JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}});
        MoveThere();
        Script::PressKeys("9xy\t++2ze");
        Script::PressButton("Nein");
        Accept();
        EditClampingDevices(shop.machine, job);
        shop.far.Settle();
        CHECK(!shop.far.spindle);
        shop.machine = ReadMachineRecord();
        if (type != TypeMimaki) shop.machine.SpindleTool = 1;             // these know the lengths themselves
        CHECK(shop.Mill(job));
        CHECK(shop.Grooves() == "102 82 10.5 > 111 82 10.5");
    }
}

TEST_CASE("no zero point is taught with a tool that isn't known")
{
    TWorkshop shop(TypeMimaki);
    shop.machine.SpindleTool = 0, shop.machine.ToolSlots[1].Length = 3;
    const auto job = JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}});
    MoveThere();
    Script::PressKeys("2\r");
    Script::PressButton("OK");                // it is in the spindle
    Script::PressKeys("9xy\t++2ze");
    Script::PressButton("Nein");
    Accept();
    EditClampingDevices(shop.machine, job);
    shop.far.Settle();
    CHECK(shop.Mill(job));
    CHECK(shop.Grooves() == "102 82 10.5 > 111 82 10.5");
}

TEST_CASE("each clamping device keeps what was typed for it, unless the dialog is cancelled")
{
    TWorkshop shop;
    const auto edit = [&](std::string_view answer) {
        Script::PressKeys("\r11\r");
        Script::PressKey(Key::PageDown);
        Script::PressKeys("22\r");
        Script::PressKey(Key::Up), Script::PressKey(Key::Up), Script::PressKey(Key::Up);
        Script::PressKeys("20\r33\r");
        Script::PressKeys(Esc);
        Script::PressButton(answer);
        if (answer == "Nein") Accept();
        EditClampingDevices(shop.machine, {});
        const auto m = ReadMachineRecord();
        return ::Text({m.ClampingDevices[0].X, m.ClampingDevices[1].Y, m.ClampingDevices[19].X}) + " of " + std::to_string(m.CurrentClampingDevice);
    };
    CHECK(edit("Ja") == "100 0 0 of 1");
    CHECK(edit("Nein") == "11 22 33 of 20");
}

TEST_CASE("the tables of lengths and slots reach the last tool, and Esc keeps them")
{
    TWorkshop shop;
    Script::PressKeys("2.5");
    for (int page = 0; page < 13; page++) Script::PressKey(Key::PageDown);
    Script::PressKeys("\r\r\r\r\r\r\r7");
    Script::PressKey(Key::Up);
    Script::PressKeys(Esc);
    EditToolLengthTable(shop.machine);
    Script::PressKeys("99\r12\r");
    MoveThere();
    Script::PressKeys("8ye");
    Script::PressButton("Nein");
    Script::PressKeys(Esc);
    EditToolSlotTable(shop.machine);
    const auto m = ReadMachineRecord();
    CHECK(::Text({ToolLength(m, 1), ToolLength(m, 92), ToolLength(m, 99)}) == "2.5 1 7");
    CHECK(::Text({m.ToolSlots[98].HolderX, m.ToolSlots[98].HolderY, m.ToolSlots[0].HolderX}) == "12 2 0");
}

TEST_CASE("after a change of tool by command no spindle runs")
{
    for (const auto type : {TypeMimaki, TypeLangMcg, TypeKuhlmann}) {
        TWorkshop shop(type);
        Script::PressKeys("4\r");
        if (type != TypeKuhlmann) Script::PressButton("OK");
        RunToolChange(shop.machine);
        shop.far.Settle();
        CHECK(+shop.machine.SpindleTool == 4);
        CHECK((shop.far.received.find("WZ 4\n") != std::string::npos) == (type == TypeKuhlmann));   // its controller asks for the tool
        CHECK(Text(shop.far.at) == "5 7 0");
        CHECK(!shop.far.spindle);
    }
}

TEST_CASE("an empty spindle opens its collet before it comes down on a tool")
{
    TWorkshop shop;
    shop.machine.ToolMagazine = 'J', shop.machine.SpindleTool = 0, shop.machine.ToolSlots[3] = {20, 200, 8, 20, 180};
    Script::PressKeys("4\r");
    RunToolChange(shop.machine);
    shop.far.Settle();
    REQUIRE(shop.far.colletSwitchedAt.size() == 2);
    CHECK(Text(shop.far.colletSwitchedAt[0]) == "20 180 0");
    CHECK(Text(shop.far.colletSwitchedAt[1]) == "20 200 8");
}

TEST_CASE("a measured Z counts from the machine's top, as one that was touched by hand")
{
    for (const auto type : {TypeLangMcg, TypeKuhlmann}) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.machine.MeasurePointX = 20, shop.machine.MeasurePointZ = 4;
        shop.far.touches = [](TSpot at) { return at.z >= 25.999; };
        std::optional<float> z;
        CHECK(WithOpenMachine(shop.machine, [&] { z = MachineMeasureZ(shop.machine); }));
        CHECK(z.value_or(0) == doctest::Approx(26).epsilon(0.001));
    }
    auto old = MachineOfType(TypeLangMcg);
    old.MeasuringVersion = 1, old.MeasurePointZ = 4, old.MeasureReferenceZ = 30, old.ToolLengthMode = LengthMeasured;
    StoreMachineRecord(old);
    CHECK(!MeasuringSurfaceFitsTool(ReadMachineRecord()));
}

TEST_CASE("the wizard sets up measuring from a tool of known length")
{
    TWorkshop shop;
    shop.machine.ToolLengthControl = 1, shop.machine.ToolLengthMode = LengthByHand;
    const auto then = [](std::string_view keys) {
        Accept();
        Script::PressKeys(keys);
    };
    then("");
    then("3\r20\r");                          // the tool
    then(""), then("");                       // by hand
    then(""), then("9xye");                   // lifting; the point
    then("\t2222ze"), then("");               // its surface
    then("6x\t2ze");                          // the device
    Script::PressButton("OK");
    RunToolProbingWizard(shop.machine);
    CHECK(Script::Done());
    const auto m = ReadMachineRecord();
    CHECK(::Text({m.MeasurePointX, m.MeasurePointY, m.MeasureReferenceZ}) == "2 2 28");
    CHECK(::Text({CurrentDevice(m).X, CurrentDevice(m).Y, CurrentDevice(m).Z}) == "102 80 22");
    CHECK((m.CurrentTool == 3 && m.SpindleTool == 3));
}

static TVectorArray PointsTaken(TMachineRecord& machine)     // when the scripted input is over
{
    Script::PressKeys(Esc);
    Script::PressButton("Ja");
    Script::PressButton("Nein");
    RunXyzInput(machine);
    return ReadVectorFile("Layer2.TMP");
}

TEST_CASE("points that the machine is driven to come into a layer, in the drawing's coordinates")
{
    TWorkshop shop;
    shop.machine.AxisLetters[1] = 'y', shop.machine.LastMachineX = 120, shop.machine.LastMachineY = 110;
    Script::PressKeys("2\r\r6xee");
    Script::PressButton("Ja");                // the same point again
    const auto points = PointsTaken(shop.machine);
    REQUIRE(points.size() == 2);
    CHECK(::Text({points[1].x, points[1].y, points[1].z}) == "22 -30 0");
    CHECK(!ComPortIsOpen());
}

TEST_CASE("a height that the tool is driven to counts from the zero point that it was taught with")
{
    TWorkshop shop;
    shop.machine.ToolSlots[0].Length = 3, CurrentDevice(shop.machine).Z = 13;
    Script::PressKeys("2\rj\r\t++2ze");
    const auto points = PointsTaken(shop.machine);
    REQUIRE(points.size() == 2);
    CHECK((points[1].kind == KindLine && points[1].z == 0));
}

TEST_CASE("dialogs show what a type has, and keep settings that don't go together out")
{
    TWorkshop shop(TypeRoland2D);
    auto& m = shop.machine;
    m.LengthUnitFactor = 2;
    Script::PressKeys("2\r14000\r5000\r");
    EditGeneralMachineValues(m);
    CHECK(::Text({m.MaxFeed, m.MaxSpindleSpeed, m.MinSpindleSpeed}) == "4 14000 5000");

    m = MachineOfType(TypeLangMcg);
    Script::PressKeys("\r\r\r");
    MoveThere();
    ChooseAndSettle(2);
    Accept();
    EditAxisValues(m);
    CHECK(+ReadMachineRecord().ResolutionX == 0.0015625f);
    CHECK(+ReadMachineRecord().ResolutionY == 0.01f);

    m.AxisLetters = {'X', 'x', 'Z', 'A'};
    Accept();
    Script::PressButton("OK");
    Script::PressKeys(Esc);
    EditAxisLetters(m);
    CHECK(ReadMachineRecord().AxisLetters[1] == 'Y');

    m.RepeatCount = 3, m.ArrayMode = 'J';
    Accept();
    Script::PressButton("OK");
    EditDirectOutputOptions(m);
    CHECK(ReadMachineRecord().ArrayMode == 'N');
    CHECK(Script::Done());
}

TEST_CASE("without tool lengths, the tool in the spindle cuts as deep as before")
{
    TWorkshop shop;
    shop.machine.ToolLengthControl = 1, shop.machine.SpindleTool = 2, shop.machine.ToolSlots[1].Length = 3;
    CurrentDevice(shop.machine).Z = float(Surface) + 3;
    const auto job = JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}});
    Script::PressKeys("\r\r\r\r\r\r\r\r\r\r0\r");
    EditGeneralMachineValues(shop.machine);
    CHECK(shop.machine.ToolLengthControl == 0);
    CHECK(+shop.machine.ToolSlots[1].Length == 0);
    CHECK(shop.Mill(job));
    CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5");
}

TEST_CASE("other settings change neither the tool in the spindle nor where the machine stands")
{
    const TMainScreen screen;
    TMachineRecord machine{.LastMachineX = 30, .SpindleTool = 5};
    WriteWholeFile("A.PAM", BytesOf({.LastMachineX = 7, .SpindleTool = 2}));
    CHECK(LoadMachineFile(machine, "A.PAM"));
    CHECK(+machine.LastMachineX == 30);
    CHECK(+machine.SpindleTool == UnknownTool);
}

TEST_CASE("factory settings are those of every machine type, also of one that was in use before")
{
    const TMainScreen screen;
    TMachineRecord machine;
    ChangeMachineType(machine, TypeRoland2D);
    machine.MaxFeed = 1;
    ChangeMachineType(machine, TypeLangMcg);
    Script::PressKeys(Esc);
    Script::Click(ScreenMaxX / 2 + 232, ScreenMaxY / 2 - 202);
    ChooseAndSettle(3);
    Script::PressButton("Ja");
    Script::PressKeys(Esc);
    RunMachineParameterPanel(machine);
    CHECK(Script::Done());
    ChangeMachineType(machine, TypeRoland2D);
    CHECK(+machine.MaxFeed == 3);
}

TEST_CASE("an engraver begins with its zero on the work, but for a fixture whose height was set")
{
    const TMainScreen screen;
    TMachineRecord machine;
    machine.ClampingDevices[1].Z = 7;
    ChangeMachineType(machine, TypeRoland3D);
    CHECK(+machine.ClampingDevices[0].Z == ToolLength(machine, 1));
    CHECK(+machine.ClampingDevices[1].Z == 7);
}

TEST_CASE("a file of settings is taken whole or not at all")
{
    const TMainScreen screen;
    TMachineRecord machine, longName;
    longName.ClampingDevices[3].Name.length = 200;
    const std::string damaged[] = {
        BytesOf({}).substr(1), BytesOf({}) + ' ', BytesOf({.ResolutionY = 0}), BytesOf({.LengthUnitFactor = -1}), BytesOf({.ParkX = NAN}),
        BytesOf({.CurrentTool = 100}), BytesOf({.CurrentClampingDevice = 0}), BytesOf(longName),
    };
    for (const auto& bytes : damaged) {
        WriteWholeFile("A.PAM", bytes);
        Script::PressButton("OK");
        CHECK(!LoadMachineFile(machine, "A.PAM"));
        CHECK(BytesOf(machine) == BytesOf({}));
    }
    WriteWholeFile("A.PAM", BytesOf({.MachineType = TypeDinIso, .OutputFileName = "..\\..\\letters/PROG.NC"}));
    CHECK(LoadMachineFile(machine, "A.PAM"));
    CHECK(ReadMachineRecord().MachineType == TypeDinIso);
    CHECK(machine.OutputFileName.str() == "PROG.NC");
    CHECK(std::ranges::all_of(machine.ClampingDevices, [](const auto& device) { return device.Z == 0; }));       // the program's zero lies on the work
}
