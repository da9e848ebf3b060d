#include "formats/shapes.h"
#include "formats/sor/sor_export.h"
#include "formats/sor/sor_import.h"
#include "paths/arc_fitting.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/tool_table.h"

namespace {

TImported Run(const std::string& main, const std::string& others = "") { return RunSorProgram(Lines("PR MAIN|" + main + "|END|" + others)); }

}  // namespace

TEST_CASE("SOR: lines, tools and calls")
{
    HighestLayer = 15;
    const std::string others = "PR Step|M 0 0|D 10 0|END|PR Twice|M 0 0|CALL Step 1 1 0 90 N 1|END";
    const struct { const char *main, *records; } cases[] = {
        {"M 5 5|m 8 8 ;here|D 9,5 9|DR 1 1|MR 0 1|D3A 1 2 -3|M 7 7", "11(8 8) 10(9.5 9) 10(10.5 10) 11(10.5 11) 12(1 2 3)"},
        {"PIK 1 1| D 9 9|;D 8 8|RQ 1 1 2 3", "11(1 1) 10(1 1) 11(1 1) 10(3 1) 10(3 4) 10(1 4) 10(1 1)"},
        {"D 1 0|WZ 18|D 2 0|WZ -3", "11(0 0) 10(1 0) 128(1 0) 11(1 0) 10(2 0) 128(0 0)"},
        {"M 2 2|D3A 2 2 -5|D 6 2|D 6 4|D3A 6 9 -1|DR 1 0|D3A 7 9 0|M 8 8|D 9 8", "11(2 2) 12(2 2 5) 12(6 2 5) 12(6 4 5) 12(6 9 1) 12(7 9 1) 11(8 8) 10(9 8)"},
        {"D3A 0 0 -5|D3A 0 0 0|D 1 0", "11(0 0) 12(0 0 5) 11(0 0) 12(1 0)"},
        {"M 5 5|CALL Step 1 2 0 90 N 2|DR 1 0", "11(5 5) 10(15 5) 11(15 5) 10(15 25) 11(15 25) 10(-25 25) 10(-24 25)"},
        {"M 0 9|CALL Twice 0,5 1 0 0 XY", "11(0 9) 10(-5 9) 11(-5 9) 10(-5 4)"},
        {"CALL Step 1 1 0 0 N -1|CALL step|CALL MAIN|M 0 0|R 2|D 1 1", "11(0 0) 10(1 1)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.main);
        CHECK(Text(Run(c.main, others).records) == c.records);
    }
    CHECK(Run("DRAW 1 1|CALL Gone").remark == GetProgramText(284) + " DRAW Gone ");
}

TEST_CASE("SOR: arcs and rounded corners")
{
    const struct { const char *main, *course; } cases[] = {
        {"M 1 1|OK 10", "11 1, -9 -9 to 11 11, 11 1"},
        {"M 10 0|OB 0 90 10", "10 0, 0 0 to 10 10, 0 10"},
        {"M 15 5|OBM 0 -180 10 5 5", "15 5, -5 -5 to 15 5, -5 5"},
        {"M 10 0|O 0 0 10 0 10 +", "10 0, 0 0 to 10 10, 0 10"},
        {"M 10 0|O 0 0 10 0 10 -", "10 0, -10 -10 to 10 10, 0 10"},
        {"M 10 0|O 0 0 10 10 0 +", "10 0, -10 -10 to 10 10, 10 0"},
        {"OP 0 40000 10 40010 20 40000", "0 40000, 0 40000 to 20 40010, 20 40000"},
        {"OP 0 0 1 1 2 2|OK 0", "nothing"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.main);
        CHECK(Course(Run(c.main).records) == c.course);
    }
    for (const float side : {10.0f, -10.0f}) {
        const auto y = ShortNumber(side);
        const auto records = Run("M 0 0|D 10 0|R 2|D 10 " + y + "|D 0 " + y).records;
        CHECK(Text({records[1]}) == "10(8 0)");
        CHECK(Text({records.end() - 3, records.end()}) == Text({P(10, side / 5), P(10, side), P(0, side)}));
        CHECK(records.size() > 8);
        for (size_t i = 1; i + 2 < records.size(); i++) CHECK(Length(PlaceOf(records[i]) - TPlanePoint{8, side / 5}) == doctest::Approx(2));
    }
}

TEST_CASE("SOR: a faulty program says what and where, and draws nothing")
{
    const struct { const char *main, *others; std::string_view problem; int line; } cases[] = {
        {"D 1 1|D 10,5", "", "keine Zahl", 3},
        {"D 1.2.3 4", "", "Lesefehler in ZahlString", 2},
        {"D 10 0|R 20|D 10 10", "", "Verrundungsfehler", 4},
        {"PR Inner", "", "Schleifenfehler im SOR-Format", 2},
        {"CALL Self", "PR Self|CALL Self|END", "Schleifenfehler im SOR-Format", 5},
    };
    for (const auto& c : cases) CHECK(Run(c.main, c.others).problem == std::string(c.problem) + "\r\n" + LineText(c.line));
    CHECK(RunSorProgram("PR main\nD 1 1\nEND\n").problem == "Schlüsselwort MAIN nicht gefunden"_t);
}

TEST_CASE("SOR is written flat or with plunges and retracts")
{
    const auto body = [](const TVectorArray& records, const TSorOptions& options) {
        return Between(Joined(WriteSorProgram(records, options)), "PR MAIN|", "|END");
    };
    CHECK(body(Square(), {}) == "RE|M 0 0|D 10 0|D 10 10|D 0 10|D 0 0|RA");
    CHECK(body({Marker(1), Start(1, -0.0001f), P(1, 0), Start(5, 0), P(5, 0), ArcRecord(5, 360, 90), P(0, 5), P(0, 6)}, {.WithReAndRa = false}) ==
          "WZ 2|PIK 1 0|M 5 0|OB 0 90 5|D 0 6");
    const auto paths = SampleToolPath({Start(1, 1), P(2, 1), Start(3, 3), Line(3, 3, 1), Line(4, 3, 1)}, 0) + SampleToolPath({Start(5, 0), P(6, 0)}, 1);
    CHECK(body(paths, {true, false, -1}) == "WZ 1|M 1 1|D3A 1 1 -7|D 2 1|D3A 2 1 0|M 3 3|D3A 3 3 -6|D 4 3|D3A 4 3 0|M 5 0|D3A 5 0 -7|D 6 0|D3A 6 0 0");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "SOR: tool paths come back to their tools, and as deep as they were")
{
    const TToolRecord tool{.FEt = 2, .Off = 5, .WSt = 3};
    StoreToolRecord(0, tool);
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    const auto path = SampleToolPath({Start(1, 1), P(20, 1), Line(20, 1, 0.5f), Line(20, 9, 0.5f)}) + SampleToolPath(Circle(50, 50, 9), 3);
    WriteWholeFile("Job.SOR", WriteSorProgram(FitArcsInRecords(path, {.tolerance = 0.01f}), {true, false, -1}));
    Script::PressKeys("Job\r\r");            // the safe height of the current layer's tool is offered
    ImportSorProgram();
    CHECK(Script::Done());
    WriteWholeFile("Shallow.SOR", Lines("PR MAIN|WZ 9|M 1 1|D3A 1 1 -4|D 5 1|END"));                // made from lines without a tool
    Script::PressKeys("Shallow\r\r");
    ImportSorProgram();
    CHECK(Text(ReadVectorFile("Layer8.TMP")) == "11(1 1) 12(1 1 4) 12(5 1 4)");
    const auto layer = ReadVectorFile("Layer2.TMP");
    CHECK(Text({layer.begin(), layer.begin() + 5}) == "11(1 1) 12(1 1 2) 12(20 1 2) 12(20 1 0.5) 12(20 9 0.5)");
    CHECK(ContourCount(layer) == 2);
    CHECK(BoxText({layer.begin() + 5, layer.end()}) == "41 41 to 59 59");
    for (auto r = layer.begin() + 6; r != layer.end(); ++r) CHECK((r->kind == KindLine && r->z == 2));
}

TEST_CASE("SOR: the file dialog gets the vectors of a program, or nothing")
{
    WriteWholeFile("Good.SOR", Lines("PR MAIN|D 3 4|END"));
    WriteWholeFile("Bad.SOR", Lines("PR MAIN|D 3 4|D|END"));
    CHECK(WriteSorThumbnailVectors("Good.SOR", "Small.TMP"));
    CHECK(Text(ReadVectorFile("Small.TMP")) == "11(0 0) 10(3 4)");
    CHECK_FALSE(WriteSorThumbnailVectors("Bad.SOR", "Small.TMP"));
    CHECK_FALSE(WriteSorThumbnailVectors("Gone.SOR", "Small.TMP"));
    CHECK(ErrorCode == 0);
}
