#include "formats/dxf/dxf_export.h"
#include "formats/dxf/dxf_import.h"

#include "fonts/hze_font.h"
#include "formats/shapes.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "support/limits.h"

namespace {

std::string Section(const std::string& name, const std::string& groups) { return groups.empty() ? "" : "0|SECTION|2|" + name + '|' + groups + "|0|ENDSEC|"; }

struct TDxf { std::string entities, blocks = {}, tables = {}, header = {}; };
std::string FileOf(const TDxf& dxf, std::string_view lineEnd = "\r\n")
{
    return Lines(Section("HEADER", dxf.header) + Section("TABLES", dxf.tables) + Section("BLOCKS", dxf.blocks) + Section("ENTITIES", dxf.entities) +
        "0|EOF", lineEnd);
}
TImported Read(const TDxf& dxf) { return ReadDxf(FileOf(dxf)).imported; }

const std::string Layers = "0|TABLE|2|LAYER|0|LAYER|2|0|6|CONTINUOUS|0|LAYER|2|Cut|6|CONTINUOUS|0|LAYER|2|"
    "A fold line with a name of more than 31 letters|6|DASHED"
                           "|0|ENDTAB|0|TABLE|2|LTYPE|0|LTYPE|2|DASHED|73|2|40|1.5|49|1|49|-0.5|0|LTYPE|2|CONTINUOUS|0|ENDTAB";

}  // namespace

TEST_CASE("DXF entities of straight lines")
{
    const struct { const char *entities, *records; } cases[] = {
        {"0|LINE|10|1|20|2|11|3|21|4", "11(1 2) 10(3 4)"},
        {"0|LINE|10|0|20|0|11|1|21|0|0|LINE|10|1|20|0|11|2|21|0", "11(0 0) 10(1 0) 11(1 0) 10(2 0)"},
        {"0|LINE| 10 |1e1|20|2|30|1|11|3|21|4|31|2", "11(10 2) 12(10 2 1) 12(3 4 2)"},
        {"0|POINT|10|5|20|6|0|POINT|10|5|20|6|30|2", "11(5 6) 10(5 6) 11(5 6) 10(5 6 2)"},
        {"0|ARC|10|42|40|0|51|90|0|CIRCLE|10|42|40|0|0|LINE|11|5|30|", "11(0 0) 10(5 0)"},
        {"0|LINE|11|five|0|LINE|11|5", "11(0 0) 10(5 0)"},
        {"0|SOLID|10|0|20|0|11|100|21|0|12|0|22|9|13|100|23|9", "11(0 0) 10(100 0) 10(100 9) 10(0 9) 10(0 0)"},
        {"0|POLYLINE|66|1|70|1|0|VERTEX|10|0|20|0|0|VERTEX|10|4|20|0|0|VERTEX|10|4|20|3|0|SEQEND", "11(0 0) 10(4 0) 10(4 3) 10(0 0)"},
        {"0|POLYLINE|70|4|0|VERTEX|10|9|20|9|70|16|0|VERTEX|10|0|20|0|70|8|0|VERTEX|10|4|20|0|70|8|0|SEQEND", "11(0 0) 10(4 0)"},
        {"0|POLYLINE|70|8|0|VERTEX|10|0|20|0|30|1|0|VERTEX|10|4|20|0|30|2|0|VERTEX|10|4|20|3|30|3|0|SEQEND", "11(0 0) 12(0 0 1) 12(4 0 2) 12(4 3 3)"},
        {"0|LINE|11|4|30|1e-9|31|1e-9", "11(0 0) 10(4 0)"},             // a CAD program's rounding
        {"0|POLYLINE|30|5|0|VERTEX|30|5|0|VERTEX|10|4|30|5|0|SEQEND|0|POLYLINE|30|5|0|VERTEX|0|VERTEX|10|4|0|SEQEND",
         "11(0 0) 12(0 0 5) 12(4 0 5) 11(0 0) 12(0 0 5) 12(4 0 5)"},
        {"0|POLYLINE|70|1|0|VERTEX|10|1|0|VERTEX|10|1|0|VERTEX|10|4|0|VERTEX|10|4|0|VERTEX|10|4|20|3|0|SEQEND", "11(1 0) 10(4 0) 10(4 3) 10(1 0)"},
        {"0|POLYLINE|0|VERTEX|10|0|20|0|42|1e-9|0|VERTEX|10|900|20|0|0|SEQEND", "11(0 0) 10(900 0)"},
        {"0|POLYLINE|70|1|0|SEQEND|0|MTEXT|10|7|20|7|1|x|0|LINE|67|1|11|9|0|LINE|67|0|11|5", "11(0 0) 10(5 0)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.entities);
        for (const char* lineEnd : {"\r\n", "\n", "\r"}) CHECK(Text(Drawn(ReadDxf(FileOf({c.entities}, lineEnd)).imported.records)) == c.records);
    }
}

TEST_CASE("lines without length are left-overs in others' DXF files, and drill points in our own, which tell no version")
{
    const std::string entities = "0|LINE|10|5|11|5|0|POLYLINE|0|VERTEX|10|7|0|VERTEX|10|7|0|SEQEND|0|POINT|10|9|0|LINE|10|3|11|3|31|2";
    CHECK(Text(Drawn(Read({entities}).records)) == "11(5 0) 10(5 0) 11(7 0) 10(7 0) 11(9 0) 10(9 0) 11(3 0) 12(3 0) 12(3 0 2)");
    CHECK(Text(Drawn(Read({.entities = entities, .header = "9|$ACADVER|1|AC1009"}).records)) == "11(9 0) 10(9 0) 11(3 0) 12(3 0) 12(3 0 2)");
}

TEST_CASE("a DXF drawing in metres keeps its short lines, roundings, holes and depths")
{
    const struct { const char* entities; size_t fewest; } cases[] = {
        {"0|POLYLINE|0|VERTEX|10|0|0|VERTEX|10|0.0005|0|VERTEX|10|0.0009|0|SEQEND", 3},
        {"0|POLYLINE|0|VERTEX|10|0|42|0.4142|0|VERTEX|10|0.001|20|0.001|0|SEQEND", 5},
        {"0|CIRCLE|40|0.0008", 10},
        {"0|LINE|11|0.1|30|0.0005|31|0.0005", 3},
    };
    for (const auto& c : cases) CHECK(Drawn(Read({.entities = c.entities, .header = "9|$INSUNITS|70|6"}).records).size() >= c.fewest);
}

TEST_CASE("DXF arcs and bulges, as they are and inside inserts")
{
    const std::string blocks = "0|BLOCK|2|Quarter|10|1|20|1|0|ARC|10|1|20|1|40|3|50|0|51|90|0|ENDBLK"
                               "|0|BLOCK|2|Outer|0|INSERT|2|Quarter|10|10|0|INSERT|2|Outer|10|50|0|ENDBLK";
    const struct { const char *entities, *course; } cases[] = {
        {"0|CIRCLE|10|10|20|20|40|5", "15 20, 5 15 to 15 25, 15 20"},
        {"0|ARC|10|0|20|0|40|5|50|90|51|0", "0 5, -5 -5 to 5 5, 5 0"},
        {"0|ARC|40|5|50|180|51|-180", "-5 0, -5 -5 to 5 5, -5 0"},
        {"0|POLYLINE|0|VERTEX|10|0|20|0|42|1|0|VERTEX|10|10|20|0|0|SEQEND", "0 0, 0 -5 to 10 0, 10 0"},
        {"0|POLYLINE|0|VERTEX|10|0|20|0|42|-1|0|VERTEX|10|10|20|0|0|VERTEX|10|12|20|0|0|SEQEND", "0 0, 0 0 to 12 5, 12 0"},
        {"0|INSERT|2|QUARTER|10|10|41|2|42|2|50|90|0|ATTRIB|10|77|0|SEQEND", "10 6, 4 0 to 10 6, 4 0"},
        {"0|INSERT|2|Quarter|41|-1", "-3 0, -3 0 to 0 3, 0 3"},
        {"0|INSERT|2|Quarter|41|2|42|3", "6 0, 0 0 to 6 9, 0 9"},
        {"0|INSERT|2|Quarter|41|0|42|0|0|INSERT|2|Quarter", "3 0, 0 0 to 3 3, 0 3"},
        {"0|ARC|10|-10|20|20|40|5|50|0|51|90|230|-1", "5 20, 5 20 to 10 25, 10 25"},          // seen from below
        {"0|INSERT|2|Quarter|10|9|230|-1", "-12 0, -12 0 to -9 3, -9 3"},
        {"0|INSERT|2|Outer|50|180", "-13 0, -13 -3 to -10 0, -10 -3"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.entities);
        const auto records = Read({c.entities, blocks}).records;
        CHECK(Course(records) == c.course);
        CHECK(ContourCount(records) == 1);
    }
    CHECK(Text(Drawn(Read({"0|INSERT|2|Line|10|5|50|90|70|2|71|2|44|10|45|20", "0|BLOCK|2|Line|0|LINE|11|1|0|ENDBLK"}).records)) ==
          "11(5 0) 10(5 1) 11(5 10) 10(5 11) 11(-15 0) 10(-15 1) 11(-15 10) 10(-15 11)");
    const auto ramp = Read({"0|POLYLINE|70|8|0|VERTEX|30|1|42|1|0|VERTEX|10|10|30|3|0|SEQEND"}).records;       // the arc has depths, too
    CHECK(+ramp[ramp.size() / 2].z == doctest::Approx(2).epsilon(0.05));
    const std::string circle = "0|CIRCLE|10|0|20|0|40|0.5", inches = "9|$INSUNITS|70|1";          // enlarged afterwards, it must still be round
    CHECK(Read({.entities = circle, .header = inches}).records.size() > 4 * Read({circle}).records.size());
}

TEST_CASE("DXF line types run on from line to line; layers are numbered as their table has them")
{
    const std::string fold = "|8|A fold line with a name of more than 31 letters";
    const auto imported = Read({"0|LINE" + fold + "|11|12|0|LINE" + fold + "|10|12|11|40|0|LINE|8|CUT|21|1|0|LINE|8|nowhere|6|DASHED|21|12", "",
        Layers, "9|$LTSCALE|40|10"});
    CHECK(Text(imported.records) == "128(2 0) 11(0 0) 10(10 0) 11(15 0) 10(25 0) 11(30 0) 10(40 0) 128(1 0) 11(0 0) 10(0 1) 128(0 0) 11(0 0) 10(0 10)");
    CHECK(Text(Drawn(Read({"0|LINE|6|Z|11|5", "", "0|LTYPE|2|Z|40|1|49|0|49|0"}).records)) == "11(0 0) 10(5 0)");
}

TEST_CASE("DXF texts keep their place, alignment and letters")
{
    const struct { const char *header, *groups; float x; int alignment; std::string_view text; } cases[] = {
        {"9|$DWGCODEPAGE|3|ANSI_1252", "10|10|20|20|30|1|1|B\xE4r", 10, 12 + 0x40, "Bär"_t},
        {"9|$DWGCODEPAGE|3|dos850", "10|-9|20|20|11|0|21|20|72|1|1|B\x84r \x82", 0, 26 + 0x40, "Bär é"_t},
        {"9|$ACADVER|1|AC1009", "10|7|20|20|1|%%c10 %%U%%p5%%176%%%, 20%%d%%", 7, 12 + 0x40, "Ø10 ±5°%, 20°%%"_t},
        {"9|$ACADVER|1|AC1021", "10|7|20|20|11|30|21|20|72|3|73|3|1|Bär\x08", 7, 12 + 0xC0, "Bär "_t},
    };
    for (const auto& c : cases) {
        CAPTURE(c.groups);
        const auto texts = Read({std::string("0|TEXT|40|5|0|TEXT|8|Cut|40|5|7|Standard|") + c.groups, "", Layers + "|0|STYLE|2|STANDARD", c.header}).texts;
        REQUIRE(texts.size() == 1);
        const auto line = texts.front();
        CHECK(line.text.str() == c.text);
        CHECK(line.font.str() == "STANDARD.HZE");
        CHECK(Text({P(line.x, line.y, line.height)}) == Text({P(c.x, 20, 5)}));
        CHECK(+line.alignment == c.alignment);
        CHECK(+line.layer == 1);
    }
}

TEST_CASE("DXF files that are damaged, empty or too much are refused")
{
    std::string multiplying = "0|BLOCK|2|B0|0|TEXT|1|x|40|1|0|ENDBLK";
    for (int i = 1; i < 40; i++) {
        const auto insert = "|0|INSERT|2|B" + std::to_string(i - 1);
        multiplying += "|0|BLOCK|2|B" + std::to_string(i) + insert + insert + "|0|ENDBLK";
    }
    const struct { std::string file, problem; } cases[] = {
        {FileOf({"0|LINE|1O|5"}), Refused(MessageUnreadable, 7).problem},
        {FileOf({"0|LINE|11|1e30"}), GetProgramText(4702)},
        {FileOf({"0|INSERT|2|missing"}), GetProgramText(MessageNothingThere)},
        {FileOf({"0|INSERT|2|B39", multiplying}), GetProgramText(3849)},
    };
    for (const auto& c : cases) CHECK(ImportProblem(ReadDxf(c.file).imported) == c.problem);
}

TEST_CASE("DXF is written as lines and arcs or as polylines")
{
    const std::string head = "  0|SECTION|  2|ENTITIES|", end = "  0|ENDSEC|  0|EOF";
    const TVectorArray bent{{KindLayer, 3, 0, 0}, Start(0, -0.0001f), P(12.5f, 3), {KindArc, 2, float(Pi / 2), float(-Pi / 2)}, P(14.5f, 1)};
    CHECK(Joined(WriteDxf(bent, {3})) == head + "  0|LINE|  8|3| 10|0.000| 20|0.000| 11|12.500| 21|3.000|"
                                                "  0|ARC|  8|3| 10|12.5000| 20|1.0000| 30|0.0| 40|2.0000| 50|0.0000| 51|90.0000|" + end);
    CHECK(Text(ReadDxf(WriteDxf({Start(1, 2), P(3, 4), Marker(15), Start(0, 0), P(5, 0)}, {3})).imported.records) ==
          "128(0 0) 11(1 2) 10(3 4) 128(15 0) 11(0 0) 10(5 0)");
    const TVectorArray byTool2{{KindToolNumber, 0, 0, 2}, Start(1, 2), P(3, 4)};
    CHECK(Joined(WriteDxf(byTool2, {3})).starts_with(head + "  0|LINE|  8|2|"));
    CHECK(Text(ReadDxf(WriteDxf(byTool2, {3})).imported.records) == "128(1 0) 11(1 2) 10(3 4)");
    const TVectorArray plunge{Start(1, 1), Line(1, 1, 2), Line(5, 1, 2)}, hole{Start(9, 9), Line(9, 9, 2)};
    CHECK(Text(Drawn(ReadDxf(WriteDxf(plunge + hole, {3})).imported.records)) == "11(1 1) 10(5 1) 11(9 9) 10(9 9)");
    CHECK(Joined(WriteDxf({Start(1, 2), Line(3, 4, 5), {KindLayer, 1, 0, 0}}, {3, DxfPolylines, 7})) ==
          head + "  0|POLYLINE|  8|7| 66|1| 10|0.0| 20|0.0| 30|0.0|  0|VERTEX|  8|7| 10|1.000| 20|2.000| 30|0.0|"
                 "  0|VERTEX|  8|7| 10|3.000| 20|4.000| 30|5.000|  0|SEQEND|  8|7|" + end);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "an exported DXF file reads back, without lines along rapid moves; a full disk spares the old one")
{
    WriteVectorFile("Job.TMP", Circle(50, 50, 20) + TVectorArray{{KindPenUp, 0, 0, -5}, P(10, 0)});
    REQUIRE(ExportDxfWithSavedOptions("Job.TMP", "Job.DXF"));
    const auto file = ReadWholeFile("Job.DXF");
    CHECK(file.size() < 1000);                             // arcs, not 180 lines
    const auto records = Drawn(ReadDxf(file).imported.records);
    CHECK(BoxText({records.begin(), records.end() - 2}) == "30 30 to 70 70");
    CHECK(Text({records.end() - 2, records.end()}) == "11(0 0) 10(10 0)");

    Script::PressButton("OK");
    WriteVectorFile("Job.TMP", Square());
    const TFullDisk disk(100);
    CHECK_FALSE(ExportDxfWithSavedOptions("Job.TMP", "Job.DXF"));
    CHECK(ReadWholeFile("Job.DXF") == file);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a DXF drawing in inches comes in at its size, and nothing that lies apart is joined; what was there stays")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(0, 0), P(40, 0)});
    WriteWholeFile("Inches.DXF", FileOf({"0|LINE|11|3|0|LINE|20|0.5|11|3|21|0.5|0|TEXT|8|Cut|40|1|1|North", "", "", "9|$ACADVER|1|AC1009|9|$INSUNITS|70|1"}));
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("Inches\r");
    for (const char* answer : {"Ja", "Ja"}) Script::PressButton(answer);       // size, join
    ImportDxf();
    CHECK(Script::Done());
    const auto layer = ReadVectorFile("Layer0.TMP");
    CHECK(ContourCount(layer) == 3);
    CHECK(Text({layer.begin(), layer.begin() + 2}) == "11(0 0) 10(40 0)");
    CHECK(BoxText({layer.begin() + 2, layer.end()}) == "0 0 to 76.2 12.7");
    CHECK(+ReadTextLine(1).height == doctest::Approx(25.4));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a far-off DXF map comes onto the plate, joined, with its texts and layer names")
{
    WriteWholeFile("Map.DXF", FileOf({"0|LINE|8|Cut|10|5000000.25|20|0|11|5000010.25|21|0|0|LINE|8|Cut|10|5000000.25|20|10|11|5000010.25|21|0"
                                      "|0|TEXT|8|Cut|10|5000002|20|3|40|4|1|North|0|LINE|8|Cut|10|5000000.25|20|0|11|5000000.25|21|10", "",
                                      Layers + "|0|STYLE|2|STANDARD", "9|$ACADVER|1|AC1024"}));
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("Map\r");
    for (const char* answer : {"OK", "Ja", "Ja", "OK", "Ja"}) Script::PressButton(answer);       // version, move, join, font, names
    ImportDxf();
    CHECK(Script::Done());
    const auto layer = ReadVectorFile("Layer1.TMP");
    CHECK(layer.size() == 4);
    CHECK(Course(layer).find(", 0 0 to 10 10, ") != std::string::npos);
    CHECK(ReadTextLine(1).text.str() == "North");
    CHECK(ReadTextLine(1).font.str() == DefaultFontFile);
    CHECK_FALSE(FileThere("STANDARD.HZE"));
    CHECK(ReadToolRecord(1).FrText.str() == "Cut");
}
