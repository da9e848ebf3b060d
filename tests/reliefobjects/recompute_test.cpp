#include "reliefobjects/recompute.h"

#include "reliefobjects/objects.h"
#include "services/whole_files.h"
#include "store/undo.h"

namespace {

const TVectorArray Straight{Start(10, 10), P(30, 10)}, Across{Start(20, 2), P(20, 20)};

struct TPassUser : TObjectUser {
    TPassUser() { WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)}); }
    static std::string roof(int mode, const std::string& base = "0") { return "STRECK \"ROOF.PLI\" 1 " + std::to_string(mode) + ' ' + base + " 0"; }
};

}  // namespace

TEST_CASE("the objects of a layer are found among plain vectors")
{
    const TVectorArray layer{
        Start(0, 0, -1001), P(1, 0), Start(0, 1, -1001), P(1, 1),          // two elements of one object
        Start(0, 2, -1002), P(1, 2),
        Start(0, 3, -1000), P(1, 3), Start(0, 4, -33000), P(1, 4),          // no numbers
        Start(0, 5, -32999), P(1, 5),
    };
    std::string found;
    for (const auto& o : FindObjects(layer)) found += std::to_string(o.number) + ':' + std::to_string(o.first) + '-' + std::to_string(o.end) + ' ';
    CHECK(found == "1:0-4 2:4-6 31999:10-12 ");
}

TEST_CASE_FIXTURE(TPassUser, "the pass begins with nothing and combines the objects in their order")
{
    const struct { int first, second; float atCrossing; } cases[] = {
        {CombineAdd, CombineAdd, 5}, {CombineSubtract, CombineAdd, 1}, {CombineAdd, CombineCopy, 3}, {CombineAdd, CombineMin, 2},
        {CombineAdd, CombineAdd | CombineInactive, 2},
    };
    store(roof(CombineAdd), Straight);
    store(roof(CombineAdd), Across);
    for (const auto& c : cases) {
        CAPTURE(c.second);
        REQUIRE(WriteObjectProperties({{1, roof(c.first)}, {2, roof(c.second, "1")}}));
        CHECK(RecomputeReliefObjects());
        CheckHeights(relief(), {{20, 10, c.atCrossing}, {5, 25, 0}});
    }
}

TEST_CASE_FIXTURE(TPassUser, "a kept grid counts only while all that it was made from is the same")
{
    store(roof(CombineAdd), Straight);
    REQUIRE(RecomputeReliefObjects());
    auto kept = LoadReliefGrid(ReliefObjectBackupName(1));
    std::ranges::fill(kept.cells, 7000);      // so that it shows where it is used
    REQUIRE(SaveReliefGrid(kept, ReliefObjectBackupName(1), false));

    float expected = 2;
    SUBCASE("nothing has changed") { expected = 7; }
    SUBCASE("its line")
    {
        REQUIRE(WriteObjectProperties(1, roof(CombineAdd, "1")));
        expected = 3;
    }
    SUBCASE("its profile")
    {
        WriteProfile("ROOF.PLI", {Start(0, 4), P(4, 0)});
        expected = 4;
    }
    SUBCASE("its vectors") { REQUIRE(WriteVectorFile(LayerFileName(ReliefObjectLayer), TVectorArray{Start(10, 10, -1001), P(25, 10)})); }
    SUBCASE("the relief's step in height")
    {
        auto header = TestHeader();
        header.ZFactor = 0.002f;
        REQUIRE(CreateFilledRelief(header, 0));
    }
    REQUIRE(RecomputeReliefObjects());
    CheckHeights(relief(), {{20, 10, expected}});
}

TEST_CASE_FIXTURE(TPassUser, "an object that builds on the relief below follows a change of that")
{
    store(roof(CombineAdd), Straight);
    store("RSSKAL 2 5 0.01 0 0 0 1", Rectangle(15, 5, 25, 15));
    REQUIRE(RecomputeReliefObjects());
    CheckHeights(relief(), {{20, 10, 4}, {12, 10, 2}});
    REQUIRE(WriteObjectProperties(1, roof(CombineAdd, "1")));
    REQUIRE(RecomputeReliefObjects());
    CheckHeights(relief(), {{20, 10, 6}});
}

TEST_CASE_FIXTURE(TPassUser, "objects that give nothing are named in one box, and the others are all there")
{
    store("STRECK \"GONE.PLI\" 1 4 0 0", Across);
    store("NOKIND 1 2 3", Across);
    store(roof(CombineAdd), Straight);
    acknowledge();
    run(RecalculateObjects);
    CheckHeights(relief(), {{20, 10, 2}, {20, 18, 0}});
}

TEST_CASE_FIXTURE(TPassUser, "a relief that the objects didn't make can be brought back after the pass")
{
    auto imported = AllocReliefGrid(TestHeader(), 3000);
    REQUIRE(SaveWorkGrid(imported, ReliefFileName));
    store(roof(CombineAdd), Straight);
    REQUIRE(RecomputeReliefObjects());
    REQUIRE(RecomputeReliefObjects());
    CheckHeights(relief(), {{5, 25, 0}});
    CHECK(std::abs(ReadCurrentReliefHeader().RawMax - 2000) < 3);          // machining measures its depths from there
    RestoreUndoSnapshot(false);
    CheckHeights(relief(), {{5, 25, 3}});
}

TEST_CASE_FIXTURE(TPassUser, "a new object lies on a relief that was opened, and undo leaves that alone")
{
    constexpr int newLine = 1724, acceptRow = 7;
    auto opened = AllocReliefGrid(TestHeader(), 3000);
    REQUIRE(SaveWorkGrid(opened, ReliefFileName));
    pool(Straight);
    ChooseEntry(acceptRow);
    run(newLine);
    CheckHeights(relief(), {{20, 10, 4}, {5, 25, 3}});
    RestoreUndoSnapshot(false);
    CHECK(objects() == "");
    CheckHeights(relief(), {{5, 25, 3}});
}

TEST_CASE_FIXTURE(TPassUser, "objects on a picture have their heights, however fine or coarse its steps are")
{
    constexpr int newLine = 1724, acceptRow = 7;
    const struct { float step; int16_t white; } pictures[] = {{0.0002f, 30000}, {6, 1}};
    for (const auto& [step, white] : pictures) {
        CAPTURE(step);
        auto header = TestHeader();
        header.ZFactor = step;
        auto picture = AllocReliefGrid(header, white);
        REQUIRE(SaveWorkGrid(picture, ReliefFileName));
        pool(Straight);
        ChooseEntry(acceptRow);
        run(newLine);
        CheckHeights(relief(), {{20, 10, 7}, {5, 25, 6}});
        RestoreUndoSnapshot(false);
    }
}

TEST_CASE_FIXTURE(TPassUser, "heights that don't fit into the relief's cells are told, once for each command")
{
    constexpr int newLine = 1724, acceptRow = 7;
    store(roof(CombineAdd, "20"), Straight);
    REQUIRE(RecomputeReliefObjects());
    store(roof(CombineAdd, "20"), Across);
    acknowledge();
    run(RecalculateObjects);
    pool(Straight);                           // a new one, after which all are computed once more
    ChooseEntry(acceptRow);
    acknowledge();
    run(newLine);
}

TEST_CASE_FIXTURE(TPassUser, "\"Recalculate\" finds objects that lie in another layer")
{
    store(roof(CombineAdd), Straight);
    ReliefObjectLayer = 12;
    CountAllLayers();
    Script::PressButton("Nein");
    run(RecalculateObjects);
    CheckHeights(relief(), {{20, 10, 0}});
    Script::PressButton("Ja");
    run(RecalculateObjects);
    CHECK(ReliefObjectLayer == 15);
    CheckHeights(relief(), {{20, 10, 2}});
}
