#include "formats/hpgl/hpgl_export.h"
#include "formats/hpgl/hpgl_import.h"
#include "formats/shapes.h"
#include "services/program_texts.h"

TEST_CASE("HP-GL: lines, pens and what is no drawing")
{
    const struct { const char *plot, *records; } cases[] = {
        {"IN;SP1;PU0,0;PD10,0,10,10;SP0;", "128(0 0) 11(0 0) 10(10 0) 10(10 10)"},
        {"pu100 100 pr pd 40-20\r\n1 1", "11(100 100) 10(140 80) 10(141 81)"},
        {"PD5,5;SP3;PA6,6;SP3;", "11(0 0) 10(5 5) 128(2 0) 11(5 5) 10(6 6)"},
        {"SP-3;PD;EA100,50;", "11(0 0) 10(100 0) 10(100 50) 10(0 50) 10(0 0)"},
        {"U 1,1 D 2,2", "11(1 1) 10(2 2)"},
        {"PD;LBPA 7,7 CI9\3;DT#;LB9,9#PE<=?_1;CO\"PA 8,8\";CO 1st circle;IP;PA1,1", "11(0 0) 10(1 1)"},
        {"\x1B%-12345X@PJL SET PAPER=A4\n\x1B%0B\x1B.I81;;17:\x1B.(PD1,1\x1B&l0O", "11(0 0) 10(1 1)"},
        {"PD;AT1,1,2,2;CI0", "11(0 0) 10(2 2)"},
        {"PR;PU1,1PD4,0;IN;PA9,9;PD8,8", "11(1 1) 10(5 1) 11(9 9) 10(8 8)"},       // a second plot
    };
    for (const auto& c : cases) {
        CAPTURE(c.plot);
        CHECK(Text(ReadHpgl(c.plot, 1).records) == c.records);
    }
    CHECK(ReadHpgl("IN;LT2,4;PW0.3;LT;EA1,1", 1).remark == GetProgramText(284) + " LT PW EA ");
    for (const char* broken : {"PD1,x;PU3,4", "PD1,1;\x1B.I81", "PD1.2.3,4", "PD1"}) CHECK_FALSE(ReadHpgl(broken, 1).fault.empty());
}

TEST_CASE("HP-GL: arcs")
{
    const struct { const char *plot, *course; } cases[] = {
        {"PU400,0;AA0,0,90;", "10 0, 0 0 to 10 10, 0 10"},
        {"PU400,0;TA;AR-400,0,-18000,0;", "10 0, -10 -10 to 10 0, -10 0"},
        {"CI400;", "10 0, -10 -10 to 10 10, 10 0"},
        {"PU400,0;AT0,400,-400,0", "10 0, -10 0 to 10 10, -10 0"},
        {"PU400,0;RT-400,-400,-800,0", "10 0, -10 -10 to 10 0, -10 0"},
        {"PU2000000,2000000;AT2000400,2000400,2000800,2000000", "50000 50000, 50000 50000 to 50020 50010, 50020 50000"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.plot);
        CHECK(Course(ReadHpgl(c.plot, 0.025).records) == c.course);
    }
    const auto afterCircle = ReadHpgl("PU5,5;CI2,45;PD9,9", 1).records;
    CHECK(afterCircle.size() == 26 + 2);
    CHECK(Text({afterCircle.end() - 2, afterCircle.end()}) == "11(5 5) 10(9 9)");
}

TEST_CASE("HP-GL is written in steps, with a pen for each layer or tool")
{
    const struct { TVectorArray records; const char* plot; } cases[] = {
        {{Start(10, 5), P(20, 5)}, "SP1;|PU400,200;|PD800,200;"},
        {{Marker(11), Start(1, 1), P(1, 1), Marker(2), Start(-1, 0), Line(-1, 0, 2)}, "SP12;|PU40,40;|PD40,40;|PD39,40;|SP3;|PU-40,0;|PD-40,0;|PD-41,0;"},
        {SampleToolPath({Start(0, 0), P(0, 0), P(5e6f, 0), P(0, 0)}), "SP3;|PU0,0;|PD0,0;|PD1000000,0;|PD0,0;"},
    };
    for (const auto& c : cases) CHECK(Joined(WriteHpgl(c.records, {.Separator = ','})) == std::string("IN;|VS38;|") + c.plot + "|PU0,0;|SP0;");
    CHECK(Text(ReadHpgl(WriteHpgl(Square(), {.OriginX = 40}), 0.025).records) == "128(0 0) 11(1 0) 10(11 0) 10(11 10) 10(1 10) 10(1 0)");
}
