#include "reliefobjects/objects.h"

TEST_CASE("a line gradient blends the height and the width of two profiles")
{
    WriteProfile("A.PLI", {Start(0, 2), P(2, 0)});
    WriteProfile("B.PLI", {Start(0, 4), P(6, 0)});
    CheckHeights(Computed("LINVER \"A.PLI\" \"B.PLI\" 1 4", {Start(10, 15), P(30, 15)}),
                 {{10, 15, 3}, {10, 16, 2}, {30, 12, 3}, {20, 17, 2.5f}, {20, 19.5f, Nothing}, {9.5f, 15, Nothing}, {30.5f, 15, Nothing}});
}

TEST_CASE_FIXTURE(TObjectUser, "a line gradient takes one straight line")
{
    SUBCASE("and gets a profile for each end")
    {
        pool({Start(10, 15), P(30, 15)});
        ChooseEntry(6);
        run(NewLineGradient);
        CHECK(ReadObjectProperties(1) == "LINVER \"LINE0001.PLI\" \"LINE0002.PLI\" 0 4");
    }
    SUBCASE("a longer path goes back to the pool")
    {
        pool({Start(10, 15), P(30, 15), P(30, 20)});
        acknowledge();
        run(NewLineGradient);
        CHECK(pool() == "11(10 15) 10(30 15) 10(30 20)");
    }
}

TEST_CASE_FIXTURE(TObjectUser, "a profile that is reshaped for one object stays as it is for the others")
{
    pool({Start(10, 5), P(30, 5)});
    ChooseEntry(6);
    run(NewLineGradient);
    const float first = HeightAt(relief(), 29, 5);

    pool({Start(10, 20), P(30, 20)});
    const auto reshape = [] {
        ChooseEntry(2);
        type("7");
        Script::PressKey(Key::F1);
        ChooseEntry(6);
    };
    SUBCASE("in a new one")
    {
        reshape();
        run(NewLineGradient);
    }
    SUBCASE("in a stored one")
    {
        ChooseEntry(6);
        run(NewLineGradient);
        clickAt(20, 20);
        reshape();
        run(EditObject);
    }
    CHECK(ReadObjectProperties(2) == "LINVER \"LINE0001.PLI\" \"LINE0003.PLI\" 0 4");
    CHECK(HeightAt(relief(), 29, 5) == first);
    CHECK(HeightAt(relief(), 29, 20) != first);
}
