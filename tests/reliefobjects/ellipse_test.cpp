#include "reliefobjects/objects.h"

TEST_CASE("an ellipse object is the cap of an ellipsoid")
{
    const TVectorArray centre{Start(20, 15), P(20, 15)};
    SUBCASE("a dome") { CheckHeights(Computed("ELLIPS -5 20 10 4", centre), {{20, 15, 5}, {32, 15, 3}, {20, 21, 3}, {37.5f, 15, Nothing}, {20, 24, Nothing}}); }
    SUBCASE("a bowl") { CheckHeights(Computed("ELLIPS 5 10 10 4", centre), {{20, 15, 0}, {26, 15, 2}, {20, 7, 4}, {29, 15, Nothing}}); }
    SUBCASE("half of it at most") { CheckHeights(Computed("ELLIPS -50 10 10 4", centre), {{20, 15, 10}, {26, 15, 8}}); }
    SUBCASE("also beyond the relief's edge") { CheckHeights(Computed("ELLIPS -5 10 10 4", {Start(-6, 0), P(-6, 0)}), {{0, 0, 3}}); }
}

TEST_CASE("a scaled ellipse covers as much more, and is as high as it was if that fits")
{
    MovedPropertiesProc = MovedPropertyLine;
    const struct { float x, y; std::string line; } cases[] = {{2, 1, "ELLIPS -5 20 10 4"}, {0.1f, 0.1f, "ELLIPS -0.865 0.866 0.866 4"}};
    for (const auto& c : cases) {
        TVectorArray centre{Start(20, 15, ObjectNumberInZ(0, 1)), P(20, 15)};
        TObjectLines lines{{1, "ELLIPS -5 10 10 4"}};
        const TPointTransform scaled{ScalePoints, c.x, c.y, 20, 15};
        MoveElements({&scaled, 1}, centre, lines);
        CHECK(lines.at(1) == c.line);
    }
}

TEST_CASE_FIXTURE(TObjectUser, "height and radii of an ellipse yield to each other")
{
    const auto enter = [](int row, const char* value) {
        ChooseEntry(row);
        type(value);
    };
    std::string line = "ELLIPS 0.1 10 10 4";
    SUBCASE("as they begin") {}
    SUBCASE("a great height widens it")
    {
        enter(2, "12");
        line = "ELLIPS -12 12.001 12.001 4";
    }
    SUBCASE("a small radius lowers it")
    {
        enter(2, "5");
        enter(3, "3");
        enter(5, "4");
        line = "ELLIPS -2.999 4 11 4";
    }
    ChooseEntry(9);
    run(NewEllipse);
    CHECK(ReadObjectProperties(1) == line);
    CHECK(objects() == "11(20 15 -1001) 10(20 15)");
}
