#include "formats/din_iso_import.h"

#include "formats/shapes.h"
#include "platform/script.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/screen.h"
#include "tools/path_file_tools.h"

namespace {

TImported Read(std::string_view program, const TDinIsoImportOptions& options = {}) { return ReadDinIsoProgram(Lines(program), options, "Job.NC").imported; }

}  // namespace

TEST_CASE("straight moves of an NC program")
{
    const struct { const char* program; TDinIsoImportOptions options; const char* records; } cases[] = {
        {"%|N10 G01 X10 Y5 Z-2", {}, "11(0 0) 12(10 5 2)"},
        {"G0 X0 Y0 Z5|G1 Z-1 F300|X1,5 ;Y7|(X9)|Y2|G0 Z5|X50", {}, "11(0 0) 12(0 0 1) 12(1.5 0 1) 12(1.5 2 1)"},
        {"G0 X1 Y1 Z5|G1 Z-1|X2|G0 Z5|X9|G1 Z-1|G0 Z5", {.WithDepths = false}, "11(1 1) 10(2 1)"},
        {"G0 X1 Y1 Z5|G1 Z-1|G0 Z5", {.RapidsWithoutDepth = false}, "27(1 1 -5) 12(1 1 1) 27(1 1 -5)"},
        {"G0 X1 Y1|G1 X2|Y2", {.WithDepths = false, .Millimetres = false}, "11(25.4 25.4) 10(50.8 25.4) 10(50.8 50.8)"},
        {"G150 Y8999 Z1|G60 X0|G0 G153 Z5|X1 Y1|G1 Z-1|G147 X2", {}, "11(1 1) 12(1 1 1) 12(2 1 1)"},
        {"G0 Z5|G1 Z-1|X9|Y9|G0 Z5", {}, "11(0 0) 12(0 0 1) 12(9 0 1) 12(9 9 1)"},          // from the machine's zero
        {"G30 X-9 Y-9 Z-9|G0 X3 Y3 Z1|G17 G98 X70|G1 Z-1", {}, "11(3 3) 12(3 3 1)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.program);
        CHECK(Text(Read(c.program, c.options).records) == c.records);
    }
}

TEST_CASE("arcs of an NC program, whichever way it gives their centres")
{
    const struct { const char* program; int centres; const char* course; bool warns = false; } cases[] = {
        {"G2 X30 Y10 I25 J10|F500", CentresAutomatic, "20 10, 20 10 to 30 15, 30 10"},
        {"G2 X30 Y10 I5 J0", CentresAutomatic, "20 10, 20 10 to 30 15, 30 10"},
        {"G3 X20 Y10 I5|G2 X10 Y10 I-5", CentresAutomatic, "20 10, 10 5 to 30 15, 10 10"},
        {"G3 I5 J0", CentresRelative, "20 10, 20 5 to 30 15, 20 10"},
        {"G3 I25 J10", CentresAutomatic, "20 10, 20 5 to 30 15, 20 10", true},
        {"G3 I5 J0", CentresAutomatic, "20 10, 20 5 to 30 15, 20 10", true},
        {"X10 Y0|G3 I0 J0", CentresAutomatic, "10 0, -10 -10 to 10 10, 10 0"},
        {"G2 X30 Y10 I25 J10|G2 X40 Y10 I5 J0|G2 X50 Y10 I45 J10", CentresAutomatic, nullptr, true},
        {"G3 X30 Y20 R10", CentresAbsolute, "20 10, 20 10 to 30 20, 30 20"},
        {"G3 X30 Y20 CR=10", CentresAbsolute, "20 10, 20 10 to 30 20, 30 20"},
        {"G3 X30 Y20 R-10", CentresAbsolute, "20 10, 20 0 to 40 20, 30 20"},
        {"G2 X30 Y10 R2", CentresAbsolute, "nothing", true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.program);
        const auto imported = Read(std::string("G0 X20 Y10|") + c.program, {c.centres, false});
        if (c.course) CHECK(Course(imported.records) == c.course);
        CHECK(imported.warning.empty() != c.warns);
    }
    CHECK(Read("G0 X20 Y10|G3 I25 J10", {CentresAutomatic, false}).warning.starts_with(GetProgramText(6396)));
    const auto helix = Read("G0 X5 Y0 Z0|G2 X5 Y0 Z-4 I-5 J0", {CentresRelative}).records;
    CHECK(+helix[helix.size() / 2].z == doctest::Approx(2).epsilon(0.05));
    CHECK(Text({helix.back()}) == "12(5 0 4)");
}

TEST_CASE("each tool of an NC program gets a path with its feed and speed")
{
    const auto records = Read("T3 M6|S9000 M3|G0 X1 Y1 Z5|G1 Z-1 F600|G0 Z5|T0|G1 Z-2 F20", {.WithTools = true}).records;
    const auto tools = CollectPathTools(records);
    REQUIRE(tools.size() == 2);
    CHECK(ShortNumbers({double(tools[0].Tool.WSt), tools[0].Tool.VXY, tools[0].Tool.Spd, double(tools[1].Tool.WSt), tools[1].Tool.VXY}, " ") ==
          "3 0.6 9000 1 0.02");
    const struct { const char* program; const char* feeds; } cases[] = {                  // across the work, and down
        {"T1|G0 X0 Y0 Z5|G1 Z-3 F1000|X60 F2000|G1 Z5 F9000|X70 F500|Z-3 F300", "2 1"},
        {"T1|G0 X0 Y0 Z5|G1 X60 Z-3 F2000|Z-5 F900", "2 0.9"},
        {"T1|G0 X0 Y0 Z5|G1 Z-3 F1000|G0 Z5|X9|G1 Z-3", "1 1"},
        {"T1|G0 X0 Y0 Z5|G1 Z0 F1200|G1 Z-1 F200|G1 X50 F1200", "1.2 0.2"},             // only the second move goes into the work
        {"T1|G0 X0 Y0 Z30|G1 Z18 F200|G1 X50 F1200", "1.2 0.2"},                        // zero is the table
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.program));
        const auto tool = CollectPathTools(Read(c.program, {.WithTools = true}).records).at(0).Tool;
        CHECK(ShortNumbers({tool.VXY, tool.EVZ}, " ") == c.feeds);
    }
    CHECK(tools[0].Tool.FrText.str().starts_with("DIN/ISO Job.NC"));
    CHECK(Text(Drawn(records)) == "11(1 1) 12(1 1 1) 11(1 1) 12(1 1 2)");
    CHECK(records.back().kind == KindPathEnd);
}

TEST_CASE("a contour that begins with a slow ramp is cut at its own feed behind it")
{
    const struct { const char* program; const char* feeds; } cases[] = {                  // of the path, and within it
        {"T1|G0 X0 Y0 Z1|G1 X20 Z-1 F300|X60 F1200|Y60|X20|Y0|G0 Z5|X9|G1 X20 Z-1 F300|X60 F1200|G0 Z5", "1.2, 0.3, 1.2, 0.3, 1.2"},
        {"T1|G0 X0 Y0 Z1|G1 X20 Z-1 F1200|X60|G0 Z5|X9|G1 X20 Z-1|X60", "1.2"},
        {"T1|G0 X0 Y0 Z1|G1 X20 Z-1 F300|X0 Z-2|X20 Z-3|G0 Z5", "0.3"},
        {"T1|G0 X0 Y0 Z5|G1 Z0 F200|X20 Z-1 F1500|X60 F900", "0.9, 1.5, 0.9"},
        {"T1|G0 X0 Y0 Z1|G1 X20 Z-1 F1200|G0 Z5|X9|G1 X20 Z-1 F300", "0.3, 1.2, 0.3"},
        {"T1|G0 X0 Y0 Z1|G1 X20 Z-1|X60 F1200", "1.2"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.program));
        std::string feeds;
        const auto records = Read(c.program, {.WithTools = true}).records;
        CHECK(CollectPathTools(records).size() == 1);
        const auto& head = *std::ranges::find(records, KindToolDepths, &TVectorRecord::kind);
        for (const auto& r : records) {
            if (r.kind != KindToolDepths) continue;
            feeds += (feeds.empty() ? "" : ", ") + ShortNumber(r.x);
            CHECK((r.y == head.y && r.z == head.z));       // the depth, and how high the tool flies
        }
        CHECK(feeds == c.feeds);
    }
}

TEST_CASE("tools change where the machine changes them, and a contour with other feeds gets a path of its own")
{
    const struct { const char* program; const char* tools; } cases[] = {                  // tool, feed, plunge feed
        {"T1|M6|G0 X0 Y0 Z5 T2|G1 Z-1 F100|X9|G0 Z5|M6|G0 X1 Y1 T1|G1 Z-1|X7", "1 0.1 0.1, 2 0.1 0.1"},
        {"T1 M6|T2|G0 X0 Y0 Z5|G1 Z-1 F100|X9|G0 Z5|T2 M6|T1|G0 X1 Y1|G1 Z-1|X7", "1 0.1 0.1, 2 0.1 0.1"},
        {"T1 M6|G0 X0 Y0 Z5|G1 Z-1 F100|X9|G0 Z5|T2|G0 X1 Y1|G1 Z-1|X7", "1 0.1 0.1, 2 0.1 0.1"},
        {"T1|G0 X0 Y0 Z5|G1 Z-1 F100|X9|G0 Z5|M6|T2|G0 X1 Y1|G1 Z-1|X7", "1 0.1 0.1, 2 0.1 0.1"},
        {"T3|TRANS Z1000|G0 X0 Y0 Z5|G1 Z-1 F100|X9", "3 0.1 0.1"},
        {"T=\"6 mm\" M6|G0 X0 Y0 Z5|G1 Z-1 F100|X9|G0 Z5|T=\"2 mm\" M6|G0 X1 Y1|G1 Z-1|X7", "1 0.1 0.1, 2 0.1 0.1"},
        {"TT=7|G0 X0 Y0 Z5|G1 Z-1 F100|X9", "7 0.1 0.1"},
        {"T1|G0 X0 Y0 Z5|G1 Z-1 F100|X9 F200|Y9 F150|G0 Z5|X1|G1 Z-1 F100|X7 F200|G0 Z5|X2|G1 Z-1 F50|X7 F80", "1 0.2 0.1, 1 0.08 0.05"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.program);
        const auto records = Read(c.program, {.WithTools = true}).records;
        std::string tools;
        for (const auto& [tool, at] : CollectPathTools(records))
            tools += (tools.empty() ? "" : ", ") + ShortNumbers({double(tool.WSt), tool.VXY, tool.EVZ}, " ");
        CHECK(tools == c.tools);
        CHECK(Text(Drawn(records)) == Text(Drawn(Read(c.program).records)));
    }
    CHECK(Tells(Read("T=\"6 mm\" M6|G0 X0 Y0 Z5|G1 Z-1", {.WithTools = true}), NoticeNamedTools, "6 mm"));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a program that names none but low feeds is asked about, and all of them count the same")
{
    auto general = GetParam(GeneralBlock);
    general.IsoImportOptions |= 12;           // with depths and tools
    PutParam(GeneralBlock, general);
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    WriteWholeFile("Slow.NC", "T1\nG0 X0 Y0 Z5\nG1 Z-1 F5\nG1 X9 F20\n");
    Script::PressKeys("Slow.NC\r");
    Script::PressKey(Key::F1);
    Script::PressKey(Key::F2);                // the second: millimetres a second
    ImportDinIsoProgram();
    CHECK(Script::Done());
    const auto tools = CollectPathTools(ReadVectorFile("Layer0.TMP"));
    REQUIRE(tools.size() == 1);
    CHECK(ShortNumbers({tools[0].Tool.VXY, tools[0].Tool.EVZ}, " ") == "1.2 0.3");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a program that says so is read in inches, and the next one in millimetres again")
{
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    for (const auto& [program, width] : {std::pair("G20\nG0 X0 Y0 Z1\nG1 Z-0.1\nG1 X2\n", 50.8f), {"G0 X0 Y0 Z1\nG1 Z-1\nG1 X60\n", 60.0f}}) {
        CreateEmptyFile("Layer0.TMP");
        CountAllLayers();
        WriteWholeFile("Part.NC", program);
        Script::PressKeys("Part.NC\r");
        Script::PressKey(Key::F1);
        ImportDinIsoProgram();
        CHECK(+VectorArrayExtents(ReadVectorFile("Layer0.TMP")).max.x == doctest::Approx(width));
    }
    CHECK(Script::Done());
}

TEST_CASE("where Z counts downwards, paths are turned over")
{
    const auto imported = Read("G0 X0 Y0 Z-5|G1 Z0|G1 X9 Z2|G0 Z-5|X0");
    CHECK(Text(imported.records) == "11(0 0) 12(0 0) 12(9 0 2)");
    CHECK(Tells(imported, NoticeTurnedOver));
}

TEST_CASE("between contours the tool flies as high as the NC program did")
{
    const struct { const char* program; float height; } cases[] = {
        {"T1|G0 Z90|G0 X1 Y1|Z2|G1 Z-1|X5|G0 Z6|X9|Z2|G1 Z-1|X20|G0 Z90|X0 Y0", 6},
        {"T1|G0 Z90|G0 X1 Y1|Z2|G1 Z-1|X5|G0 Z90", 2},
        {"T1|G0 X1 Y1|G1 X5", 0},             // a laser
    };
    for (const auto& c : cases) {
        CAPTURE(c.program);
        const auto tools = CollectPathTools(Read(c.program, {.WithTools = true}).records);
        REQUIRE(tools.size() == 1);
        CHECK(+tools[0].Tool.Off == c.height);
    }
}

TEST_CASE("what the reader of NC programs can't do, it says")
{
    CHECK(Read("G0 X1 Y1 Z1|G1 X1.2.3").problem == Refused(MessageImpossible, 2).problem);
    for (const char* place : {"X#101", "X-#101", "X[#1+5]", "X=R1", "X+Q1 R0", "I=-R5"})
        CHECK(Read(std::string("G0 X1 Y1 Z1|G1 ") + place).problem == Refused(7641, 2).problem);
    CHECK(Read("#101=5|R1=5|G1 X1 Y-2 (X=R1)|X3 [Y#1]").problem.empty());
    CHECK(Read("G0 X1 Y1 Z1|M30").problem == TextLines({1451, 1452}));
    CHECK(ReadDinIsoProgram("G18 G2 X1 Y0 Z1 I1 K1").usesK);
    CHECK(ReadDinIsoProgram("G0 X0 Y0 Z30\nG1 Z18\nZ17").highestCut == 18);
}
