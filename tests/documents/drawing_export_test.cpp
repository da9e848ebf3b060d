#include "documents/drawing_export.h"

#include "documents/lg1_export.h"
#include "paths/hole_properties.h"
#include "relief/relief_results.h"
#include "services/error_reporter.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "text/text_objects.h"
#include "tools/operation_list.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/status_message.h"

namespace {

std::string CollectedText() { return Text(ReadVectorFile(SelectionFile)); }
constexpr TToolRecord Engraver{.FEt = 0.2f, .FrS = 0.1f, .FWi = 15, .WSt = 1};
TVectorRecord R(int kind, float x = 0, float y = 0, float z = 0) { return {uint8_t(kind), x, y, z}; }

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "layers are collected in their order, with a mark before each")
{
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(1, 1), P(2, 2), P(3, 3, -10000), P(4, 4), R(255, 9, 9)});
    WriteVectorFile("Layer7.TMP", TVectorArray{Start(7, 7), P(8, 8)});
    WriteVectorFile(SelectionFile, TVectorArray{Start(0, 5), P(0, 6)});
    SetSelectionActive(true);                              // must be back in its layer, the collected file takes its place
    CHECK(WriteLayersForExport(SelectionFile, {7, 5, 3, 0}, false));
    CHECK(CollectedText() == "128(0 0 8) 11(7 7) 10(8 8) 128(2 0 4) 11(1 1) 10(2 2) 11(3 3) 10(4 4) 128(3 0 1) 11(0 5) 10(0 6)");
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(0 5) 10(0 6)");
    CHECK(MarkOwnLayers(SelectionFile));                   // for the program's own formats
    CHECK(CollectedText() == "128(7 0) 11(7 7) 10(8 8) 128(3 0) 11(1 1) 10(2 2) 11(3 3) 10(4 4) 128(0 0) 11(0 5) 10(0 6)");

    Script::PressButton("OK");                             // other layers hold something, and are switched off
    CHECK_FALSE(WriteLayersForExport(SelectionFile, {9, 10}, false));
    CHECK(ErrorCode == ErrorAborted);
    WriteVectorFile("Layer0.TMP", {}), WriteVectorFile("Layer3.TMP", {}), WriteVectorFile("Layer7.TMP", {});
    CountAllLayers();
    CHECK_FALSE(WriteLayersForExport(SelectionFile, {9, 10}, false));
    CHECK(ErrorCode == ErrorNoData);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "numbers in texts count on once a job has gone out, behind the last of a row")
{
    using TTexts = std::vector<std::string>;
    const struct { TTexts texts; int step; TTexts next; } cases[] = {
        {{"Nr. \b0041"}, 1, {"Nr. \b0042"}}, {{"\b-5 mm"}, 1, {"\b-4 mm"}}, {{"\b99"}, 1, {"\b100"}}, {{"\b+7"}, -8, {"\b-1"}}, {{"ohne 12"}, 1, {"ohne 12"}},
        {{"A\b7", "A\b9", "A\b8", "B\b8", "A\b50"}, 1, {"A\b10", "A\b12", "A\b11", "B\b9", "A\b51"}},
        {{"\b1", "\b2", "\b4"}, 1, {"\b5", "\b6", "\b8"}},                    // the third sign was taken out
        {{"\b5", "\b5", "\b3"}, -2, {"\b1", "\b1", "\b-1"}},
    };
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    StoreToolRecord(0, Engraver);
    for (const auto& c : cases) {
        CAPTURE(c.texts[0]);
        ResetTextStore();
        for (size_t i = 0; i < c.texts.size(); i++) {
            auto line = DefaultTextLine();
            line.text = c.texts[i];
            WriteTextLine(int(i) + 1, line);
        }
        auto header = ReadTextStoreHeader();
        header.serialStart = c.step;
        WriteTextStoreHeader(header);
        const auto texts = [] {
            TTexts found;
            for (const auto& slot : ReadTextStore().lines) found.push_back(slot.line.text.str());
            return found;
        };
        for (const auto& [isJob, wentOut] : {std::pair{true, false}, {false, true}, {true, true}}) {
            CHECK(WriteLayersForExport(SelectionFile, {0}, isJob));
            CHECK(VectorRecordCount(SelectionFile) > 5);
            if (wentOut) NoteExportWentOut();
            CountSerialNumbersOn();
            CHECK(texts() == (isJob && wentOut ? c.next : c.texts));
        }
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a number counts on, too, when the path of its text has gone out, and not with an old path")
{
    ConnectDrawingTexts();
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    StoreToolRecord(0, Engraver);
    auto line = DefaultTextLine();
    line.text = "Nr. \b007";
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    const auto letters = DrawingTexts.vectors(0);
    TVectorArray path;
    StartPathHeader(path, 0, Engraver, 0);
    LinkPathToOperation(path, 0, RecordCamOperation(OperationContourMilling, letters, "", letters, 0));
    path.insert(path.end(), letters.begin(), letters.end());
    FinishPathHeader(path, 0);
    WriteVectorFile("Layer5.TMP", path);
    CountAllLayers();

    for (const bool isOld : {false, true}) {
        if (isOld) Script::PressKey(Key::F2);              // "Continue" all the same
        CHECK(WriteLayersForExport(SelectionFile, {5}, true));
        CHECK(Script::Done());
        NoteExportWentOut();
        CountSerialNumbersOn();
        CHECK(ReadTextLine(1).text.str() == "Nr. \b008");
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
    REQUIRE(records.size() == PathHeaderLength + 4 + 1 + path.size());
    CHECK(Text({records.begin() + PathHeaderLength, records.begin() + PathHeaderLength + 5}) == "11(1 1) 10(2 2) 11(4 4) 10(5 5) 9(0 0)");
    CHECK(ToolFromHeaderRecords(records).WSt == 5);
    CHECK(MarkOwnLayers(SelectionFile));
    const auto marked = ReadVectorFile(SelectionFile);
    CHECK(Text({marked[0], marked[18]}) == "128(2 0) 128(4 0)");
    CHECK(Text({marked.begin() + 19, marked.end()}) == Text(path));

    WriteVectorFile("Layer6.TMP", TVectorArray{Start(1, 1), P(2, 2)});
    Script::PressKey(Key::F1);                             // "Continue", although it has no tool
    CHECK(WriteLayersForExport(SelectionFile, {4, 6}, true));
    CHECK(MarkOwnLayers(SelectionFile));
    CHECK(Script::Done());
    CHECK(CollectedText().ends_with(" 9(0 0) 128(6 0) 11(1 1) 10(2 2)"));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "what the machine would do wrong is told before the output")
{
    const struct { const char* what; TVectorArray layer; void (*answer)(); } cases[] = {
        {"nothing", {Start(1, 1), P(299, 1)}, [] {}},
        {"one straight line that leaves the plate", {Start(1, 1), P(301, 1)}, [] { Script::PressKey(Key::F2); }},
        {"objects that are no machining, once for all", {Start(1, 1, -1007), P(9, 1), Start(1, 5, -1008), P(9, 5)}, [] { Script::PressButton("OK"); }},
    };
    auto tool = ReadToolRecord(2);
    tool.WSt = 5;
    StoreToolRecord(2, tool);
    for (const auto& c : cases) {
        CAPTURE(c.what);
        c.answer();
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
    WriteVectorFile("Lines.TMP", TVectorArray{R(KindToolPlunge, 0, 0, 1), R(KindToolDepths, 2, 1, 5), R(KindPenUp, 8, 8, -3), Line(9, 9, 1)});
    CHECK(ConvertLinesForLg1("Lines.TMP", false, 1));
    CHECK(Text(ReadVectorFile("Lines.TMP")).ends_with("11(8 8) 12(8 8 -3) 12(9 9 1)"));
    WriteVectorFile("Lines.TMP", TVectorArray{R(KindEmpty, 0, 0, 4), Start(1, 1), P(2, 2), R(KindPathHead, 1, 0, 4)});
    CHECK(NormalizePathHeadersForLg1("Lines.TMP", true));
    CHECK(Text(ReadVectorFile("Lines.TMP")) == "11(1 1) 10(2 2) 6(1 0)");       // without the layers' own numbers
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
        const TVectorArray path{records.begin() + PathHeaderLength, records.end()};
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
        CHECK(Text({records.begin() + PathHeaderLength, records.end()}) == c.cut);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "drawn lines that have a tool path stay out beside paths, and each path keeps its own tool")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .WSt = 2});
    TVectorArray path;
    StartPathHeader(path, 0, {.FEt = 1, .FrS = 1, .WSt = 1}, 0);
    path.insert(path.end(), {Start(8, 8), P(9, 9)});
    FinishPathHeader(path, 0);
    const TVectorArray line{Start(9, 9), P(8, 8)}, engraving{Start(1, 1), P(2, 2)};
    const auto joined = [](TVectorArray a, const TVectorArray& b) { return a.insert(a.end(), b.begin(), b.end()), a; };
    const auto cut = [] {                      // with which tool, and from where
        std::string found;
        for (const auto& r : ReadVectorFile(SelectionFile)) {
            if (r.kind == KindToolNumber) found += "T" + std::to_string(int(r.z));
            if (r.kind == KindContour) found += " " + std::to_string(int(r.x)) + " ";
        }
        return found;
    };
    const struct { TVectorArray layer; const char* cut; bool told; } cases[] = {
        {joined(line, path), "T1 8 ", true}, {joined(path, line), "T1 8 ", true}, {joined(joined(line, path), engraving), "T1 8 T2 1 ", true},
        {joined(path, engraving), "T1 8 T2 1 ", false},
    };
    for (const auto& c : cases) {
        WriteVectorFile("Layer0.TMP", c.layer);
        CountAllLayers();
        CHECK(WriteLayersForExport(SelectionFile, {0}, true));             // without a question
        CHECK(cut() == c.cut);
        CHECK(ShowLeftMessages() == c.told);
    }
    WriteVectorFile("Layer0.TMP", line), WriteVectorFile("Layer3.TMP", path);
    CountAllLayers();
    CHECK(WriteLayersForExport(SelectionFile, {0}, true));                 // no path goes out
    CHECK(cut() == "T2 9 ");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "finished paths of a stamp that stay behind are told, until a layer brings them along")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .WSt = 1});
    TVectorArray path;
    StartPathHeader(path, 0, {.FEt = 1, .FrS = 1, .WSt = 1}, 0);
    path.insert(path.end(), {Start(8, 8), P(9, 9)});
    FinishPathHeader(path, 0);
    RecordSource(path, MadeFromDrawing);
    WriteVectorFile(WLayerFileName(3), path);
    for (const bool copied : {false, true}) {
        WriteVectorFile("Layer0.TMP", copied ? path : TVectorArray{Start(1, 1), P(2, 2)});
        CountAllLayers();
        REQUIRE(WriteLayersForExport(SelectionFile, {0}, true));
        CHECK(ShowLeftMessages() == !copied);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "one number for two tools is asked about, of layers and of finished paths")
{
    const TToolRecord own{.FEt = 1, .FrS = 1, .WSt = 2}, other{.FEt = 1, .FrS = 0.5f, .WSt = 2};
    const TToolRecord deeper{.FEt = 2, .FrS = 1, .WSt = 2}, third{.FEt = 1, .FrS = 0.5f, .WSt = 3};
    const TToolRecord drill{.FEt = 1, .FrS = 0.05f, .FWi = 59, .SnR = 1.5f, .WSt = 2}, wider{.FEt = 1, .FrS = 0.05f, .FWi = 59, .SnR = 2.5f, .WSt = 2};
    const TVectorArray line{Start(1, 1), P(2, 2)};
    const auto path = [&](const TToolRecord& tool) {
        TVectorArray records;
        StartPathHeader(records, 0, tool, 0);
        for (const auto& r : {Start(11, 11), P(12, 12)}) records.push_back(r);
        FinishPathHeader(records, 0);
        return records;
    };
    const auto both = [](TVectorArray a, const TVectorArray& b) { return a.insert(a.end(), b.begin(), b.end()), a; };
    StoreToolRecord(0, own);
    const struct { const char* what; TVectorArray first, second; bool asks; } cases[] = {
        {"a drawing and a path of its tool", line, path(deeper), false},
        {"a drawing and a path", line, path(other), true},
        {"a path and a path", path(own), path(other), true},
        {"paths in one layer, the second twice", {}, both(both(path(own), path(other)), path(other)), true},
        {"drills of another width", path(drill), path(wider), true},
        {"different numbers", line, path(third), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        WriteVectorFile("Layer0.TMP", c.first);
        WriteVectorFile("Layer4.TMP", c.second);
        if (c.asks) Script::PressKeys("\x1B");
        CHECK(WriteLayersForExport(SelectionFile, {0, 4}, true) != c.asks);
        CHECK(Script::Done());
        if (c.asks) Script::PressKey(Key::F2);             // all the same
        CHECK(WriteLayersForExport(SelectionFile, {0, 4}, true));
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "each shape of a group is cut as the group is marked, and none that shapes a relief")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 2, .WSt = 1, .STi = 1});
    WriteObjectProperties(1, "LINVER 1 2 3");
    const auto square = [](float x, TVectorRecord start) { return TVectorArray{start, P(x + 10, 10), P(x + 10, 20), P(x, 20), P(x, 10)}; };
    TVectorArray layer = square(10, Start(10, 10, MarkOutside));
    for (const auto& r : square(40, P(40, 10, PenUpDepth))) layer.push_back(r);
    for (const auto& r : {Start(70, 1, -1001), P(80, 1)}) layer.push_back(r);
    WriteVectorFile("Layer0.TMP", layer);
    REQUIRE(WriteLayersForExport(SelectionFile, {0}, true));
    auto cut = ReadVectorFile(SelectionFile);
    std::erase_if(cut, [](const auto& r) { return r.kind != KindPoint && r.kind != KindLine; });
    const auto box = VectorArrayExtents(cut);
    CHECK(Text(TVectorArray{{KindPoint, box.min.x, box.min.y}, {KindPoint, box.max.x, box.max.y}}) == "10(8 8) 10(52 22)");

    WriteVectorFile("Layer0.TMP", TVectorArray{Start(70, 1, -1001), P(80, 1)});
    CHECK_FALSE(WriteLayersForExport(SelectionFile, {0}, true));       // without a question for a tool
    CHECK(ErrorCode == ErrorNoData);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "what lies in a part is cut before the part's milling property cuts it out")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 2, .WSt = 1, .STi = 1});
    const auto contour = [](float from, float to, float mark) {
        return TVectorArray{Start(from, from, mark), P(to, from), P(to, to), P(from, to), P(from, from)};
    };
    auto layer = contour(10, 90, MarkOutside), opening = contour(40, 50, MarkInside), group = contour(20, 30, MarkInside);
    for (const auto& r : contour(60, 70, 0)) group.push_back(r.kind == KindContour ? P(r.x, r.y, PenUpDepth) : r);
    for (const auto& inner : {opening, group}) layer.insert(layer.end(), inner.begin(), inner.end());
    WriteVectorFile("Layer0.TMP", layer);
    REQUIRE(WriteLayersForExport(SelectionFile, {0}, true));
    const auto cut = ReadVectorFile(SelectionFile);
    const auto isOutside = [](const auto& r) { return IsLineTo(r) && r.x < 10; };
    const auto first = std::ranges::find_if(cut, isOutside);
    REQUIRE(first != cut.end());
    CHECK(std::none_of(first, cut.end(), [](const auto& r) { return IsLineTo(r) && r.x > 15 && r.x < 85 && r.y > 15 && r.y < 85; }));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "whatever goes round a part is asked about before a thick end mill cuts it on its line")
{
    const auto line = [](float x1, float y1, float x2, float y2) { return TVectorArray{Start(x1, y1), P(x2, y2)}; };
    const auto join = [](std::initializer_list<TVectorArray> parts) {
        TVectorArray all;
        for (const auto& part : parts) all.insert(all.end(), part.begin(), part.end());
        return all;
    };
    const TVectorArray square = Rectangle(20, 20, 80, 80);
    const TToolRecord endMill{.FEt = 1, .FrS = 1, .WSt = 1};
    const struct { const char* what; TVectorArray drawn; bool asks; TToolRecord tool; } cases[] = {
        {"a square", square, true, endMill},
        {"of single lines, in any order", join({line(20, 20, 80, 20), line(20, 80, 80, 80), line(80, 20, 80, 80), line(20, 80, 20, 20)}), true, endMill},
        {"with a gap", {Start(20, 20), P(80, 20), P(80, 80), P(20, 80), P(20, 21)}, true, endMill},
        {"a groove with corners", {Start(20, 20), P(80, 20), P(80, 80), P(20, 80)}, false, endMill},
        {"a way from an NC program", {Start(20, 20), Line(80, 20, 1), Line(80, 80, 1), Line(20, 20, 1)}, false, endMill},
        {"an engraver", square, false, {.FEt = 1, .FrS = 0.1f, .FWi = 15, .WSt = 1}},
        {"a thin end mill", square, false, {.FEt = 1, .FrS = 0.5f, .WSt = 1}},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.what));
        StoreToolRecord(0, c.tool);
        WriteVectorFile("Layer0.TMP", c.drawn);
        if (c.asks) Script::PressKeys("\r");
        CHECK(WriteLayersForExport(SelectionFile, {0}, true) != c.asks);
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "beside a path without a record, an engraver is asked about, too, before it follows an outline")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.1f, .FWi = 15, .SnR = 3, .WSt = 1});
    const TVectorArray groove{Start(5, 5), P(5, 80)}, square = Rectangle(20, 20, 80, 80);
    auto drawn = groove;
    drawn.insert(drawn.end(), square.begin(), square.end());
    for (const bool isKnown : {false, true}) {
        CAPTURE(isKnown);
        TVectorArray path;
        StartPathHeader(path, 0, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 2}, FamilyContours);
        if (isKnown) LinkPathToOperation(path, 0, RecordCamOperation(OperationMadeOnce, groove, "", groove));
        path.insert(path.end(), groove.begin(), groove.end());
        FinishPathHeader(path, 0);
        WriteVectorFile("Layer0.TMP", drawn), WriteVectorFile("Layer4.TMP", path);
        CountAllLayers();
        if (!isKnown) Script::PressKeys("\r");
        CHECK(WriteLayersForExport(SelectionFile, {0, 4}, true) == isKnown);
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a text that stays out beside a path isn't told to be milled on its lines, too")
{
    constexpr int staysOut = 6424, cutOnLine = 6975;
    CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 2});
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "T", line.x = line.y = 20, line.height = 20;
    WriteTextLine(1, line);
    TVectorArray path;
    StartPathHeader(path, 0, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 2}, FamilyContours);
    path.insert(path.end(), {Start(5, 5), P(5, 80)});
    FinishPathHeader(path, 0);
    for (const bool besidePath : {true, false}) {
        CAPTURE(besidePath);
        WriteVectorFile("Layer0.TMP", besidePath ? path : TVectorArray{});
        CountAllLayers();
        Script::PressKeys("\r");
        CHECK_FALSE(WriteLayersForExport(SelectionFile, {0}, true));
        CHECK((LastQuestion.find(GetProgramText(staysOut)) != std::string::npos) == besidePath);
        CHECK((LastQuestion.find(GetProgramText(cutOnLine)) != std::string::npos) != besidePath);
    }
}
