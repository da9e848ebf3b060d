#include "formats/apt.h"
#include "formats/ascii_points.h"
#include "formats/cadd.h"
#include "formats/excellon_gerber.h"
#include "formats/samples.h"
#include "formats/wmf.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "tools/path_file_tools.h"

TEST_CASE("WMF: polylines and polygons, the right way up")
{
    constexpr int polyline = 0x325, polygon = 0x324, polygons = 0x538, text = 0x521, windowOrigin = 0x20B, windowSize = 0x20C;
    const struct { std::string file; const char* records; } cases[] = {
        {Metafile({{text, 3, 0x4241, 0x43, 0, 0}, {polyline, 3, 0, 0, 600, 0, 600, 600}}), "11(0 0) 10(25.4 0) 10(25.4 25.4)"},
        {Metafile({{windowSize, -600, 600}, {polygon, 3, 0, 0, 600, 0, 0, -600}}, true), "11(0 0) 10(25.4 0) 10(0 -25.4) 10(0 0)"},
        {Metafile({{windowOrigin, 0, 0}, {windowSize, 600, 600}, {polyline, 2, 0, 0, 0, 300}}), "11(0 25.4) 10(0 12.7)"},
        {Metafile({{polygons, 2, 3, 2, 0, 0, 300, 0, 0, 0, 0, 300, 0, 600}}), "11(0 0) 10(12.7 0) 10(0 0) 11(0 12.7) 10(0 25.4) 10(0 12.7)"},
    };
    for (const auto& c : cases) CHECK(Text(ReadWmf(c.file).records) == c.records);

    const auto whole = Metafile({{polyline, 2, 0, 0, 1, 1}});
    CHECK(ReadWmf(whole).warning.empty());
    CHECK(ReadWmf(Metafile({}, true)).unit.scale == 0.5);              // twice as many units an inch
    for (const auto& damaged : {whole.substr(0, 28), Metafile({{polyline, 9, 0, 0, 1, 1}}), std::string(whole).replace(18, 4, BytesOf(2))})
        CHECK(ReadWmf(damaged).fault == GetProgramText(MessageIncomplete));
}

TEST_CASE("ASCII points: a line for each record; tools stay behind when they are read")
{
    const auto file = WriteAsciiPoints(TVectorArray{Marker(2)} + SampleToolPath({Start(10, 20.5f), Line(-0.0004f, 100000, 0.125f)}));
    CHECK(Between(Joined(file), "|W1 ", "|PA") == "3 0.1 15|W2 0 0 2|W3 Graver              |W6 0 0 0.3|W7 1.2 2 5|W8 30000 0 3");
    CHECK(file.ends_with("PA 10 20.5 0\r\nP3 0 100000 0.125\r\n"));
    CHECK(Text(ReadAsciiPoints(file).records) == "128(2 0) 11(10 20.5) 12(0 100000 0.125)");

    CHECK(Course(ReadAsciiPoints(Lines("a remark|10 PA 0 5 0|KR 5 1.570796 3.141593")).records) == "0 5, -5 -5 to 0 5, 0 -5");
    const auto rounded = ReadAsciiPoints(Lines("PA 5 0 0|KR 5 0 3.142|PE -5 0 0|PE -5 9 0")).records;       // the arc ends 0.002 behind its point
    CHECK(SamePoint(rounded[rounded.size() - 2], P(-5, 0)));
    CHECK(+rounded[rounded.size() - 3].y > 0);
    const auto deep = ReadAsciiPoints(Lines("PA 5 0 0|P3 5 0 0.8|KR 5 0 3.142|P3 -5 0 0.8")).records;
    CHECK(std::all_of(deep.begin() + 1, deep.end(), [](const auto& r) { return r.kind == KindLine && r.z == 0.8f; }));
    CHECK(Text(ReadAsciiPoints(Lines("BT -3 0 0|PE 1 1 0")).records) == "128(0 0) 11(0 0) 10(1 1)");
}

TEST_CASE("Generic CADD macros")
{
    const auto file = WriteGenericCaddMacro({Start(0, 0), P(10, 0), P(10, 5.5f), Marker(250)});
    CHECK(Between(Joined(file), "LW,  0;|", "|PU;") == "LI, 0, 0;|    10, 0;|LI, 10, 0;|    10, 5.5;|YC,  199;");
    CHECK(Text(ReadGenericCaddMacro(file).records) == "11(0 0) 10(10 0) 10(10 5.5)");

    const struct { const char *macro, *course; } cases[] = {
        {"po, 1, 2;", "1 2, 1 2 to 1 2, 1 2"},
        {"C2, 0, 0;|    0, 10;", "5 5, -5 0 to 5 10, 5 5"},
        {"A3, 0, 0;|    5, -5;|    10, 0;", "0 0, 0 -5 to 10 0, 10 0"},
        {"A3, 0, 0;|    10, 0;|    0, 0;", "0 0, 0 -5 to 10 5, 0 0"},
        {"A3, 0, 0;|    1, 1;|    2, 2;|C2, 1, 1;|    1, 1;", "nothing"},
    };
    for (const auto& c : cases) CHECK(Course(ReadGenericCaddMacro(Lines(c.macro)).records) == c.course);
}

TEST_CASE("shapes that begin at one corner stay two")
{
    const auto plate = Square(), pocket = Square(3);
    const TVectorArray line{Start(0, 0), P(-5, 0)};
    for (const auto& drawing : {plate + pocket, plate + line}) {
        CHECK(Text(ReadAsciiPoints(WriteAsciiPoints(drawing)).records) == Text(drawing));
        CHECK(Text(ReadGenericCaddMacro(WriteGenericCaddMacro(drawing)).records) == Text(drawing));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the holes of each tool get a layer from the current one on, at the size that the file names")
{
    CurrentLayer = 3;
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    WriteWholeFile("Holes.NCD", Lines("M48|M72|%|T1|X10000Y10000|T2|X10000Y20000"));
    Script::PressKeys("Holes.NCD\r");
    Script::PressButton("Ja");
    ImportExcellonDrill();
    CHECK(Script::Done());
    CHECK(Text(ReadVectorFile("Layer3.TMP")) == "11(25.4 25.4) 10(25.4 25.4)");
    CHECK(Text(ReadVectorFile("Layer4.TMP")) == "11(25.4 50.8) 10(25.4 50.8)");
}

TEST_CASE("drill files: a dot for each hole")
{
    const struct { TImported (*read)(std::string_view); const char *file, *records; } cases[] = {
        {ReadExcellon, "M48|T1C0.8|%|T3|X10000Y20000| Y-500|M30", "128(2 0) 11(10 20) 10(10 20) 11(10 -0.5) 10(10 -0.5)"},
        {ReadExcellon, "INCH,LZ|%|T2|T99X10000 Y20000|T0", "128(2 0) 11(25.4 50.8) 10(25.4 50.8)"},
        {ReadExcellon, "METRIC|%|T4|X10000Y0|T7|X20000", "128(2 0) 11(10 0) 10(10 0) 128(5 0) 11(20 0) 10(20 0)"},
        {ReadExcellon, "METRIC,TZ|T1C0.8|%|T1|X10.5Y-2|X.5|Y7.", "128(2 0) 11(10.5 -2) 10(10.5 -2) 11(0.5 -2) 10(0.5 -2) 11(0.5 7) 10(0.5 7)"},
        {ReadExcellon, "METRIC|T1C0.8|%|T1X1.5Y2", "128(2 0) 11(1.5 2) 10(1.5 2)"},
        {ReadExcellon, "M72|%|X1.5Y1", "11(38.1 25.4) 10(38.1 25.4)"},
        {ReadGerberDrill, "T5|X0125000Y-0100000|%|T2|X0120", "128(0 0) 11(12.5 10) 10(12.5 10) 128(1 0) 11(12 0) 10(12 0)"},
        {ReadGerberDrill, "X0Y0100000", "128(0 0) 11(0 10) 10(0 10)"},
        {ReadGerberDrill, "INCH|%|T2|X-1.5Y1", "128(1 0) 11(-38.1 25.4) 10(-38.1 25.4)"},
    };
    HighestLayer = 15;
    CurrentLayer = 2;
    for (const auto& c : cases) CHECK(Text(c.read(Lines(c.file)).records) == c.records);
    for (const auto read : {ReadExcellon, ReadGerberDrill}) {
        const auto manyTools = read(Lines("METRIC|%|T1|X010000Y010000|T16|X010000Y020000|T17|X010000Y030000"));
        CHECK(+manyTools.records.back().y == 30);
        CHECK(Tells(manyTools, NoticeMergedLayers));
        CHECK(read(Lines("%FSLAX46Y46*%|%MOMM*%|D10*|X10000000Y10000000D02*|X30000000Y10000000D01*|M02*")).problem == GetProgramText(7350));
    }
}

TEST_CASE("APT: one path, with heights counted from the start")
{
    const auto imported = ReadApt(Lines("$$ Lid|FROM/0,0,50|RAPID|goto/10,10,50|FEDRAT/2000|GOTO / 10, 10, 40|FEDRAT/MMPM,500|GOTO/20,10,40|"
                                        "SPINDL/24000|SPINDL/OFF|GOTO/20,10,50|GOTO/30,30,50|GOTO/30,30,49"));
    CHECK(Text(Drawn(imported.records)) == "11(10 10) 12(10 10 -10) 12(20 10 -10) 11(30 30) 12(30 30 -1)");
    const auto tools = CollectPathTools(imported.records);
    REQUIRE(tools.size() == 1);
    CHECK(ShortNumbers({tools[0].Tool.VXY, tools[0].Tool.Spd}, " ") == "0.5 24000");
    CHECK(imported.records.back().kind == KindPathEnd);
    CHECK(imported.warning.starts_with("$$ Lid\r\n"));
    CHECK(ReadApt(Lines("FEDRAT/100")).records.empty());
}
