#include "formats/zei_drawing.h"

#include "fonts/zei_font.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/raw_curves.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "tools/path_file_tools.h"

using namespace std::string_literals;

namespace {

TVectorArray PathOf(int index, const TVectorArray& points)
{
    TVectorArray path;
    StartPathHeader(path, index, {.FEt = 1, .Off = 0}, 50);
    path.insert(path.end(), points.begin(), points.end());
    FinishPathHeader(path, 0);
    return path;
}

TVectorArray DrawingOfFile(std::string_view name) { return LoadZeiTable(ReadWholeFile(name)).glyphs[ZeiDrawingCharacter].records; }

}  // namespace

TEST_CASE("the bytes of a ZEI drawing")
{
    const auto files = BuildZeiFromVectors({Start(0, 0.29f), P(10, -3.259f)}).value();
    REQUIRE(files.size() == 1);
    CHECK(files[0].starts_with("\x14ubu 86            20"));
    CHECK(files[0].substr(21 + 6 * 33, 12) == "\0\0\0\0\0\0\0\0\0\0\x14\0"s);
    CHECK(files[0].substr(627) == "\x0A\x02\0\0\0" "A\0\0\x1D\x0A" "\x0A\x02\x0A\0\0" "E\x03\0\x7D\x0A\0"s);
    CHECK(!BuildZeiFromVectors({Start(0, 0), P(70000, 0)}));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a long line goes on in the next file without drifting; a shorter drawing leaves no old file behind")
{
    TVectorArray line{Start(0, 0)};
    for (int i = 0; i <= 5000; i++) line.push_back(Line(float(i) * 0.013f, 1, float(i) * 0.0004f));
    REQUIRE(WriteZeiDrawing(line, "SCHILDER.ZEI"));
    const auto first = DrawingOfFile("SCHILD01.ZEI"), second = DrawingOfFile("SCHILD02.ZEI");
    CHECK(std::abs(first.back().x - second[1].x) < 0.011);
    CHECK(std::abs(first.back().z - second[1].z) < 0.011);
    CHECK(Text({second.back()}) == "12(65 1 2)");

    Script::PressButton("Ja");
    REQUIRE(WriteZeiDrawing({Start(0, 0), P(1, 1)}, "SCHILDER.ZEI"));
    CHECK(!FileThere("SCHILD02.ZEI"));
}

TEST_CASE("arcs in a row don't drift away from the drawing, and go on in the next file")
{
    constexpr int arcs = 5000;
    constexpr float radius = 0.509f;
    TVectorArray wave{Start(0, 0)};
    for (int i = 0; i < arcs; i++) wave.push_back({KindArc, radius, float(Pi), float(-Pi)});
    wave.push_back(Line(2 * radius * arcs, 1, 0.5f));
    const auto files = BuildZeiFromVectors(wave);
    REQUIRE(files);
    const auto linesOf = [](const std::string& file) { return ResolveRawRecords(LoadZeiTable(file).glyphs[ZeiDrawingCharacter].records); };
    for (size_t i = 1; i < files->size(); i++) CHECK(PointDistance(linesOf(files->at(i - 1)).back(), linesOf(files->at(i))[0]) < 0.05);
    CHECK(Text({linesOf(files->back()).back()}) == "12(5090 1 0.5)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a ZEI project has a letter for each path, and comes back as tool paths")
{
    TVectorArray paths;
    for (const auto& path : {PathOf(0, {Start(1, 1), P(2, 1)}), PathOf(11, {Start(5, 5), Line(5, 5, 0.5f), Line(6, 5, 2)}), PathOf(0, {Start(1, 3), P(2, 3)})})
        paths.insert(paths.end(), path.begin(), path.end());
    REQUIRE(WriteZeiProject(paths, "PLATTE.ZEI"));
    auto back = ReadZeiProject("PLATTS01.ZEI").records;
    CHECK(+ToolFromHeaderRecords(back).FEt == 2);
    std::erase_if(back, [](const auto& r) { return r.kind < KindPathEnd || r.kind > KindLine; });
    CHECK(Text(back) == "11(5 5) 12(5 5 0.5) 12(6 5 2) 9(0 0) 11(1 1) 10(2 1) 11(1 3) 10(2 3) 9(0 0)");

    REQUIRE(WriteZeiProject(PathOf(0, {Start(1, 1), Line(2, 1, 0.4f), Start(1, 3), P(2, 3), Line(3, 3, 0.5f)}), "TABS.ZEI"));
    const auto tabs = ReadZeiProject("TABS101.ZEI").records;
    CHECK(+ToolFromHeaderRecords(tabs).FEt == 0);                        // one rises from a flat line, so that lies deeper than 0.4

    REQUIRE(WriteZeiProject(PathOf(0, {Start(1, 1), P(2, 1), Start(1, 3), Line(1, 3, 0.4f), Line(3, 3, 0.4f)}), "LINE.ZEI"));
    const auto flatBesideLine = ReadZeiProject("LINE101.ZEI").records;
    CHECK(+ToolFromHeaderRecords(flatBesideLine).FEt == 0);              // the flat line doesn't rise to the other one

    auto withEmptyPath = PathOf(1, {});
    withEmptyPath.insert(withEmptyPath.end(), paths.begin(), paths.end());
    REQUIRE(WriteZeiProject(withEmptyPath, "EMPTY.ZEI"));
    CHECK(CollectPathTools(ReadZeiProject("EMPTY101.ZEI").records).size() == 2);

    StoreToolRecord(0, {.FEt = 1.5f, .Off = 3, .WSt = 1});
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("PLATT101.ZEI\r0,5\r"); // the depths count from a safe height of 0.5
    ImportZeiProject();
    CHECK(Script::Done());
    const auto tools = CollectPathTools(ReadVectorFile("Layer0.TMP"));
    REQUIRE(tools.size() == 2);
    CHECK(+tools[0].Tool.FEt == 1.5f);
    CHECK(+tools[0].Tool.Off == 0.5f);
    CHECK(+tools[1].Tool.FEt == 1.5f);        // a flat one says nothing of its depth
    for (const char* name : {"PLATTE1.ZEI", "A.ZEI", "PLATT_01.ZEI"}) CHECK(ReadZeiProject(name).problem == GetProgramText(3));
}
