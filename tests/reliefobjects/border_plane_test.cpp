#include "reliefobjects/objects.h"
#include "services/parameter_store.h"
#include "store/new_relief_settings.h"

TEST_CASE("a border plane is level")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    const auto ring = Rectangle(10, 5, 30, 25) + Rectangle(18, 13, 22, 17);
    SUBCASE("inside its contours") { CheckHeights(Computed("RANDFL \"ROOF.PLI\" 1 0 4 0", ring), {{11, 15, 1}, {20, 15, Nothing}, {9, 15, Nothing}}); }
    SUBCASE("or around them, up to the plate's edges")
    {
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 40, 30}};
        CheckHeights(Computed("RANDFL \".PLI\" 1 1 4 1", ring), {{11, 15, Nothing}, {20, 15, 1}, {0, 0, 1}, {40, 30, 1}});
    }
    SUBCASE("but where its edge profile is higher")
    {
        CheckHeights(Computed("RANDFL \"ROOF.PLI\" 1 1 4 0", ring), {{10, 15, 2}, {11, 15, 1.5f}, {13.5f, 15, 1}, {7, 15, 0.5f}});
    }
}

TEST_CASE_FIXTURE(TObjectUser, "a border plane is made in its dialog")
{
    pool(Rectangle(10, 10, 30, 20));
    ChooseEntry(7);
    run(NewBorderPlane);
    CHECK(ReadObjectProperties(1) == "RANDFL \"LINE0001.PLI\" 1 0 4 0");
    CheckHeights(relief(), {{20, 15, 1}, {9, 15, 0}});
}

TEST_CASE_FIXTURE(TObjectUser, "a height above the limit is either meant, and raises that, or cut with a word")
{
    const struct { const char *typed, *answer, *height; } cases[] = {
        {"15", "Nein", " 10 "}, {"15", "Ja", " 15 "}, {"18", nullptr, " 18 "}, {"60", "OK", " 20 "},       // the relief is no deeper
    };
    PutParam(NewReliefBlock, TNewReliefSettings{.Depth = 20});
    int number = 0;
    for (const auto& c : cases) {
        CAPTURE(number);
        pool(Rectangle(float(1 + 10 * number), 10, float(9 + 10 * number), 20));
        ChooseEntry(2);
        type(c.typed);
        if (c.answer) Script::PressButton(c.answer);
        ChooseEntry(7);
        run(NewBorderPlane);
        CHECK(ReadObjectProperties(++number).find(c.height) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(TObjectUser, "each pass tells of a missing edge profile, and the plane stays")
{
    store("RANDFL \"GONE.PLI\" 2 1 4 0", Rectangle(10, 10, 30, 20));
    for (int pass = 0; pass < 2; pass++) {
        acknowledge();
        run(RecalculateObjects);
        CheckHeights(relief(), {{20, 15, 2}});
    }
}
