#include "reliefobjects/object_dialog.h"
#include "reliefobjects/objects.h"

static TReliefGrid Spiral(const std::string& values)
{
    WriteProfile("THIN.PLI", {Start(0, 1), P(0.5f, 0.999f)});
    return Computed("RSCHNE \"THIN.PLI\" 20 15 " + values, {Start(20, 15), P(20, 15)});
}

TEST_CASE("a spiral winds around its centre and climbs")
{
    constexpr float withinAStep = 0.06f;
    SUBCASE("inwards")
    {
        CheckHeights(Spiral("12 4 4 0 2 0 2 N 0.5 1"), {{32, 15, 1.5f}, {20, 26, 1.75f}, {28, 15, 2.5f}, {20, 27, Nothing}, {20, 15, Nothing}}, withinAStep);
    }
    SUBCASE("clockwise") { CheckHeights(Spiral("12 4 4 0 -2 0 2 N 0 1"), {{20, 4, 1.25f}, {20, 26, Nothing}}, withinAStep); }
    SUBCASE("or stays at its height") { CheckHeights(Spiral("4 12 4 90 2 2 2 N 0 1"), {{15, 15, 3}, {20, 27, 3}}); }
    SUBCASE("with a circle at the outer end, at the inner one, or at both")
    {
        CheckHeights(Spiral("4 12 4 0 2 0 0 J 0 1"), {{8, 15, 1}, {16, 15, Nothing}});
        CheckHeights(Spiral("12 4 4 0 2 0 0 E 0 1"), {{8, 15, Nothing}, {16, 15, 1}});
        CheckHeights(Spiral("12 4 4 0 2 0 0 K 0 1"), {{8, 15, 1}, {16, 15, 1}});
    }
    SUBCASE("downwards") { CheckHeights(Spiral("12 4 4 0 2 2 0 N 0.5 1"), {{32, 15, 3.5f}, {28, 15, 2.5f}}, withinAStep); }
    SUBCASE("but not for ever") { CHECK(Spiral("10000 0 0.1 0 0.1 0 2 N 0 1").empty()); }
}

TEST_CASE_FIXTURE(TObjectUser, "a new spiral stands in the middle of the plate")
{
    ChooseEntry(4);
    ChooseEntry(8);
    CHECK(CreateReliefObject(ObjectSpiral));
    CHECK(ReadObjectProperties(1) == "RSCHNE \"LINE0001.PLI\" 20 15 10 0 1 0 2 0.1 4 J 0 1");
    CHECK(objects() == "11(20 15 -1001) 10(20 15)");
    CheckHeights(relief(), {{20, 15, 5}, {35, 15, 0}}, 0.05f);
}

TEST_CASE_FIXTURE(TObjectUser, "a mirrored spiral winds on clockwise when its radius is changed")
{
    store("RSCHNE \"#Rad001.000\" 20 15 10 0 1 0 -2 0.1 4 N 0 1", {Start(20, 15), P(20, 15)});
    ChooseEntry(3);
    Script::PressKeys("12\r\r\r\r\r");       // through all fields but the last
    Script::PressKey(Key::F1);
    ChooseEntry(8);
    CHECK(OpenReliefObjectDialog(0));
    CHECK(Script::Done());
    CHECK(ReadObjectProperties(1) == "RSCHNE \"#Rad001.000\" 20 15 12 0 1 0 -2 0.1 4 N 0 1");
}
