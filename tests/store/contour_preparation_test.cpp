#include "store/contour_preparation.h"

#include <cmath>

#include "services/vector_arrays.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"

static TVectorArray Square(int pointsPerSide, float side)
{
    TVectorArray square{Start(0, 0)};
    const float corners[5][2] = {{0, 0}, {side, 0}, {side, side}, {0, side}, {0, 0}};
    for (int c = 0; c < 4; c++)
        for (int i = 1; i <= pointsPerSide; i++) {
            const float share = float(i) / float(pointsPerSide);
            square.push_back(P(corners[c][0] + (corners[c + 1][0] - corners[c][0]) * share, corners[c][1] + (corners[c + 1][1] - corners[c][1]) * share));
        }
    return square;
}

TEST_CASE("contours come out closed and without needless points")
{
    const struct { TVectorArray contour; const char* text; } cases[] = {
        {Square(400, 100), "11(0 0) 10(100 0) 10(100 100) 10(0 100) 10(0 0)"},
        {{Start(0, 0), P(5, 0), P(5, 5), P(0, 5)}, "11(0 0) 10(5 0) 10(5 5) 10(0 5) 10(0 0)"},
        {{Start(0, 0), P(5, 0), P(5, 5), P(0.003f, 0)}, "11(0 0) 10(5 0) 10(5 5) 10(0 0)"},
        {{Start(0, 0), P(5, 0), P(5, 5)}, ""},
        // A group's shapes and rapid moves begin contours of their own.
        {{Start(0, 0), P(5, 0), P(5, 5), P(0, 0), P(20, 0, PenUpDepth), P(25, 0), P(25, 5), P(20, 0), {KindPenUp, 40, 0}, P(45, 0), P(45, 5), P(40, 0)},
         "11(0 0) 10(5 0) 10(5 5) 10(0 0) 11(20 0) 10(25 0) 10(25 5) 10(20 0) 11(40 0) 10(45 0) 10(45 5) 10(40 0)"},
    };
    for (const auto& c : cases) CHECK(Text(PrepareContours(c.contour, {})) == c.text);
}

TEST_CASE("the tolerance grows with the drawing")
{
    TVectorArray circle{Start(100, 0)};
    for (int i = 1; i <= 3600; i++) circle.push_back(P(float(100 * std::cos(i * Pi / 1800)), float(100 * std::sin(i * Pi / 1800))));
    size_t before = circle.size();
    for (const TContourPreparation& how : {TContourPreparation{0.001f, ScaleNone, 4}, {0.001f, ScaleBy100}, {0.001f, ScaleBy50}, {0.001f, ScaleBy50, 4}}) {
        const auto prepared = PrepareContours(circle, how);
        CHECK(prepared.size() < before);
        CHECK(prepared.size() > 20);
        before = prepared.size();
        for (size_t i = 1; i < prepared.size(); i++)                   // how far lines stray from the circle
            CHECK(100 - PointDistance(MidpointRecord(prepared[i - 1], prepared[i]), {}) < 0.2f);
    }
}

TEST_CASE("open contours are chained to closed ones")
{
    const struct { TVectorArray contours; const char* text; } cases[] = {
        {{Start(0, 0), P(5, 5), P(10, 0), Start(10.01f, 0), P(5, -5), P(0, 0.01f)}, "11(0 0) 10(5 5) 10(10 0) 10(5 -5) 10(0 0.01) 10(0 0)"},
        {{Start(0, 0), P(5, 0), Start(50, 0), P(55, 0)}, "11(0 0) 10(5 0) 10(0 0) 11(50 0) 10(55 0) 10(50 0)"},
        {{Start(9, 9), Start(0, 0), P(5, 0), P(5, 5), P(0, 0), Start(5, 5, -3), P(5, 0, 2)}, "11(0 0) 10(5 0) 10(5 5) 10(0 0) 11(5 5) 10(5 0) 10(5 5)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", c.contours);
        CHECK(JoinContoursToClosed("A.TMP", "B.TMP", 0.1f));
        CHECK(Text(ReadVectorFile("B.TMP")) == c.text);
    }
}

TEST_CASE("lines scattered in any order become the shapes they belong to")
{
    TVectorArray lines;
    const int shapes = 900;
    for (int side = 0; side < 4; side++)
        for (int s = 0; s < shapes; s++) {
            const float x = float(s % 30 * 10), y = float(s / 30 * 10);
            const float corners[5][2] = {{0, 0}, {5, 0}, {5, 5}, {0, 5}, {0, 0}};
            lines.push_back(Start(x + corners[side][0], y + corners[side][1]));
            lines.push_back(P(x + corners[side + 1][0], y + corners[side + 1][1]));
        }
    WriteVectorFile("A.TMP", lines);
    CHECK(JoinContoursToClosed("A.TMP", "B.TMP", 0.01f));
    const auto joined = ReadVectorFile("B.TMP");
    CHECK(joined.size() == shapes * 5);
    CHECK(Text({joined.begin() + 5 * 31, joined.begin() + 5 * 32}) == "11(10 10) 10(15 10) 10(15 15) 10(10 15) 10(10 10)");
}
