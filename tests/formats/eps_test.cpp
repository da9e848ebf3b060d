#include "formats/eps/eps_export.h"
#include "formats/eps/eps_import.h"
#include "formats/shapes.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/screen.h"

namespace {

TImported Read(const std::string& body, int curveSteps = 2)
{
    return ReadIllustratorEps(Lines("%!PS|9 9 m 8 8 L S|%%endprolog|%%BeginSetup|7 7 L|%%EndSetup|2.8346457 0 0 2.8346457 0 0 cm|" + body +
        "|%%Trailer|6 6 L"), curveSteps, 4);
}

}  // namespace

TEST_CASE("EPS: the paths behind the prolog")
{
    const struct { const char *body, *records; } cases[] = {
        {"1 2 m 3 2 L S", "11(1 2) 10(3 2)"},
        {"0 0 m 5 0 L 5 5 L f", "11(0 0) 10(5 0) 10(5 5) 10(0 0)"},
        {"0 0 m 5 0 L 5 5 L 6 6 m 7 6 L 7 7 L F", "11(0 0) 10(5 0) 10(5 5) 10(0 0) 11(6 6) 10(7 6) 10(7 7) 10(6 6)"},
        {"0 0 m 5 0 L 5 5 L 6 6 m 6 6 L f 7 7 m 7 7 L f 8 8 m 8 8 L s", "11(0 0) 10(5 0) 10(5 5) 10(0 0) 11(8 8) 10(8 8)"},       // fonts have such specks
        {"0 R|1 1 3 2 R S", "11(1 1) 10(3 1) 10(3 2) 10(1 2) 10(1 1)"},
        {"1 1 0 Lb 5 5 L|(9 9 m) Ln|/x 3 3 L|0 g 4 4 L|0 0 m 1 1 L N % 2 2 L", "11(0 0) 10(1 1)"},
        {"0 0 m 1 0 L B|%AI5_EndLayer--|%AI5_EndLayer--|0 1 m 1 1 L", "11(0 0) 10(1 0) 128(5 0) 11(0 1) 10(1 1)"},
        {"q 0 0 9 9 re W n 1 0 0 -1 0 9 cm 0 0 m 1 1 l S Q 2 2 m 3 3 l S", "11(0 9) 10(1 8) 11(2 2) 10(3 3)"},
        {"1 0 0 -1 0 9 cm q|10 M q 1 0 0 1 2 0 cm|0 0 m 1 1 l S Q|0 0 m 1 1 l S Q", "11(2 9) 10(3 8) 11(0 9) 10(1 8)"},
        {"q|[2 0 0 2 0 0] concat|1 1 m 2 2 L S|Q|1 1 m 2 2 L S", "11(2 2) 10(4 4) 11(1 1) 10(2 2)"},
        {"0 0 9 9 re|W|[1 0 0 -1 0 9] cm|[2 2] 0 d|0 0 m|1 1 l|S", "11(0 9) 10(1 8)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.body);
        CHECK(Text(Read(c.body).records) == c.records);
    }
    CHECK(Course(Read("0 0 moveto|0 8 8 8|8 0 curveto stroke").records) == "0 0, 0 0 to 8 6, 8 0");
    CHECK(Course(Read("0 0 m 8 8 8 0 v 16 8 16 0 Y").records) == "0 0, 0 0 to 16 3.6, 16 0");
    CHECK(Read("0 0 m|1 2 3 c").fault == FaultAt(764, 9));
    CHECK(Read("0 0 m 1-2 3 L").fault == FaultAt(MessageImpossible, 8));
    CHECK(ReadIllustratorEps("%!PS\n0 0 m 1 1 L S\n", 8, 0).problem == GetProgramText(MessageNothingThere));

    const auto picture = Read("8 8 8 [8 0 0 8 0 0] image|0123456789abcdef0123456789abcdef0123456789abcdef0123456789|c0ffee|"
        "mark currentfile|false 3 colorimage| mL(9cSf*_9u&gCv2<Y!8Qm_0l5R+mS1Ac'd(f7=*h3o4Kc)VzP9aT|m9c;Z~>|0 0 m 1 0 L S");
    CHECK(Text(picture.records) == "11(0 0) 10(1 0)");
    CHECK(picture.warning.starts_with(GetProgramText(NoticeElements) + " image, colorimage\r\n"));

    const std::string plain = "%!PS\n%%EndProlog\n0 0 m 72 0 L S\n", preview(20, 'L'), head{"\xC5\xD0\xD3\xC6\x20\0\0\0", 8};
    const auto withPreview = head + char(plain.size()) + std::string(3, '\0') + preview + plain + "5 5 m 6 6 L S\n";
    CHECK(Text(ReadIllustratorEps(withPreview, 8, 0).records) == "11(0 0) 10(25.4 0)");
    CHECK_FALSE(ReadIllustratorEps(head, 8, 0).problem.empty());
}

TEST_CASE("EPS is written in points, a path for each contour")
{
    const auto body = [](const TVectorArray& records, int mode) { return Between(Joined(WriteEps(records, mode)), " K|0.215 w|", "|U|%%Trailer|_E end"); };
    const TVectorArray open{Start(0, 0), P(25.4f, 20000)}, closed{Start(0, 0), P(25.4f, 0), P(0, 0)};
    CHECK(body(open + closed, EpsStroked) == "0.000 0.000 m|72.000 32767.000 L|S|0.000 0.000 m|72.000 0.000 L|0.000 0.000 L|s");
    CHECK(body(closed + SampleToolPath(open), EpsFilled) == "0.000 0.000 m|72.000 0.000 L|0.000 0.000 L|b|0.567 w|0.000 0.000 m|72.000 32767.000 L|B");
    CHECK(WriteEps(Square(25.4f), EpsFilled).find("%%BoundingBox:   0.000 0.000 72.000 72.000\r\n") != std::string::npos);

    const auto box = [](float low, float high) { return Rectangle(low, low, high, high); };
    const auto framed = box(0, 30) + box(5, 25) + box(10, 20);             // the innermost stands in the hole
    const auto filled = Joined(WriteEps(framed, EpsFilled));
    CHECK((filled.find("K|0.215 w|*u|") < filled.find("b|14.173 14.173 m") && filled.find("b|*U|28.346 28.346 m") != std::string::npos));
    CHECK(ContourCount(ReadIllustratorEps(WriteEps(framed, EpsFilled), 8, 0).records) == 3);
    const auto holeFirst = Joined(WriteEps(box(5, 25) + open + box(0, 30), EpsFilled));         // as it was sorted for cutting
    CHECK((holeFirst.find("K|0.215 w|*u|14.173 14.173 m") != std::string::npos && holeFirst.find("b|*U|0.000 0.000 m|72.000") != std::string::npos));

    TVectorArray zigzag{Start(0, 0)};
    for (int i = 1; i <= 2500; i++) zigzag.push_back(P(float(i), float(i % 2)));
    const auto back = ReadIllustratorEps(WriteEps(zigzag, EpsStroked), 8, 0).records;
    CHECK(ContourCount(back) == 3);
    CHECK(Text({back[1001], back[1002]}) == "10(1001 1) 11(1001 1)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a circle leaves as a few curves of an EPS file and comes back round")
{
    WriteVectorFile("Job.TMP", Circle(50, 50, 20));
    REQUIRE(ExportEpsWithSavedOptions("Job.TMP", "Job.EPS"));
    const auto file = ReadWholeFile("Job.EPS");
    CHECK(std::ranges::count(file, '\n') < 50);
    const auto records = ReadIllustratorEps(file, 8, 0).records;
    CHECK(BoxText(records) == "30 30 to 70 70");
    for (size_t i = 1; i < records.size(); i++)            // in the middle of a line, too
        CHECK(Length((PlaceOf(records[i - 1]) + PlaceOf(records[i])) * 0.5 - TPlanePoint{50, 50}) == doctest::Approx(20).epsilon(0.0005));
}
