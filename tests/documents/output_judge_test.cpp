#include "documents/output_judge.h"

#include "documents/path_records.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "tools/operation_list.h"
#include "ui/work_area.h"

namespace {

constexpr TToolRecord EndMill{.FEt = 4, .FrS = 1, .SnR = 1, .WSt = 3}, Engraver{.FEt = 3, .FrS = 0.1f, .FWi = 15, .SnR = 3, .WSt = 4};

TVectorArray PathOf(const TToolRecord& tool, const TVectorArray& records)
{
    TVectorArray path;
    StartPathHeader(path, 0, tool, 0);
    path.insert(path.end(), records.begin(), records.end());
    FinishPathHeader(path, 0);
    return path;
}

TVectorArray Square(float from, float to, float z)
{
    return {Start(from, from), Line(from, from, z), Line(to, from, z), Line(to, to, z), Line(from, to, z), Line(from, from, z)};
}

TVectorArray Rows(float apart, float z)
{
    TVectorArray rows;
    for (float y = 20; y < 40; y += apart)
        for (const auto& r : {Start(20, y), Line(20, y, z), Line(50, y, z)}) rows.push_back(r);
    return rows;
}

TVectorArray RowsFromCorner(float apart, float z)
{
    TVectorArray rows;
    for (float x = 20 + apart; x < 30; x += apart)
        for (const auto& r : {Start(20, x), Line(x, 20, z / 2), Line(20, x, z)}) rows.push_back(r);
    return rows;
}

TVectorArray Helix(float radius, float pitch, float depth)
{
    TVectorArray helix{Start(50 + radius, 50)};
    for (int i = 0; float(i) <= 36 * (depth / pitch + 1); i++) {
        const float angle = float(i) * 0.174533f;
        helix.push_back(Line(50 + radius * std::cos(angle), 50 + radius * std::sin(angle), std::min(depth, pitch * float(i) / 36)));
    }
    return helix;
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "a cutter that goes deeper at once than it is thick is told, whatever has taken the ground above away")
{
    PlateExtents.max = {KindBoxMax, 400, 400};
    const struct { const char* what; TVectorArray job; bool told; } cases[] = {
        {"at once", PathOf(EndMill, Square(20, 50, 4)), true},
        {"in passes", PathOf(EndMill, Square(20, 50, 2) + Square(20, 50, 4)), false},
        {"passes that skip one", PathOf(EndMill, Square(20, 50, 1) + Square(20, 50, 4)), true},
        {"an area at once", PathOf(EndMill, Rows(1.6f, 3)), true},
        {"an area in layers", PathOf(EndMill, Rows(1.6f, 1.5f) + Rows(1.6f, 3)), false},
        {"an area at once, in fine rows from its corner", PathOf(EndMill, RowsFromCorner(0.25f, 6)), true},
        {"so in layers", PathOf(EndMill, RowsFromCorner(0.25f, 1.5f) + RowsFromCorner(0.25f, 3)), false},
        {"a last round beside a cleared area",
         PathOf(EndMill, Rows(1.6f, 2) + Rows(1.6f, 4) + TVectorArray{Start(20, 19.8f), Line(20, 19.8f, 4), Line(50, 19.8f, 4)}), false},
        {"drilled", PathOf(EndMill, {Start(20, 20), Line(20, 20, 4)}), false},
        {"a helix with a flat turn", PathOf(EndMill, Helix(0.6f, 0.5f, 4)), false},
        {"a narrow helix", PathOf(EndMill, Helix(0.3f, 0.5f, 4)), false},
        {"beside a fine engraving on a large plate",
         PathOf({.FEt = 0.1f, .FrS = 0.1f, .FWi = 15, .SnR = 3, .WSt = 4}, Square(0, 400, 0.1f)) + PathOf(EndMill, Square(20, 50, 4)), true},
        {"a helix of one turn", PathOf(EndMill, Helix(0.6f, 4, 4)), true},
        {"after a thicker one", PathOf({.FEt = 3, .FrS = 3, .SnR = 3, .WSt = 5}, Square(20, 50, 3)) + PathOf(EndMill, Square(20, 50, 4)), false},
        {"beside the end of a thicker one's path",
         PathOf({.FEt = 4, .FrS = 3, .SnR = 3, .WSt = 5}, Rows(20, 2) + Rows(20, 4)) +
         PathOf(EndMill, {Start(20, 21.8f), Line(20, 21.8f, 4), Line(50, 21.8f, 4)}), false},
        {"a pointed tool of a thick shank", PathOf(Engraver, Square(20, 50, 3)), false},
        {"a laser beam", PathOf({.FEt = 3, .FrS = 0.1f, .SnR = 0.1f, .WSt = 1}, Square(20, 50, 3)), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        const auto lines = JudgeJob(c.job).lines;
        CHECK(lines.size() == (c.told ? 1 : 0));
        for (const auto& line : lines) CHECK(line.ends_with(GetProgramText(6430)));
    }
    const auto roughing = PathOf(EndMill, Square(20, 50, 2));
    CHECK(JudgeJob(PathOf(EndMill, Square(20, 50, 4)), roughing).lines.empty());
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a path whose tool isn't the one that the list has under its number is told")
{
    auto listed = EndMill;
    listed.FrText = "D2";
    StoreToolRecord(2, listed);
    auto wider = listed, other = listed;
    wider.FrS = 1.5f;
    other.FrText = "Relief Start", other.FrK = 1;
    const struct { TToolRecord tool; const char* line; } cases[] = {
        {listed, nullptr}, {{.FEt = 1, .FrS = 1, .WSt = 9}, nullptr},
        {wider, "T3 D2: Die Werkzeugliste hat andere Werte. Bitte die Bahnen neu berechnen."},
        {other, "T3 Relief Start + D2: Gleiche Werkzeugnummer, aber verschiedene Werkzeugdaten!"},
    };
    for (const auto& c : cases) {
        auto tool = c.tool;
        tool.FEt = 1;
        const auto lines = AllLines(JudgeJob(PathOf(tool, Square(20, 50, 1))));
        REQUIRE(lines.size() == (c.line ? 1 : 0));
        if (c.line) CHECK(lines[0] == c.line);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a path whose row of the tool list has changed is told, with both depths where they differ")
{
    auto listed = EndMill;
    listed.FrText = "D2";
    auto deeper = listed, wider = listed, slower = listed, plunging = listed, turning = listed, higher = listed, other = listed;
    deeper.FEt = 8, wider.FrS = 1.5f, slower.VXY = 0.8f, plunging.EVZ = 0.3f, turning.Spd = 9000, higher.Off = 5, other.WSt = 9;
    const struct { const char* what; TToolRecord now; const char* line; } cases[] = {
        {"as it was", listed, ""}, {"deeper", deeper, "Layer 5: T3 D2, 4.0 -> 8.0 mm: "}, {"another cutter", wider, "Layer 5: T3 D2: "},
        {"feed", slower, "Layer 5: T3 D2: "}, {"plunge feed", plunging, "Layer 5: T3 D2: "}, {"speed", turning, "Layer 5: T3 D2: "},
        {"flying height", higher, "Layer 5: T3 D2: "}, {"another number", other, ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        StoreToolRecord(2, listed);
        auto own = listed;
        own.FEt = 1;                           // as a bevel's pass has it
        auto path = PathOf(own, Square(20, 50, 1));
        path[2].z = ZOfLayer(5);
        LinkPathToOperation(path, 0, RecordCamOperation(OperationMadeOnce, Square(20, 50, 1), "", path, 2));
        StoreToolRecord(2, c.now), StoreToolRecord(7, listed);           // one that is alike doesn't count
        const auto lines = AllLines(JudgeJob(path));
        REQUIRE(lines.size() == (*c.line ? 1 : 0));
        if (*c.line) CHECK_MESSAGE(lines[0].starts_with(c.line), lines[0]);
        WriteToolToPathHeader(std::span(path).subspan(RecordsBeforeTool), c.now);                      // the user has the path follow
        CHECK(AllLines(JudgeJob(path)).empty());
        if (c.now.WSt != listed.WSt) continue;
        auto slowerStill = c.now;
        slowerStill.VXY = 0.5f;
        StoreToolRecord(2, slowerStill);
        REQUIRE(AllLines(JudgeJob(path)).size() == 1);
        CHECK(AllLines(JudgeJob(path))[0].starts_with("Layer 5: T3 D2: "));           // it has the list's depth
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a depth that changes in the list after a drawing was opened is told, that of a bevel's pass isn't")
{
    StoreToolRecord(2, EndMill);
    auto pass = EndMill;
    pass.FEt = 1;
    for (const auto& [tool, told] : {std::pair{EndMill, true}, {pass, false}}) {
        WriteVectorFile(LayerFileName(5), PathOf(tool, Square(20, 50, 1)));
        CountAllLayers();
        StoreToolRecord(2, EndMill);
        RecordToolsOfPaths();
        CHECK(AllLines(JudgeJob(ReadVectorFile(LayerFileName(5)))).empty());
        auto deeper = EndMill;
        deeper.FEt = 6;
        StoreToolRecord(2, deeper);
        CHECK(AllLines(JudgeJob(ReadVectorFile(LayerFileName(5)))).size() == size_t(told));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a path of an opened drawing is compared with the tools of the layers, not with those of modules behind them")
{
    auto ofModule = EndMill, ofLayer = EndMill;
    ofModule.FrText = "Relief", ofModule.FrK = ofModule.FrS, ofModule.FEt = 1;
    ofLayer.FrText = "D2";
    StoreToolRecord(LayerToolCount + 3, ofModule), StoreToolRecord(2, ofLayer);
    WriteVectorFile(LayerFileName(5), PathOf(ofModule, Square(20, 50, 1)));
    CountAllLayers();
    RecordToolsOfPaths();
    const auto lines = AllLines(JudgeJob(ReadVectorFile(LayerFileName(5))));
    REQUIRE(lines.size() == 1);
    CHECK(lines[0].starts_with("T3 Relief + D2: "));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "old paths share a line, and what to do comes once")
{
    constexpr int otherContours = 6761, otherRelief = 6700;
    const auto whatToDo = GetProgramText(7730) + ' ' + GetProgramText(7731);
    std::vector<TRecordedPath> paths(3);
    for (int i = 0; i < 3; i++) paths[i].layer = 8 + i, paths[i].change = otherContours;
    TJobFindings found;
    FindOldPaths(paths, found);
    CHECK(AllLines(found) == std::vector{"Layer 8, 9, 10: " + GetProgramText(otherContours) + ' ' + whatToDo});
    paths[1].change = otherRelief;
    FindOldPaths(std::span(paths).subspan(1, 1), found);
    REQUIRE(AllLines(found).size() == 3);
    CHECK(AllLines(found)[2] == whatToDo);
}
