// The formats of single makers' milling and engraving machines.
#include "formats/datron.h"
#include "formats/isel_adi.h"
#include "formats/log/log_export.h"
#include "formats/log/log_import.h"
#include "formats/mastercam/nci_export.h"
#include "formats/mastercam/nci_import.h"
#include "formats/shapes.h"
#include "formats/sor/sor_export.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"

namespace {

constexpr TExtentsRecord Plate{{KindBoxMin, -10, 0}, {KindBoxMax, 90, 50}};

TVectorArray WithArc(TVectorArray path, const TVectorRecord& arc)          // before its last point
{
    path.insert(path.end() - 2, arc);
    return path;
}

TImported ReadLog(const std::string& body, const std::string& header = "SCALE=1000") { return ReadLogFile(Lines(">\tKOPF|{|" + header + "|}|" + body)); }

}  // namespace

TEST_CASE("isel ADI counts hundredths and names a tool before the first move")
{
    CHECK(Joined(WriteIselAdi({Start(10, 20), P(-0.5f, 2500), Marker(0), Marker(2), Line(0.125f, 0.375f)})) ==
          "3072,0,0|5,1,0|3,1000,2000|4,-50,200000|5,3,0|4,12,38|2,0,0");
}

TEST_CASE("a DATRON macro never travels with the tool down, nor cuts with a standing spindle")
{
    const auto paths = WithArc(SampleToolPath({Start(10, 20), P(15, 20), P(10, 25)}), ArcRecord(5, 0, 90)) + SampleToolPath({Start(1, 1), Line(1, 1, 2.5f)}, 4);
    const auto macro = Joined(WriteDatronMacro(paths, {}, Plate));
    CHECK(macro.find("Materialoberfl\xE4" "che!| |_sprache 0;|Dimension 1;| |;!(T3 ") != std::string::npos);
    CHECK(Between(macro, "wdef ", "|;!Programmende!") ==
          "100, 50, 2.525, -10, 0, 1, 0|Axyz 1,0,0,15,0,0;|Werkzeug 3, 0, 0, 1;|Fdurch 6, 0.2, 1;|Drehzahl 3, 30, 0, 0;|Axyz 1,10,20,5,0,0;|"
          "Vorschub 1.2, 0.3, 1.2, 1.2;|Axyz 0,10,20,-2,0,0;|Axyz 0,15,20,-2,0,0;|Kreis 10,0,0,0,0,90,0,0,2,1,0;|Axyz 1,10,25,5,0,0;|"
          "Werkzeug 4, 0, 0, 1;|Fdurch 6, 0.2, 1;|Axyz 1,1,1,5,0,0;|Vorschub 1.2, 0.3, 1.2, 1.2;|Axyz 0,1,1,-2.5,0,0;|Axyz 1,1,1,15,0,0;|Axyz 1,0,0,15,0,0;");

    const auto byHand = Joined(WriteDatronMacro(paths, {.DatronToolNumbers = 'N', .Datron = {.StartMode = 'J', .EndMode = '0'}}, Plate));
    CHECK(byHand.find(", 1, 0|Axyz 1,10,20,15,0,0;|Werkzeug 0, ") != std::string::npos);
    CHECK(byHand.ends_with("|Axyz 1,1,1,15,0,0;|Park|;!Programmende!"));
}

TEST_CASE("NCI is written with a rapid move to each start, and reads back")
{
    const auto paths = WithArc(SampleToolPath({Start(10, 20), P(15, 20), P(15, 20), P(10, 25)}), {KindArcCentre, 10, 20, 1}) +
                       SampleToolPath({Start(1, 1), Line(1, 1, 2.5f)}, 4);
    const auto file = WriteNci(paths, {KindPenUp, 0, 100, 12.5f});
    CHECK(Between(Joined(file), "2 C:\\|", "|1003|0. 100. 12.5") ==
          "1001|0 1 1 3 3 3 0 30000 1.2 0 0. 0. 0. 0. 100. 12.5 0 1.|0|0 10. 20. 5. -2.|1|0 10. 20. -2. 300.|1|0 15. 20. -2. 1200.|3|"
          "0 0 10. 25. 10. 20. -2. -1.|"
          "0|0 10. 25. 5. -2.|1002|0 1 1 4 4 4 0 30000 1.2 0 0. 0. 0. 0. 100. 12.5 0 1.|0|0 1. 1. 5. -2.|1|0 1. 1. -2.5 300.|0|0 1. 1. 5. -2.");
    const auto tools = CollectPathTools(ReadNci(file, NciPaths).records);
    REQUIRE(tools.size() == 2);
    CHECK(ShortNumbers({tools[0].Tool.VXY, tools[0].Tool.EVZ, tools[1].Tool.EVZ}, " ") == "1.2 0.3 0.3");
    CHECK(ReadNci(file, NciPaths).warning.empty());
    CHECK(Course(ReadNci(file, NciContours).records) == "10 20, 10 20 to 15 25, 10 25");
    CHECK(Joined(WriteNci(ToolPath({.FEt = 1, .Off = 0, .WSt = 1}, {Start(8, 8), P(9, 9)}),
          {})).find(" 0 1.|0|0 8. 8. 0. -2.|1|0 8. 8. -1. ") != std::string::npos);
}

TEST_CASE("behind a tab the contour is cut through, and a slope begins at the surface")
{
    const auto paths = SampleToolPath({Start(0, 0), Line(0, 0, 1), Line(4, 0, 1), P(9, 0), Start(1, 1), Line(9, 1, 2)});
    const struct { std::string file; const char* moves; } cases[] = {
        {WriteNci(paths, {}), "|1|0 4. 0. -1. 1200.|1|0 4. 0. -2. 300.|1|0 9. 0. -2. 1200.|0|0 9. 0. 5. -2.|"
                              "0|0 1. 1. 5. -2.|1|0 1. 1. 0. 300.|1|0 9. 1. -2. 1200.|"},
        {WriteDatronMacro(paths, {}, Plate), "|Axyz 0,4,0,-1,0,0;|Axyz 0,4,0,-2,0,0;|Axyz 0,9,0,-2,0,0;|Axyz 1,9,0,5,0,0;|Axyz 1,1,1,5,0,0;|"
                                             "Axyz 0,1,1,0,0,0;|Axyz 0,9,1,-2,0,0;|"},
        {WriteSorProgram(paths, {true, false, -1}), "|D3A 0 0 -6|D 4 0|D3A 4 0 -7|D 9 0|D3A 9 0 0|M 1 1|D3A 1 1 -5|D3A 9 1 -7|"},
    };
    for (const auto& c : cases) {
        CAPTURE(Joined(c.file));
        CHECK(Joined(c.file).find(c.moves) != std::string::npos);
    }
}

TEST_CASE("a DATRON macro of a plain drawing stays above the work")
{
    CHECK(Between(Joined(WriteDatronMacro({Marker(0), Start(1, 1), P(5, 1), Start(7, 7), P(9, 7)}, {}, Plate)), ", 1, 0|", "|;!Programmende!") ==
          "Axyz 1,0,0,15,0,0;|Drehzahl 3, 30, 0, 0;|Axyz 1,1,1,15,0,0;|Vorschub 1, 1, 1, 1;|Axyz 0,5,1,15,0,0;|Axyz 1,7,7,15,0,0;|Axyz 0,9,7,15,0,0;|"
          "Axyz 1,9,7,15,0,0;|Axyz 1,0,0,15,0,0;");
}

TEST_CASE("LOG: points in the header's scale")
{
    const struct { const char *header, *body, *records; } cases[] = {
        {"SCALE=1000", "> OBJ=0|GEO 1 1|GR 2 0|GW 5 90|GRO 1 1|GD 0 0 2|ENDOBJ", "11(1 1) 10(3 1) 10(3 6) 11(4 7) 12(0 0 2)"},
        {"INFO=MGCAD|SCALE=500|OFFSET=10,20,0", "GEO 0 0||GEU 1 1", "11(20 -40) 10(22 -42)"},
        {"", "GDO 1 1 -2|GD 2 2 -2", "11(1 1) 12(1 1 -2) 12(2 2 -2)"},
    };
    for (const auto& c : cases) CHECK(Text(ReadLog(c.body, c.header).records) == c.records);
    CHECK(ReadLog("ge 1 1").remark == GetProgramText(284) + " ge ");
    CHECK(ReadLog("EB 8").problem == Refused(MessageUnreadable, 5).problem);
    CHECK(ImportProblem(ReadLog("GE 1 1", "SCALE=0")) == GetProgramText(4702));
    CHECK(ImportProblem(ReadLogFile("GEO 0 0\nGE 1 1\n")) == GetProgramText(MessageNothingThere));
}

TEST_CASE("LOG: arcs and curves")
{
    const struct { const char *body, *course; } cases[] = {
        {"KWP 10 90 180", "0 0, -20 0 to 0 10, -20 0"},
        {"KWN 10 90 180", "0 0, 0 0 to 20 10, 20 0"},
        {"KEP 10 0 20 0", "0 0, 0 0 to 20 10, 20 0"},
        {"KEN 10 0 0 0", "0 0, 0 -10 to 20 10, 0 0"},
        {"GEO 100 100|KV 5 0 0", "5 0, -5 -5 to 5 5, 5 0"},
        {"EB 2|GE 5 10|GR 5 -10|GR 1 0", "0 0, 0 0 to 11 5, 11 0"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.body);
        CHECK(Course(ReadLog(c.body).records) == c.course);
    }
}

TEST_CASE("LOG is written as objects with their tools, and reads back")
{
    StoreToolRecord(0, {.FEt = 1.5f, .WSt = 1});
    CHECK(+CollectPathTools(ReadLog("WZ 1|GEO 0 0|GE 5 0").records).at(0).Tool.FEt == 1.5f);           // a depth is named nowhere
    const auto records = WithArc(SampleToolPath({Start(0, 0), P(5, 0), P(5, 0), P(0, -5)}), ArcRecord(5, 0, -90)) +
        TVectorArray{Marker(1), Start(1, 1), Line(2, 2, 1)};
    auto file = WriteLogFile(records, Plate);
    const auto back = ReadLogFile(file);
    CHECK(back.remark.empty());
    CHECK(BoxText(back.records) == "0 -5 to 5 2");
    const auto tools = CollectPathTools(back.records);
    REQUIRE(tools.size() == 1);
    const auto& tool = tools[0].Tool;
    CHECK(ShortNumbers({tool.FEt, tool.Off, tool.FrS, tool.FWi, tool.VXY, tool.EVZ, tool.Spd, double(tool.WSt)}, " ") == "2 5 0.1 15 1.2 0.3 30000 3");

    std::ranges::replace(file, '\t', ' ');
    CHECK(Between(Joined(file), "INFO=Voxa|", "|ENDOBJ") ==
          "SIZE=-10 0 90 50 100|SCALE=1000|OFFSET=0,0,0|}|> OBJ=0|DF 2|MVZ 5|MV 20|MAF 2|MAS 5|MVS 30000|WD 3 0.1 30|"
                                                            "GEO 0 0|GE 5 0|KWN 5 270 90|ENDOBJ|> OBJ=1|GEO 1 1|GD 2 2 1");
}
