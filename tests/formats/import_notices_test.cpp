// No import looks like a success when it isn't one.
#include "formats/apt.h"
#include "formats/ascii_points.h"
#include "formats/cadd.h"
#include "formats/din_iso_import.h"
#include "formats/dxf/dxf_import.h"
#include "formats/eps/eps_import.h"
#include "formats/excellon_gerber.h"
#include "formats/hpgl/hpgl_import.h"
#include "formats/laser/baublys.h"
#include "formats/log/log_import.h"
#include "formats/mastercam/nci_import.h"
#include "formats/mastercam/point_files.h"
#include "formats/samples.h"
#include "formats/sor/sor_import.h"
#include "formats/wmf.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "ui/main_window.h"

namespace {

TImported Din(std::string_view text) { return ReadDinIsoProgram(text, {.WithTools = true}).imported; }
TImported Plot(std::string_view text) { return ReadHpgl(text, 1); }
TImported Nci(std::string_view text) { return ReadNci(text, NciPaths); }
TImported Doc(std::string_view text) { return ReadDocPoints(text); }
TImported Eps(std::string_view text) { return ReadIllustratorEps("%%EndProlog\n" + std::string(text), 2, 0); }
TImported Dxf(std::string_view text) { return ReadDxf(text).imported; }
TImported Entities(std::string_view text) { return Dxf(Lines("0|SECTION|2|ENTITIES") + std::string(text) + Lines("0|ENDSEC")); }

using TRead = TImported (*)(std::string_view);

}  // namespace

TEST_CASE("readers name what they pass over although it changes the result")
{
    const struct { TRead read; const char* file; int notice; const char* items = ""; } cases[] = {
        {Din, "G1 X0 Y0 Z5|G98 G81 X10 Y10 Z-3 R2|X20", NoticeCycles, "G81"},
        {Din, "G20|G1 X1 Y1", NoticeNotMillimetres, "G20"},
        {Din, "G1 X1 Y1|g1 x2|/X3|(x4)", NoticeLines, "2, 3"},
        {Din, "G91|G41 G1 X1 Y1", NoticeIncremental, "G91"},
        {Din, "G42 G1 X1 Y1", NoticeCompensation, "G42"},
        {Din, "G1 X1 Y1|G04 X2|G28 X0", NoticeAsMove, "G4, G28"},
        {Din, "G1 X0 Y0|G2 X10 R2", NoticeArc, "2"},
        {Plot, "IP0,0,8128,8128;SC0,10000,0,10000;PD1,1", NoticeScaling, "SC"},
        {Plot, "PU0,0;EA5,5;EW5,0,90", NoticeElements, "EA/RA, EW"},
        {Plot, "RO90;LBHi\3", NoticeTexts, "LB"},
        {Entities, "0|LWPOLYLINE|0|DIMENSION|0|LWPOLYLINE|0|SPLINE|67|1", NoticeElements, "LWPOLYLINE, DIMENSION"},
        {Entities, "0|ARC|40|1|51|90|210|1.0|0|LINE|210|1", NoticePlane, "ARC"},
        {Entities, "0|LINE|11|five", NoticeNumberLeftOut, "6"},
        {Entities, "0|INSERT|2|Screw", 6377, "Screw"},
        {Dxf, "0|SECTION|2|HEADER|9|$INSUNITS|70|9|0|ENDSEC", NoticeNotMillimetres, "$INSUNITS 9"},
        {Eps, "%%BeginSetup|0.1 0.1 scale|%%EndSetup|0 0 m 1 1 l S", NoticeScaling, "scale"},
        {Eps, "gsave 50 0 translate", NoticePlacement, "translate"},
        {Eps, "/Helvetica findfont 34 scalefont setfont 57 40 moveto (Praxis 12) show", NoticeTexts, "show"},
        {Eps, "/DejaVuSans 10 selectfont|0 0 m /P glyphshow", NoticeTexts, "glyphshow"},
        {Nci, "1013|1 3 0 1 1", 6384},
        {Nci, "1013|0 3 0 1 2", 6386},
        {Nci, "81|1 2 3|0|0 1 x", NoticeCycles, "81"},
        {Nci, "0|0 1 x", 6383, "Zeile 2"},
        {ReadExcellon, "%|X10000Y10000", 6388, "0.001 mm"},
        {ReadExcellon, "INCH,LZ|%|X01Y02", 6389, "01, 02"},
        {ReadExcellon, "METRIC,000.00|%|X100Y200", 6389, "METRIC,000.00"},
        {ReadExcellon, "METRIC|%|X100Y200G85X300Y200", NoticeLines, "3"},
        {ReadExcellon, "METRIC|T1C0.800|T02F200S65C1.2|T3|TCST,OFF|%|T1|X10000Y20000", NoticeTools, "T1C0.800, T02F200S65C1.2"},
        {ReadGerberDrill, "T1C0.0315|%|T1|X0100000Y0100000", NoticeTools, "T1C0.0315"},
        {ReadGerberDrill, "X-0100000Y0100000", 6390, "1"},
        {ReadApt, "CYCLE/DRILL,5|CUTCOM/OFF", NoticeCycles, "CYCLE"},
        {ReadApt, "GOTO/10,$|20,30", NoticeNumberAsZero, "1"},
        {ReadLogFile, "}|XY 1", NoticeUnknownFunction, "XY"},
        {ReadGenericCaddMacro, "RE, 0, 0;|    5, 5;", NoticeElements, "RE"},
        {RunSorProgram, "PR MAIN|DRAW 5 5|END", NoticeLines, "2"},
    };
    for (const auto& c : cases) {
        const auto imported = c.read(Lines(c.file));
        CAPTURE(std::string(c.file));
        CAPTURE(imported.warning);
        CHECK(Tells(imported, c.notice, c.items));
    }
    const auto figure = ReadIllustratorEps(Lines("/sc {scale} bind def /s {stroke} def|/DrawEllipse {|  x y translate|  0 0 1 0 360 arc|} def|%%EndProlog|"
                                                 "0.06 0.06 sc|n 5 5 3 3 0 360 DrawEllipse s|0 0 m 9 9 l s"), 2, 0);
    CAPTURE(figure.warning);
    CHECK(Tells(figure, NoticeScaling, "sc"));
    CHECK(figure.warning.find("DrawEllipse") != std::string::npos);
    const auto page = ReadIllustratorEps(Lines("/sc {scale} bind def /tr {translate} bind def|/pageheader {|-74.8 227.5 tr|0.06 0.06 sc|} bind def|%%EndProlog|"
                                               "pageheader|0 0 m 9 9 l s"), 2, 0);
    CHECK(Tells(page, NoticeScaling, "pageheader"));
    CHECK(Tells(ReadWmf(Metafile({{0x418, 0, 0, 9, 9}})), NoticeElements, "ELLIPSE"));
    CHECK(Tells(ReadBaublysMw3(WriteBaublysMw3(SampleToolPath(Square()))), 6393, "2 mm"));
}

TEST_CASE("readers are silent about what changes nothing")
{
    const struct { TRead read; const char* file; } cases[] = {
        {Din, "%Box1|G17 G21 G40 G54 G80 G90 G91.1 (max 3)|G4 P2|G1 X1 Y1 A0|M30"},
        {Plot, "IN;SC;RO0;LT;PW0.3;PG;PD1,1;PG;"},
        {Entities, "0|VIEWPORT|0|CIRCLE|40|1|210|0|220|0|230|1"},
        {Eps, "0 0 translate 1 1 scale|% 2 2 scale|/big {2 2 scale} def|0 0 m 1 1 l S"},
        {Nci, "0|0 1 1 5 -2|\x1A"},           // the last byte of many an old file
        {ReadLogFile, "}|GEO 1 1|GE 2 2|\x1A"},
        {ReadExcellon, "INCH,LZ|%|X010000Y0"},
        {ReadExcellon, "METRIC,TZ,000.000|%|X100Y-20000"},
    };
    for (const auto& c : cases) CHECK(c.read(Lines(c.file)).warning == "");
}

TEST_CASE("at a bad spot what was read stays, and the message names the line")
{
    const struct { TRead read; const char* file; int line; const char* records = "11(0 0) 10(5 0)"; } cases[] = {
        {Plot, "PD5,0;|PD1,x;PD7,7", 2},
        {ReadAsciiPoints, "PA 0 0 0|PE 5 0 0|PA 10 20|PE 7 7 0", 3},
        {ReadGenericCaddMacro, "LI, 0, 0;|    5, 0;|LI, 0, 0;|    10;|PO, 1, 1;", 4},
        {Dxf, "0|SECTION|2|ENTITIES|0|LINE|11|5|0|LINE|11|6", 12},
        {Eps, "0 0 m 14.17323 0 l S|1 1 m 2 c|S", 3},
        {Doc, "0 0 1|5 0 1|7 x|8 8 8", 3, "11(0 0) 12(0 0 1) 12(5 0 1)"},
    };
    for (const auto& c : cases) {
        const auto imported = c.read(Lines(c.file));
        CAPTURE(std::string(c.file));
        CHECK(Text(Drawn(imported.records)) == c.records);
        CHECK(imported.fault.find(LineText(c.line)) != std::string::npos);
    }
}

TEST_CASE("no reader makes a path with an impossible tool")
{
    const struct { TRead read; const char* file; } cases[] = {
        {Din, "T2 S-5 M3|G1 X1 Y1 Z-1 F300"},
        {Nci, "1001|1 1 1 2 1 1 0 -5000 -3|1|0 1 1 -1 100"},
        {ReadApt, "SPINDL/9000000|GOTO/1,1,1"},
    };
    for (const auto& c : cases) {
        const auto imported = c.read(Lines(c.file));
        const auto tools = CollectPathTools(imported.records);
        REQUIRE(tools.size() == 1);
        CHECK_FALSE(IsImplausibleTool(tools[0].Tool));
        CHECK(+tools[0].Tool.VXY > 0);
        CHECK(imported.warning.find(GetProgramText(NoticeToolValue)) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a box tells what an import left out, and Esc stops a long one")
{
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    WriteWholeFile("Scaled.PLT", "SC0,100,0,100;PD40,40;");
    Script::PressKeys("Scaled.PLT\r");
    Script::PressButton("OK");
    ImportHpgl();
    CHECK(Script::Done());
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(0 0) 10(1 1)");

    std::string plot;
    for (int i = 0; i < 20000; i++) plot += "PD" + std::to_string(i) + ",0;";
    TImported imported;
    PushKey('\x1B');
    Script::PressButton("Ja");
    CHECK_FALSE(ReadWatched(plot, [&] { imported = Plot(plot); }));
    CHECK(imported.records.size() < 20000);

    const auto calls = Lines("PR MAIN|CALL A 1 1 0 0 N 99999|END|PR A|DR 1 0|END");       // long, though its file is short
    PushKey('\x1B');
    Script::PressButton("Ja");
    CHECK_FALSE(ReadWatched(calls, [&] { imported = RunSorProgram(calls); }));
    CHECK(imported.records.empty());
}
