// Numbers, blocks and words as single controllers want them, and the options that the small job doesn't show.
#include <algorithm>

#include "post/job.h"
#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_words.h"

namespace {

TNcBlockWriter Writer(int dialect)
{
    TNcBlockWriter nc;
    nc.Dialect = dialect;
    nc.Settings = ReadDinIsoSettings();
    return nc;
}

// What the action writes, lines parted by a bar.
template <class TAction>
std::string Written(TNcBlockWriter& nc, TAction action)
{
    nc.OutputFileName = "WORDS.TXT";
    const int counter = nc.BlockCounter;
    StartNcOutput(nc);
    if (counter != 1) nc.BlockCounter = counter;
    action(nc);
    CHECK(FinishFile(nc.Output));
    auto text = ReadWholeFile("WORDS.TXT");
    for (size_t end = text.find("\r\n"); end != text.npos; end = text.find("\r\n")) text.replace(end, 2, "|");
    return text;
}

std::string Lines(const std::string& program, std::string_view begin, int count)     // from the first one with that text
{
    size_t from = program.find(begin), to = from;
    for (int i = 0; i < count && to != program.npos; i++) to = program.find('\n', to) + 1;
    std::string lines = from == program.npos ? "" : program.substr(from, to - from);
    std::erase(lines, '\r');
    return lines;
}

}  // namespace

TEST_CASE("numbers are written the way each controller reads them")
{
    const struct { int dialect; float value; const char* text; } cases[] = {
        {0, 12.5f, "12.5"}, {0, -0.25f, "-0.25"}, {0, 10, "10"}, {0, -0.0001f, "0"}, {0, -0.0f, "0"}, {0, 1600.123f, "1600.123"},
        {4, 10, "10."}, {4, 0, "0."}, {42, 10, "10.0"}, {26, 10, "10.0"}, {23, -0.25f, "-0.25"}, {25, 12.5f, "12.5"}, {25, 1.23456f, "1.2346"},
        {31, 10, "10.00"}, {48, 12345.678f, "12345.67"}, {80, 25.4f, "1"}, {80, -0.25f, "-0.0098"},
        {9, -0.25f, "-250"}, {87, 12.5f, "+12500"}, {87, -0.0f, "+0"}, {87, -0.25f, "-250"},
    };
    TNcTest test;
    for (const auto& c : cases) {
        CAPTURE(c.dialect);
        CHECK(FormatNcNumber(Writer(c.dialect), c.value) == c.text);
    }
}

TEST_CASE("blocks are numbered in the style of the controller and of the settings")
{
    const struct { int dialect, mode, counter; const char* text; } cases[] = {
        {0, NumberAll, 1, "N1 A|N2 B|N3 C|"},        {0, NumberInTens, 99999, "N999990 A|N10 B|N20 C|"},
        {0, NumberNone, 1, "A|B|C|"},                {0, NumberRapids, 1, "N1 A|B|C|"},
        {0, NumberToolCalls, 1, "A|B|C|"},           {0, 7, 1, "A|B|C|"},
        {9, NumberAll, 1, "N000001 A|N000002 B|N000003 C|"}, {22, NumberAll, 1, "0 A|1 B|2 C|"},
        {74, NumberAll, 1, ":10 A|:20 B|:30 C|"},    {74, NumberInTens, 1, ":10 A|:20 B|:30 C|"},
        {87, NumberAll, 9999, "N9999 A|N0001 B|N0002 C|"},   {87, NumberInTens, 1, "N0010 A|N0020 B|N0030 C|"},
        {48, NumberAll, 1, "A|B|C|"},                {1, NumberAll, 1, "N1 A *|N2 B *|N3 C *|"},
        {24, NumberNone, 1, "A;|B;|C;|"},
    };
    TNcTest test;
    for (const auto& c : cases) {
        CAPTURE(c.dialect);
        CAPTURE(c.mode);
        auto nc = Writer(c.dialect);
        nc.Settings.NumberingMode = int16_t(c.mode);
        nc.BlockCounter = c.counter;
        CHECK(Written(nc, [](auto& writer) {
            for (auto text : {"A", " ", "", " B", "C"}) WriteNcBlock(writer, text);      // blanks alone are no block
        }) == c.text);
    }
}

TEST_CASE("a line that is too long is cut, but keeps its end")
{
    TNcTest test;
    auto nc = Writer(1);
    const auto text = Written(nc, [](auto& writer) { WriteNcBlock(writer, std::string(300, 'X')); });
    CHECK(text.size() == 254);                 // one character stands for CR LF
    CHECK(text.ends_with("X *|"));
}

TEST_CASE("tools are called as their changer wants it")
{
    TNcTest test;
    SUBCASE("numbers from 1000 on are the second magazine") {
        auto nc = Writer(6);
        nc.CurrentTool = 1005;
        CHECK(NcToolCallWord(nc) == "TT5");
    }
    SUBCASE("numbers above 1000 are drill heads") {
        auto nc = Writer(25);
        std::string words;
        for (int tool : {3, 1002, 1002, 1004, 5}) {
            nc.CurrentTool = tool;
            words += NcToolCallWord(nc) + ";";
        }
        CHECK(words == "G00 T3;M38\r\nG98 P300 D2;;\r\nG98 P300 D4;M48\r\nG00 T5;");
    }
    SUBCASE("the lathe's code doubles numbers that fit") {
        auto nc = Writer(32);
        nc.ToolChangerOptions = 21;
        nc.CurrentTool = 7;
        CHECK(NcToolCallWord(nc) == "T007007.0");
        nc.CurrentTool = 300;
        CHECK(NcToolCallWord(nc) == "T300000.0");
    }
}

TEST_CASE("a rotary axis takes the place of a drawing axis")
{
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.CylinderDiameter = 40, settings.StartX = settings.StartY = 0; });
    CHECK(Lines(WriteJob(0), "G0 X14", 3) == "G0 X14 A28.648\nG1 Z-1.5 F400 M8\nG1 X50 F1200\n");
    CHECK(Lines(WriteJob(32), "G0 Z14.", 3) == "G0 Z14. H-28.648\nG1 U-6.5 F400 M8\nG1 W36. F1200\n");       // X is the depth
    CHECK(Lines(WriteJob(102), "G01 Z14", 3) == "G01 Z14 C-28.648 F12000\nG01 X45 F12000\nG01 X38.5 F400\n");
    CHECK(WriteJob(74).find(" A") == std::string::npos);                // rolls the drawing up by itself
    CHECK(Lines(WriteJob(9), "FASTABS X52000 A103491 Z10000", 2) == "FASTABS X52000 A103491 Z10000\nFASTABS X0 Y0 Z10000\n");     // up first

    SUBCASE("without a start point the tool stays above the cylinder, which turns to the path") {
        ChangeSettings([](auto& settings) { settings.StartX = settings.StartY = NowhereXY; });
        CHECK(Lines(WriteJob(0), "G0 X14", 5) == "G0 X14 Y0\nG0 Z10\nG0 Z5\nG0 A28.648\nG1 Z-1.5 F400 M8\n");
        CHECK(Lines(WriteJob(64), "G0 X14", 3) == "G0 X14 Y0\nG0 Z5\nG0 A28.648\n");
    }
    SUBCASE("a tool change leaves Y alone when X turns") {
        ChangeSettings([](auto& settings) { settings.DialectRecords[99].RotaryAxisChoice = 1; });
        CHECK(Lines(WriteJob(99), "L A34.377 Y12", 3) == "L A34.377 Y12 FMAX\nL Z3 FMAX\nL Z-4 F250 M8\n");
    }
}

TEST_CASE("an axis that turns between paths does so above the work, in the controller's own words")
{
    const struct { int dialect; const char* lines; } cases[] = {
        {0, "G0 Z10\nG0 A30\n"}, {25, "G00 Z-10.\nM22\nG00 A30.\n"}, {31, "MOV Z-10.00\nMOV A30.00\n"}, {68, "L Z10 F MAX\nL A30 F MAX\n"},
    };
    TNcTest test;
    auto paths = SmallJob();
    paths.insert(std::ranges::find(paths, KindPoint, &TVectorRecord::kind) + 3, {KindTurn, 30, 0, 0});
    for (const auto& c : cases) {
        CAPTURE(c.dialect);
        auto program = WriteJob(c.dialect, paths);
        std::erase(program, '\r');
        CHECK(program.find(c.lines) != program.npos);
    }
}

TEST_CASE("a path with the same tool takes its own speed")
{
    const struct { int dialect; const char* lines; } cases[] = {
        {0, "G1 Z-1 S9000 F400\n"}, {22, "TOOL CALL S9000\nL Z-1 R F400 M\n"}, {61, "S9000 M3\nG1 Z-1. F400\n"},
        {80, "G1 Z0.0394 S9000 F0.2625\n"}, {99, "TOOL CALL S9000\nL Z-1 F400\n"},
    };
    TNcTest test;
    TToolRecord tool{.FrText = "Stichel", .FEt = 2, .Off = 5, .VXY = 1, .EVZ = 0.4f, .Spd = 18000, .WSt = 3};
    TVectorArray paths;
    AppendPath(paths, 1, tool, {Start(1, 1), P(9, 1)});
    tool.FEt = 1, tool.Spd = 9000;
    AppendPath(paths, 2, tool, {Start(1, 5), P(9, 5)});
    for (const auto& c : cases) {
        CAPTURE(c.dialect);
        auto program = WriteJob(c.dialect, paths);
        std::erase(program, '\r');
        CHECK(program.find(c.lines) != program.npos);
    }
}

TEST_CASE("a controller with angles lifts the tool out before it goes on or turns")
{
    TNcTest test;
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1, .Off = 5, .VXY = 1, .EVZ = 0.4f, .Spd = 9000, .WSt = 3},
               {Start(1, 1), {KindLine, 1, 1, 1}, {KindLine, 9, 1, 1}, Start(1, 5), {KindLine, 1, 5, 1},
                {KindAngles, 0, 0.5f, 0}, Start(1, 9), P(5, 9)});
    CHECK(Lines(WriteJob(39, paths), "G1 X9", 7) == "G1 X9 F1000\nG0 Z5\nG0 X1 Y5 Z0\nG1 Z-1 F400\nG0 Z5\nG0 Y9 B28.648\nG1 Z-1 F400\n");
}

TEST_CASE("options change the words that they name")
{
    TNcTest test;
    SUBCASE("the centre of an arc") {
        ChangeSettings([](auto& settings) { settings.ArcCentreMode = 1; });
        CHECK(Lines(WriteJob(0), "G3", 1) == "G3 I50.0000 J14.0000 X54 Y14\n");
    }
    SUBCASE("cutter compensation begins with the rapid to the path") {
        ChangeSettings([](auto& settings) { settings.StoredDialect = 5, settings.DialectRecords[5].CompensationChoice = 3; });
        CHECK(Lines(WriteJob(5), "G0 G42 X20", 1) == "G0 G42 X20 Y20\n");
        CHECK(Lines(WriteJob(5), "G40\n", 0) == "");
    }
    SUBCASE("an offset that is taken off the depths, not off heights above the work") {
        ChangeSettings([](auto& settings) { settings.KuhlmannZOffset = 0.5f; });
        TVectorArray paths;
        AppendPath(paths, 1, {.FEt = 2, .Off = 5, .VXY = 1, .EVZ = 0.4f, .Spd = 100, .WSt = 3},
                   {Start(1, 1), P(9, 1), {KindPenUp, 9, 1, -3}, {KindPenUp, 20, 1, -3}, P(20, 1)});
        CHECK(Lines(WriteJob(5, paths), "G1 X9", 4) == "G1 X9 F1000\nG0 Z3\nG0 X20\nG1 Z-1.5 F400\n");
    }
    SUBCASE("no start point, so the robot stands at its first path already") {
        ChangeSettings([](auto& settings) { settings.StartX = settings.StartY = NowhereXY; });
        CHECK(Lines(WriteJob(44), "PTP {X 14", 3) == "PTP {X 14 Y 10 Z 10}\nPTP {Z 5}\nLIN {Z -1.5 }\n");
    }
    SUBCASE("feeds as variables") {
        ChangeSettings([](auto& settings) { settings.StoredDialect = 37, settings.DialectRecords[37].FeedVariablesChoice = 1; });
        const auto program = WriteJob(37);
        CHECK(Lines(program, ".VorschubXY3", 3) == ".VorschubXY3 = 800\n.VorschubZ_3 = 250\n.SpdDrehz__3 = 12000\n");
        CHECK(Lines(program, "G1 Z-4", 1) == "G1 Z-4 F[VorschubZ_3] M8\n");
    }
    SUBCASE("no opening lines") {
        ChangeSettings([](auto& settings) { settings.DialectRecords[0].HeaderCommentChoice = 2; });
        CHECK(WriteJob(0).starts_with("G90 G40 G17\r\n"));
    }
    SUBCASE("no park position") {
        ChangeSettings([](auto& settings) { settings.EndPositionX = settings.EndPositionY = -1; });
        CHECK(Lines(WriteJob(0), "S0", 3) == "S0\nG0 Z10\nM30\n");
    }
}

TEST_CASE("behind a tool change the approach names X and Y, since the user may have driven the spindle away")
{
    TNcTest test;
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1, .Spd = 9000, .WSt = 3}, {Start(10, 12), P(30, 12)});
    AppendPath(paths, 2, {.FEt = 1, .Spd = 9000, .WSt = 5}, {Start(30, 12), P(30, 40)});
    for (int dialect : {0, 24, 57, 58, 86, 110, 115, 123, 125}) {
        const auto program = WriteJob(dialect, paths);
        CAPTURE(program);
        CHECK(program.find("X30 Y12", program.find("T5", program.find("G1 "))) != program.npos);
    }
}

TEST_CASE("behind a tool change the move to X and Y has the block number, as whoever begins again at the way down would plunge anywhere")
{
    const struct { int dialect; const char* lines; } cases[] = {
        {0, "N8 G0 X12 Y12\nG0 Z3\nG1 Z-4 F250 M8\nN9 G0 Z3\n"},
        {53, "N7 G0 X12 Y12\nG0 Z3\nG1 Z-4 F250 M8\nN8 G0 Z3\n"},            // the change goes there itself
        {93, "4 L X12 Y12 F MAX\n"},
        {102, "N7 G01 Z12 C12 F12000\nG01 X3 F12000\nG01 X-4 F250\nN8 G01 X3 F12000\n"},
        {107, "N5 G0 X12 Y12 M3\nM8\nG1 S15000 F4\n"},
        {123, "N7 G0 X12 Y12\nM8\nG0 Z3\nG1 Z-4 F250\nN8 G0 Z3\n"},
    };
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.NumberingMode = NumberRapids; });
    for (const auto& c : cases) {
        CAPTURE(c.dialect);
        auto program = WriteJob(c.dialect);
        std::erase(program, '\r');
        CAPTURE(program);
        CHECK(program.find(c.lines) != program.npos);
    }
}

TEST_CASE("behind a tool change the lathe cuts short lines as fast as long ones")
{
    TNcTest test;
    TVectorArray paths;
    for (int tool : {3, 5})
        AppendPath(paths, 1, {.FEt = 1, .Off = 2, .VXY = 1.2f, .EVZ = 0.4f, .Spd = 9000, .WSt = uint16_t(tool)}, {Start(10, 5), P(20, 5), P(21, 5), P(30, 5)});
    const auto program = WriteJob(100, paths);
    CHECK(Lines(program.substr(program.rfind("T5 ")), "G1 X20 ", 3) == "G1 X20 F20\nG1 X21\nG1 X30\n");
}

TEST_CASE("a worn tool stays out of the program")
{
    TNcTest test;
    const auto program = WriteJob(0, SmallJob(100));     // the outline is longer than the tool lives
    CHECK(Lines(program, "N2", 6) == "N2 T13\nS18000 M3\nG0 Z10\nG0 X14 Y38.25\nG0 Z5\nG1 Z-1.5 F400 M8\n");
    CHECK(program.find("T3\r\n", program.find("N2")) == std::string::npos);
    CHECK(Lines(WriteJob(30, SmallJob(100)), "G00 Z5.\r\nG01 Z-1.5 F400\r\nG03", 4) ==          // knows no tools, and goes on
          "G00 Z5.\nG01 Z-1.5 F400\nG03 X10. Y34.25 I14. J34.25 F1200\nG01 Y14.\n");
}
