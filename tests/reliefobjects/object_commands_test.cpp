#include "relief/dialog/selection_vectors.h"
#include "reliefobjects/object_list.h"
#include "reliefobjects/objects.h"
#include "reliefobjects/recompute.h"
#include "store/undo.h"
#include "ui/widgets/button_bar.h"

namespace {

// Three lines, one above the other; the middle one has two contours.
struct TThreeObjects : TObjectUser {
    TThreeObjects()
    {
        WriteProfile("ROOF.PLI", {Start(0, 2), P(2, 0)});
        store("STRECK \"ROOF.PLI\" 1 4 0 0", {Start(5, 5), P(25, 5)});
        store("STRECK \"ROOF.PLI\" 1 4 1 0", {Start(5, 15), P(15, 15), P(20, 15, PenUpDepth), P(25, 15)});
        store("STRECK \"ROOF.PLI\" 1 4 2 0", {Start(5, 25), P(25, 25)});
        REQUIRE(RecomputeReliefObjects());
    }
    static std::string order()
    {
        std::string numbers;
        for (const auto& object : ReadObjectLayer().objects) numbers += std::to_string(object.number);
        return numbers;
    }
};

const std::string MiddleAsVectors = "11(5 15) 10(15 15) 11(20 15) 10(25 15)";

}  // namespace

TEST_CASE_FIXTURE(TThreeObjects, "a picked object is deleted, dissolved or left alone")
{
    clickAt(10, 15);
    SUBCASE("deleted, and brought back with its values")
    {
        Script::PressKey(Key::F2);
        run(DeleteObjects);
        CHECK(order() == "13");
        CHECK(pool() == "");
        CheckHeights(relief(), {{10, 15, 0}, {10, 25, 4}});
        RestoreUndoSnapshot(false);
        CheckHeights(relief(), {{10, 15, 3}});
    }
    SUBCASE("deleted, and a retouched relief stays")
    {
        auto retouched = relief();
        retouched.at(40, 140) = 1500;
        REQUIRE(SaveWorkGrid(retouched, ReliefFileName));
        Script::PressKey(Key::F2);
        run(DeleteObjects);
        CHECK(order() == "13");
        CheckHeights(relief(), {{35, 10, 1.5f}});
    }
    SUBCASE("dissolved into its contours")
    {
        Script::PressKey(Key::F1);
        run(DeleteObjects);
        CHECK(order() == "13");
        CHECK(pool() == MiddleAsVectors);
    }
    SUBCASE("left alone")
    {
        Script::PressKeys("\x1B");
        run(DeleteObjects);
        CHECK(order() == "123");
    }
    SUBCASE("copied as vectors")
    {
        run(CopyAsVectors);
        CHECK(order() == "123");
        CHECK(pool() == MiddleAsVectors);
    }
    SUBCASE("copied for a new object, and all of it taken back")
    {
        run(ContoursOfObjects);
        CHECK(pool() != "");
        CHECK(PropertiesOfElements(ReadVectorFile(PoolFile)) == "");
        RestoreUndoSnapshot(false);
        CHECK(pool() == "");
        CHECK(!SelectionActive);
    }
}

TEST_CASE_FIXTURE(TObjectUser, "objects come back as the vectors that they were made of")
{
    store("VERLAU 1 0 4", {Start(5, 5), {KindLine, 15, 5, -1}, P(15, 5), {KindLine, 15, 5, -2}, P(15, 15), P(5, 5)});
    store("ELLIPS 1 5 5 4", {Start(20, 20), P(20, 20)});
    store("LINGRA \"\" 1 5 0 3", {Start(5, 25), {KindLine, 5, 25, 1}, P(5, 25, 1), {KindLine, 15, 25, 3}, {KindLine, 25, 25, 2}, P(25, 25, 2)});
    store("LEITKU 2 0 5 0 1 \"\"", {Start(20, 2), Line(20, 2, 0), P(35, 2), P(20, 8, -10001), Line(20, 8, 1), Line(35, 8, 2)});
    store("SURFA3 2 0 0 0 1 2 4 \".pli\" 1", Rectangle(25, 10, 35, 20) + TVectorArray{P(27, 15, -10001), Line(27, 15, 1), Line(33, 15, 2)});
    std::string plain;
    int command = CopyAsVectors;
    SUBCASE("alone") {}
    SUBCASE("with the plain ones beside them")
    {
        command = ContoursOfObjects;
        plain = " 11(15 22) 10(20 22)";
        REQUIRE(AppendVectorFile(LayerFileName(ReliefObjectLayer), TVectorArray{Start(15, 22), P(20, 22)}));
    }
    Script::Drag(WorldToScreenX(1), WorldToScreenY(1), WorldToScreenX(38), WorldToScreenY(29));
    run(command);
    CHECK(pool() == "11(5 5) 10(15 5) 10(15 15) 10(5 5) 11(20 20) 10(20 20) 11(5 25) 12(5 25 1) 12(15 25 3) 12(25 25 2) "
                    "11(20 2) 10(35 2) 11(20 8) 12(20 8 1) 12(35 8 2) "
                    "11(25 10) 10(35 10) 10(35 20) 10(25 20) 10(25 10) 11(27 15) 10(33 15)" + plain);
}

TEST_CASE_FIXTURE(TThreeObjects, "an object takes other vectors from the pool and keeps its values and its place")
{
    pool({Start(30, 10), P(30, 20), Start(35, 10), P(35, 20)});
    clickAt(10, 15);
    clickAt(30, 15);
    run(ExchangeVectors);
    CHECK(objects() == "11(5 5 -1001) 10(25 5) 11(30 10 -1002) 10(30 20) 11(5 25 -1003) 10(25 25)");
    CHECK(pool() == "11(35 10) 10(35 20)");
    CheckHeights(relief(), {{10, 15, 0}, {30, 15, 3}});
}

TEST_CASE_FIXTURE(TObjectUser, "an object with other contours takes its apex line there")
{
    store("SURFA3 2 0 0 0 1 2 4 \".pli\" 1", Rectangle(2, 2, 12, 12) + TVectorArray{P(5, 7, -10001), Line(5, 7, 1), Line(9, 7, 1)});
    pool(Rectangle(22, 14, 32, 24));
    clickAt(7, 2);
    clickAt(27, 14);
    run(ExchangeVectors);
    CHECK(objects().ends_with("10(25 19 -10001) 12(25 19 1) 12(29 19 1)"));
    CheckHeights(relief(), {{27, 19, 2}, {7, 7, 0}}, 0.1f);
}

TEST_CASE_FIXTURE(TObjectUser, "an object refuses other vectors that its dialog wouldn't open with")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(20, 2)});
    const TVectorArray line{Start(5, 5), P(25, 5)}, point{Start(5, 5), P(5, 5)}, bent{Start(10, 15), P(20, 15), P(20, 20)};
    const struct { std::string line; TVectorArray element; } cases[] = {
        {"POLYRA \"ROOF.PLI\" 0 4 0", line}, {"LINVER \"ROOF.PLI\" \"ROOF.PLI\" 0 4", line}, {"ORNPKT 2 1 4 \"\" 0", point}, {"ELLIPS 1 5 5 4", point},
    };
    for (const auto& c : cases) {
        CAPTURE(c.line);
        REQUIRE(WriteVectorFile(LayerFileName(ReliefObjectLayer), {}));
        store(c.line, c.element);
        const auto before = objects();
        pool(bent);
        clickAt(5, 5);
        clickAt(10, 15);
        acknowledge();
        run(ExchangeVectors);
        CHECK(objects() == before);
        CHECK(pool() == Text(bent));
    }
}

TEST_CASE_FIXTURE(TObjectUser, "an engraving along other lines is as deep as it was")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(2, 0)});
    store("LINGRA \"ROOF.PLI\" 1 5 0 1", {Start(5, 5), Line(5, 5, 1.5f), Line(25, 5, 1.5f)});
    pool({Start(10, 15), P(30, 15)});
    clickAt(15, 5);
    clickAt(20, 15);
    run(ExchangeVectors);
    CheckHeights(relief(), {{20, 15, -1.5f}});
}

TEST_CASE_FIXTURE(TThreeObjects, "a dragged object takes its heights and its points along, and leaves no vectors behind")
{
    store(std::string("SCHRÄG -2 4 0 2 4 4 -2 -4 0 4 r"_t), Rectangle(30, 2, 34, 10));
    clickAt(32, 2);
    Script::Call([] {});
    Script::Drag(WorldToScreenX(32), WorldToScreenY(6), WorldToScreenX(35), WorldToScreenY(21));
    cancel();
    run(MoveObject);
    CHECK(order() == "1234");
    CHECK(pool() == "");
    CHECK(!SelectionActive);
    CheckHeights(relief(), {{32, 6, 0}, {34, 21, 1}, {36, 24, 3}}, 0.1f);
}

TEST_CASE_FIXTURE(TThreeObjects, "the order of the objects changes only when it is accepted")
{
    enum { ToFront = 2, ToEnd, OneUp, OneDown, Reversed, Accepted };
    clickAt(10, 15);
    std::string expected;
    SUBCASE("up, but not beyond the first place")
    {
        for (const int row : {OneUp, OneUp, Accepted}) ChooseEntry(row);
        expected = "213";
    }
    SUBCASE("to the end, and all reversed")
    {
        for (const int row : {ToEnd, OneDown, Reversed, Accepted}) ChooseEntry(row);
        expected = "231";
    }
    SUBCASE("cancelled")
    {
        ChooseEntry(ToFront);
        cancel();
        expected = "123";
    }
    run(OrderObjects);
    CHECK(order() == expected);
}

TEST_CASE_FIXTURE(TThreeObjects, "the browser pages to an object, hands it over, and begins there next time")
{
    for (const auto key : {Key::PageDown, Key::Down, Key::Up}) Script::PressKey(key);
    Script::PressKeys("\r");
    ChooseEntry(4);
    type("5");
    ChooseEntry(7);
    run(BrowseObjects);
    CheckHeights(relief(), {{10, 15, 7}, {10, 5, 2}});

    Script::Click(ScreenMaxX - ObjectListWidth + 4 + 2 * 37 + 18, ReadoutTop + 17 + 48 + ObjectListHeight + 14);       // the third button deletes
    Script::PressKey(Key::F2);
    run(BrowseObjects);
    CHECK(order() == "13");
}

TEST_CASE_FIXTURE(TThreeObjects, "the stepwise pass ends with the relief of the plain one")
{
    const auto atOnce = relief();
    REQUIRE(CreateFilledRelief(TestHeader(), 700));
    cancel();                                 // the menu of views at its end
    RecomputeReliefObjectsStepwise();
    CHECK(Script::Done());
    CHECK(relief().cells == atOnce.cells);
}
