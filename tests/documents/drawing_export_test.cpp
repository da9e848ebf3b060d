#include "documents/drawing_export.h"

#include "paths/hole_properties.h"
#include "services/error_reporter.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"

namespace {

std::string CollectedText() { return Text(ReadVectorFile(SelectionFile)); }
TVectorRecord R(int kind, float x = 0, float y = 0, float z = 0) { return {uint8_t(kind), x, y, z}; }

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "layers are collected in their order, with a mark before each")
{
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(1, 1), P(2, 2), P(3, 3, -10000), P(4, 4), R(255, 9, 9)});
    WriteVectorFile("Layer7.TMP", TVectorArray{Start(7, 7), P(8, 8)});
    WriteVectorFile(SelectionFile, TVectorArray{Start(0, 5), P(0, 6)});
    SetSelectionActive(true);                              // must be back in its layer, the collected file takes its place
    CHECK(WriteLayersForExport(SelectionFile, {7, 5, 3, 0}, false));
    CHECK(CollectedText() == "128(0 0) 11(7 7) 10(8 8) 128(2 0) 11(1 1) 10(2 2) 11(3 3) 10(4 4) 128(3 0) 11(0 5) 10(0 6)");
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(0 5) 10(0 6)");

    CHECK_FALSE(WriteLayersForExport(SelectionFile, {9, 10}, false));
    CHECK(ErrorCode == ErrorNoData);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "numbers in texts count on with every output")
{
    const struct { const char* text; int step; const char* next; } cases[] = {
        {"Nr. \b0041", 1, "Nr. \b0042"}, {"\b-5 mm", 1, "\b-4 mm"}, {"\b99", 1, "\b100"}, {"\b+7", -8, "\b-1"}, {"ohne 12", 1, "ohne 12"},
    };
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    for (const auto& c : cases) {
        CAPTURE(std::string(c.text));
        ResetTextStore();
        auto line = DefaultTextLine();
        line.text = c.text;
        WriteTextLine(1, line);
        auto header = ReadTextStoreHeader();
        header.serialStart = c.step;
        WriteTextStoreHeader(header);
        CHECK(WriteLayersForExport(SelectionFile, {0}, false));
        CHECK(ReadTextLine(1).text.str() == c.next);
        CHECK(VectorRecordCount(SelectionFile) > 5);           // and the text itself is there
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "with paths, every layer gets the head of its tool; tool paths stay as they are")
{
    auto tool = ReadToolRecord(2);
    tool.WSt = 5;
    tool.FrS = 0.5f;
    StoreToolRecord(2, tool);
    WriteVectorFile("Layer2.TMP", TVectorArray{Start(1, 1), P(2, 2), TVectorRecord{KindPenUp, 4, 4}, P(5, 5)});
    TVectorArray path;
    const size_t start = StartPathHeader(path, 1, tool, 0);
    path.push_back(Start(8, 8)), path.push_back(P(9, 9));
    FinishPathHeader(path, start);
    WriteVectorFile("Layer4.TMP", path);

    CHECK(WriteLayersForExport(SelectionFile, {2, 4}, true));
    const auto records = ReadVectorFile(SelectionFile);
    REQUIRE(records.size() == 12 + 4 + 1 + path.size());
    CHECK(Text({records.begin() + 12, records.begin() + 17}) == "11(1 1) 10(2 2) 11(4 4) 10(5 5) 9(0 0)");
    CHECK(ToolFromHeaderRecords(std::span(records).subspan(4, 8)).WSt == 5);
    CHECK(Text({records.begin() + 17, records.end()}) == Text(path));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "what the machine would do wrong is told before the output")
{
    const struct { const char* what; TVectorArray layer; int boxes; } cases[] = {
        {"nothing", {Start(1, 1), P(299, 1)}, 0},
        {"one straight line that leaves the plate", {Start(1, 1), P(301, 1)}, 1},
        {"objects that are no machining, once for all", {Start(1, 1, -1007), P(9, 1), Start(1, 5, -1008), P(9, 5)}, 1},
    };
    auto tool = ReadToolRecord(2);
    tool.WSt = 5;
    StoreToolRecord(2, tool);
    for (const auto& c : cases) {
        CAPTURE(c.what);
        for (int box = 0; box < c.boxes; box++) Script::PressButton("OK");
        WriteVectorFile("Layer2.TMP", c.layer);
        CHECK(WriteLayersForExport(SelectionFile, {2}, true));
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "vector files for machines that know points alone")
{
    const TVectorArray lines{Start(0, 0), Line(1, 1, -2), R(KindLayer, 3), R(KindPenUp, 5, 5), Line(6, 6, -4)};
    const struct { bool moves; const char* result; } cases[] = {
        {false, "11(0 0) 12(1 1 -2) 11(5 5) 12(6 6 -4)"},
        {true, "13(0 0 -5) 12(1 1 -2) 13(1 1 -5) 13(5 5 -5) 12(6 6 -4)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("Lines.TMP", lines);
        CHECK(ConvertLinesForLg1("Lines.TMP", c.moves, 1));
        CHECK(Text(ReadVectorFile("Lines.TMP")) == c.result);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "marked contours are cut beside their line, in passes down to the tool's depth")
{
    auto tool = ReadToolRecord(0);
    tool.WSt = 1;
    tool.FrS = tool.SnR = 2;
    tool.FEt = 3;
    tool.STi = 1;
    StoreToolRecord(0, tool);
    const struct { TCutOutMark mark; const char* cut; } cases[] = {
        {MarkInside, "1(102 52) 5(138 88 3)"},
        {MarkOutside, "1(98 48) 5(142 92 3)"},
        {MarkAsPath, "1(100 50) 5(140 90 3)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.mark);
        WriteVectorFile("Layer0.TMP", TVectorArray{Start(100, 50, float(c.mark)), P(140, 50), P(140, 90), P(100, 90), P(100, 50)});
        REQUIRE(WriteLayersForExport(SelectionFile, {0}, true));
        const auto records = ReadVectorFile(SelectionFile);
        const TVectorArray path{records.begin() + 12, records.end()};
        const auto box = VectorArrayExtents3D(path);
        CHECK(Text({box.min, box.max}) == std::string(c.cut));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "with rapid moves, each path is left straight up and entered straight down")
{
    const TVectorArray head{R(KindToolPlunge, 0, 0, 1), R(KindToolDepths, 2, 1, 1), R(KindToolNumber, 20000, 0, 1)};
    auto paths = head;
    paths.insert(paths.end(), {Start(0, 0), Line(5, 5, 2), R(KindPathEnd)});
    paths.insert(paths.end(), head.begin(), head.end());
    paths.insert(paths.end(), {Start(30, 30), P(40, 30)});
    WriteVectorFile("Paths.TMP", paths);
    CHECK(ConvertLinesForLg1("Paths.TMP", true, 1));
    const auto records = ReadVectorFile("Paths.TMP");
    CHECK(Text({records.begin() + 10, records.end()}) == "13(5 5 -1) 13(30 30 -1) 12(30 30 1) 12(40 30 1)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "neither an object's outline nor a stray depth is cut")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .WSt = 1});
    WriteObjectProperties(13, "BOHRUN 2.5");
    const auto triangle = [](float mark) { return TVectorArray{Start(1, 1, mark), P(9, 1), P(9, 9), P(1, 1)}; };
    const struct { TVectorArray layer; const char* cut; bool told; } cases[] = {
        {triangle(-1012), "9(0 0)", true},
        {triangle(-1013), "9(0 0)", true},
        {{R(KindToolDepths, 0.5f, 30, -5), Start(1, 1), P(9, 1)}, "156(0.5 1 1) 11(1 1) 10(9 1) 9(0 0)", false},
    };
    for (const auto& c : cases) {
        WriteVectorFile("Layer0.TMP", c.layer);
        if (c.told) Script::PressButton("OK");
        REQUIRE(WriteLayersForExport(SelectionFile, {0}, true));
        CHECK(Script::Done());
        const auto records = ReadVectorFile(SelectionFile);
        CHECK(Text({records.begin() + 12, records.end()}) == c.cut);
    }
}
