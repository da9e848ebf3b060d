// The very bytes that each controller gets.
#include "machines/drivers/vhf_cnc750.h"
#include "machines/workshop.h"

namespace {

void ShortJob(TMachineRecord& machine)
{
    MachineOpen(machine);
    MachineSelectTool(machine, 3);
    MachineSpindleOn(machine);
    MachineSetSpindleSpeed(machine, 12000);
    MachineMoveTo(machine, RapidMove, {50, 3, 0});
    MachineSetSpeedXY(machine, 20.4f);
    MachineMoveTo(machine, WorkingMove, {50, 3, 0.5f});
    MachineMoveTo(machine, WorkingMove, {49.9f, 3, 0.5f});
    MachineSpindleOff(machine);
    MachineClose(machine);
}

std::string Bytes(std::initializer_list<int> values) { return {values.begin(), values.end()}; }

}  // namespace

TEST_CASE("each controller of texts is spoken to in its own words")
{
    const struct { TMachineType type; std::string bytes; } cases[] = {
        {TypeMimaki, "DF;IN;ZP0;!MC0;IP;SC;IW;RO;VS;\r!MC1;\rZM5000,300,0;\rVS20;\rZM5000,300,50;\rZM4990,300,50;\r!MC0;\r"},
        {TypeRoland3D, "V 100F 100!MC 0!NR!MC 1!RC 12000Z 5000 300 0V 20F 20Z 5000 300 -50Z 4990 300 -50!MC 0!ZM 0!ZM 0"},
        {TypeRoland2D, "^IN;+^CS0;^CA0;^IW0,0,61000,40700;^PA;^PU;!RC20000;!MC1;!PZ0,4250;!PZ-100,200;^VS50!VZ50!MC0^PU!NR!MC1!RC12000"
                       "^PU5000,300;^VS20!VZ20^PU;!PZ-50,200;^PD5000,300;^PD4990,300;!MC0^PU;!MC0;!PZ0,4250;^PU;"},
        {TypeGravograph, "^DFV 60!NR! 1Z 5000 300 0V 20Z 5000 300 -50Z 4990 300 -50! 0H"},
        {TypeVhf, "IN;PA0,0;RM0;SP2,1;!H0;!H0;RM1;RV12000;VS-100000;A350000,3000,0;VS20400;ZA500;XA49900;RM0;"},
        {TypePcNc, "@M0\r#G0,167\r#G9,17\r#C7,1\r@M1\r$Hzxy\r@M2\rV0,X50000Y3000Z0\rG9,20400\rV9,X50000Y3000Z500\rx-100\r@M0\r"},
        {TypeKuhlmann, std::string(30, '\x04') + " GN ZD 100.00000 100.00000 100.00000 100.00000\r\n480.000 300.000 60.000 480.000\r\n\x03 OSOE"
                       "KD 100.00000 100.00000 100.00000 100.00000 3 1000\r\nKS FK9A FK8A KB 0 0 R 0\r\nVV\r\nWZ 3\nFKT 11 E 3.00 0.00 FKSE\r\n"
                       "FD 58\r\nV 10\r\nZ 50 3 0\r\nV 1.224\r\nZ 50 3 -0.5\r\nZ 49.9 3 -0.5\r\nFKSA\r\nFK8A FK9A STOP"},
        {TypeIselCpm, ""},
        {TypeNone, ""},
    };
    RequestVhfInit();
    for (const auto& c : cases) {
        TWorkshop shop(c.type);
        ShortJob(shop.machine);
        shop.far.Settle();
        CHECK(MachineError == 0);
        CHECK(shop.far.received == c.bytes);
    }
}

TEST_CASE("the LANG MCG gets steps and speeds as bytes")
{
    TWorkshop shop;
    auto& machine = shop.machine;
    machine.SpindleSpeedOutput = 1, machine.SpindleWaitSeconds = 0.6f;
    MachineOpen(machine);
    const auto sentBy = [&](const std::function<void()>& step) {
        shop.far.Settle();
        shop.far.received.clear();
        step();
        shop.far.Settle();
        return shop.far.received;
    };
    CHECK(sentBy([&] { MachineMoveTo(machine, RapidMove, {-0.01f, 2.56f, 0}); }) == Bytes({'0', 255, 255, 255, 0, 1, 0, 0, 0, 0}));
    CHECK(sentBy([&] { MachineMoveTo(machine, WorkingMove, {2.99f, 2.51f, 0}); }) == Bytes({42, 1, 44, 0, 5, 0, 0}));
    CHECK(sentBy([&] { MachineMoveTo(machine, WorkingMove, {702.99f, 2.51f, 0}); }) == Bytes({40, 136, 184, 0, 0, 0, 0, 40, 136, 184, 0, 0, 0, 0}));
    CHECK(sentBy([&] { MachineMoveTo(machine, WorkingMove, {47.63f, 2.51f, 0}); }) == Bytes({44, 128, 0, 0, 0, 0, 0, 44, 128, 0, 0, 0, 0, 0}));
    CHECK(sentBy([&] { MachineSetSpeedXY(machine, 140); MachineSetSpeedXY(machine, 140); }) == Bytes({'f', '2', 96, 64}));
    CHECK(sentBy([&] { MachineSetSpindleSpeed(machine, 70000); }) == Bytes({128, 1, 244, 't', 255, 't', 255, 't', 90}));
    CHECK(sentBy([&] { MachineSwitchOutput(machine, 1, 3); MachineSwitchOutput(machine, 3, 6); }) == Bytes({104, 53}));
    CHECK(sentBy([&] { MachineSwitchOutput(machine, 1, 13); MachineSwitchOutput(machine, 1, 15); }) == Bytes({104, 63}));
    MachineClose(machine);
}

TEST_CASE("a Kuhlmann that isn't ready is told its outputs")
{
    TWorkshop shop(TypeKuhlmann);
    shop.far.setUp = false;
    ShortJob(shop.machine);
    shop.far.Settle();
    CHECK(MachineError == 0);
    CHECK(shop.far.received.find(" OSOX 4.00\r\n111111111111111  1\r\nOEKD ") != std::string::npos);
}

TEST_CASE("the factory machine is opened with eight bits, and every type with what its controller needs")
{
    CHECK(LineSettings(ReadMachineRecord()).DataBits == 8);
    const auto kuhlmann = LineSettings({.MachineType = TypeKuhlmann, .PortSettings = {.Baud = 1200}});
    CHECK((kuhlmann.Baud == 9600 && kuhlmann.Parity == 'O'));
    CHECK(LineSettings({.MachineType = TypeMimaki, .PortSettings = {.Parity = 'O', .DataBits = 7}}).Parity == 'O');
}

TEST_CASE("port 0 writes the commands into a file, one a line")
{
    TWorkshop shop(TypeGravograph);
    shop.machine.PortSettings.Port = 0;
    Script::PressButton("Nein");
    ShortJob(shop.machine);
    CHECK(ReadWholeFile("MKontr_Gravo.DAT") == "^DF\r\nV 60\r\n!NR\r\n! 1\r\nZ 5000 300 0\r\nV 20\r\nZ 5000 300 -50\r\nZ 4990 300 -50\r\n! 0\r\nH\r\n");
}

TEST_CASE("the dialects of the machine that is a file")
{
    const struct { int dialect; const char* program; } cases[] = {
        {1, "N1 %AUSGABE G71 *|G30 G17 X0 Y0 Z0 *|G31 G90 X480 Y300 Z60 *|T0 G17 S0 M6 *|G0 G40 G90 Z5 *|G0 X0 Y0 *|G0 Z5 *|T3 G17 S12000 M6 *|"
            "G0 G40 G90 Z5 *|G0 X50 Y3 Z0 *|G1 Z-0.5 F1224 M3 *|G1 X49.9 *|G0 Z5 *|G0 X5 Y7 *|M30 *|N9999 %AUSGABE G71 *|"},
        {4, "N1 G90|R Z5.|R X0. Y0.|R Z10.|M05|G49 R|M1201|T0 M06|G48 R|M03 S0 R Z0.0|R Z5.|M05|G49 R|M1201|T3 M06|G48 R|"
            "M03 S22 R Z5.|R X50. Y3. Z0.|G1 Z-0.5 F1224. |G1 X49.9|M9|M5|R Z5.|R X5. Y7.|M2|"},
        {9, "N3 FASTVEL 16700|N4 FASTABS Z5000|N5 FASTABS X0 Y0|N6 FASTABS Z5000|N7 GETTOOL 3|N8 SPINDLE CW RPM12000 TIME2000|"
            "N9 FASTABS Z5000|N10 FASTABS X50000 Y3000 Z0|N11 VEL 20400|N12 COOLANT OFF|N13 MOVEABS Z-500|N14 MOVEABS X49900|"
            "N15 FASTABS Z5000|N16 FASTABS X5000 Y7000|N17 PROGEND|"},
        {10, "N1 %1|G0 G90 Z5|G0 X0 Y0|T3 S12000 M3|G0 Z5|G0 X50 Y3 Z0|G1 Z-0.5 F1224 M3|G1 X49.9|M9|M5|G0 Z5|G0 X5 Y7|M30|"},
        {11, "N1 %PM9000|N9000|G18 T0 M6|G40 S0 M3|G0 Y5|G0 X0 Z0|G0 Y5|T3 S12000 M6|M3|G0 Y5|"
            "G0 X50 Z3 Y0|G1 Y-0.5 F1224 M9|G1 X49.9|G0 Y5|G0 X5 Z7|M30|\x04|"},
    };
    for (const auto& c : cases) {
        TMachineRecord machine{.MachineType = TypeDinIso, .DriverDialect = int16_t(c.dialect), .ParkX = 5, .ParkY = 7, .ParkZ = 5};
        ShortJob(machine);
        auto program = ReadWholeFile("AUSGABE.TXT");
        std::erase(program, '\r');
        std::ranges::replace(program, '\n', '|');
        CHECK(program.substr(std::min(program.find(std::string_view(c.program, 3)), program.size())) == c.program);
    }
}

TEST_CASE("a speed or feed that a file's words can't hold is limited in every cut")
{
    TMachineRecord machine{.MachineType = TypeDinIso, .DriverDialect = 4};
    MachineOpen(machine);
    MachineSetSpindleSpeed(machine, 60000);
    MachineSetSpeedXY(machine, 0.1f);
    for (const float x : {1.0f, 2.0f}) MachineMoveTo(machine, WorkingMove, {x, 0, 0});
    MachineClose(machine);
    const auto program = ReadWholeFile("AUSGABE.TXT");
    CHECK(program.find("G1 X1. Z0. S100 F10. \r\nG1 X2. S100 F10.\r\n") != program.npos);
}

TEST_CASE("a program that can't be written, or of a dialect that there isn't, is a failure")
{
    for (auto machine : {TMachineRecord{.MachineType = TypeDinIso, .OutputFileName = "NOWHERE\\A.TXT"}, {.MachineType = TypeDinIso, .DriverDialect = 15}}) {
        ShortJob(machine);
        CHECK(MachineError != 0);
    }
}
