// Every reader with files that were changed at random, for a second or as long as VOXA_FUZZ_SECONDS says.
// A file is refused, or gives contours that begin with their start and tool paths that end, which the drawing can show.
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
#include "formats/mastercam/nci_export.h"
#include "formats/mastercam/nci_import.h"
#include "formats/mastercam/point_files.h"
#include "formats/pdf/pdf_content.h"
#include "formats/samples.h"
#include "formats/sor/sor_import.h"
#include "formats/wmf.h"
#include "store/screen.h"
#include "support/mutations.h"

namespace {

struct TReader { const char* name; TImported (*read)(std::string_view); std::string file; };

std::vector<TReader> Readers()
{
    const auto path = SampleToolPath({Start(1, 2), P(5, 2), Line(5, 6, 1)});
    const std::string page = "q 2 0 0 2 1 1 cm 0 0 m 5 0 l 1 2 3 4 5 6 c h S 1 1 2 2 re W n /F Do Q 3 3 m 1 2 3 4 v 5 6 7 8 y f BI /W 1 ID x EI";
    return {
        {"APT", ReadApt, Lines("$$ Lid|CUTTER/3|FROM/0,0,50|RAPID|FEDRAT/500|SPINDL/9000|GOTO/10,10,40|GOTO/20,10,50")},
        {"ASCII", ReadAsciiPoints, Lines("BT 1 0 0|W3 Name|W7 1 2 3|PA 0 5 0|KR 5 1.5 3.1|B1 1 1 0|B2 2 2 0|BE 3 0 0|ST 0 0 0|SP 1 2 0|"
         "SP 3 4 0|ST 5 5 0|P3 1 1 1")},
        {"DIG", ReadBaublysDig, WriteBaublysDig(path)},
        {"DIN/ISO", [](std::string_view t) { return ReadDinIsoProgram(t, {.WithTools = true}).imported; },
         Lines("%|T3 M6|S9000|G0 X20 Y10 Z5|G1 Z-1 F300|G2 X30 Y10 I5 J0|G3 X40 Y20 R10 Z-2|(end)|M30")},
        {"DOC", [](std::string_view t) { return ReadDocPoints(t); }, Lines("1 2 3|4.5 5E1 -6|7 8 9")},
        {"DXF", [](std::string_view t) { return ReadDxf(t).imported; },
         Lines("0|SECTION|2|BLOCKS|0|BLOCK|2|B|0|ARC|10|1|20|1|40|5|50|0|51|90|0|ENDBLK|0|ENDSEC|0|SECTION|2|ENTITIES|0|INSERT|2|B|41|2|50|30|"
               "0|POLYLINE|8|Cut|70|1|0|VERTEX|10|1|20|2|42|0.5|0|VERTEX|10|5|20|2|0|SEQEND|0|CIRCLE|40|3|0|TEXT|40|4|1|North|0|ENDSEC|0|EOF")},
        {"EPS", [](std::string_view t) { return ReadIllustratorEps(t, 8, 0); }, Lines("%%EndProlog|1 1 3 2 R s|%AI5_EndLayer--|" + page + "|%%Trailer")},
        {"Excellon", ReadExcellon, Lines("M48|INCH|T1C0.8|%|T3|X10000Y20000|Y-500")},
        {"FIA", [](std::string_view t) { return ReadFiaPoints(t); }, Lines("X1 Y2 Z3|X4|M5|Y7 Z-1")},
        {"Gerber", ReadGerberDrill, Lines("%|T2|X0125000Y0100000|X0120")},
        {"HP-GL", [](std::string_view t) { return ReadHpgl(t, 0.025); },
         "\x1B.I81:IN;SP2;PU40,0;PD400,0;CI100,5;AA0,0,90;PR;RT10,10,20,0;ER5,5;DT#;LBHi#TA;AR9,9,900;"},
        {"LOG", ReadLogFile, Lines("SCALE=1000|OFFSET=1,2,0|}|DF 2|WV 1 20 5 9000|GEO 1 1|GW 5 30|KWP 5 90 90|KEN 0 0 5 5|KV 3 1 1|MAF 2|"
         "EB 3|GE 1 1|GR 2 3|GD 4 4 1")},
        {"MCR", ReadGenericCaddMacro, Lines("LI, 0, 0;|    9, 0;|PO, 1, 1;|C2, 0, 0;|    0, 10;|A3, 0, 0;|    5, -5;|    10, 0;")},
        {"MW3", ReadBaublysMw3, WriteBaublysMw3(path)},
        {"NCI", [](std::string_view t) { return ReadNci(t, NciPaths); }, WriteNci(path + TVectorArray{{KindArcCentre, 3, 3, 1}, P(1, 1)}, {})},
        {"PDF", [](std::string_view t) { return ReadPdfPage(TPdfFile(std::string(t)), 1, 8).imported; }, PdfOf({{page, "/Rotate 90"}}, "0 0 m 1 1 l S")},
        {"SOR", RunSorProgram, Lines("PR MAIN|WZ 2|M 1 1|D 10 1|R 2|D 10 10|OB 0 90 5|O 0 0 9 9 0 +|OP 0 0 1 2 3 1|CALL A 1 2 0 30 X 2|END|"
         "PR A|OK 3|D3A 1 1 1|END")},
        {"WMF", ReadWmf, Metafile({{0x20C, 600, 600}, {0x324, 3, 0, 0, 9, 0, 9, 9}, {0x538, 2, 2, 2, 0, 0, 3, 0, 0, 3, 0, 6}}, true)},
    };
}

// Changed bytes seldom make another number of a text.
std::string WithOddNumbers(std::string text)
{
    constexpr std::string_view numbers[] = {"0", "-1", "0.0001", "360", "99999", "-32768", "2147483648", "1e30", "1e-30", "nan",
        "999999999999999999999999999999999999999999"};
    for (int changes = 1 + Below(3); changes > 0; changes--) {
        const size_t start = std::min(text.find_first_of(Digits, size_t(Below(text.size()))), text.size());
        text.replace(start, text.find_first_not_of(NumberCharacters, start) - start, numbers[Below(std::size(numbers))]);
    }
    return text;
}

bool IsWellFormed(const TVectorArray& records)
{
    bool placed = false;
    int openPaths = 0;
    for (const auto& r : records) {
        if ((r.kind == KindPoint || r.kind == KindLine) && !placed) return false;
        placed = placed || r.kind == KindContour || r.kind == KindPenUp;
        openPaths += (r.kind == KindPathHead) - (r.kind == KindPathEnd);
    }
    return openPaths == 0;
}

void ShowAndForget(const TImported& imported)
{
    CHECK(AddImportToDrawing({imported.records, imported.markersChooseLayers}));
    for (int layer = 0; layer <= HighestLayer; layer++) CreateEmptyFile(LayerFileName(layer));
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "no reader crashes, hangs or gives broken contours, whatever its file holds")
{
    const auto readers = Readers();
    for (const auto& reader : readers) {
        CAPTURE(std::string(reader.name));
        REQUIRE(ImportProblem(reader.read(reader.file)) == "");
    }
    std::vector<std::string> boxes;
    Script::LeaveAllBoxes(boxes);            // about tools that are impossible or have no feed
    ForRandomSeeds([&] {
        for (const auto& reader : readers) {
            const auto file = Below(2) ? Mutated(reader.file) : WithOddNumbers(reader.file);
            CAPTURE(std::string(reader.name));
            CAPTURE(file);
            const auto imported = reader.read(file);
            if (!ImportProblem(imported).empty()) continue;
            REQUIRE(IsWellFormed(imported.records));
            if (imported.texts.empty() && Below(10) == 0) ShowAndForget(imported);
        }
    });
}
