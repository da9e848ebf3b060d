#include "paths/offset_extraction.h"

#include <doctest/doctest.h>

#include "platform/outlines.h"                // before vectors.h, which has a Line, too
#include "paths/offset_engine.h"
#include "paths/shapes.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "support/main_screen.h"

namespace {

constexpr float Rounding = 0.4363323f;                    // 25 degrees
const double TipOfCorner = 1 / std::cos(Rounding / 2);    // how much farther than the distance a corner may lie

std::optional<TPreparedOffsets> Prepare(const TVectorArray& contours, int side, float limit, float rounding = Rounding, float cornerLimit = 3.1415927f)
{
    return PrepareOffsets(contours, {.side = side, .limit = limit, .roundingAngle = rounding, .cornerLimit = cornerLimit});
}

TVectorArray Offset(const TVectorArray& contours, int side, float distance, float rounding = Rounding)
{
    const auto offsets = Prepare(contours, side, OffsetToleranceOfDistance(distance), rounding);
    return offsets ? OffsetAndJoinContours(*offsets, distance) : TVectorArray{};
}

bool AllClosed(const TVectorArray& records)
{
    const TVectorRecord* start = nullptr;
    for (size_t i = 0; i < records.size(); i++) {
        if (records[i].kind == KindContour) start = &records[i];
        const bool last = i + 1 == records.size() || records[i + 1].kind == KindContour;
        if (last && (!start || records[i].x != start->x || records[i].y != start->y)) return false;
    }
    return true;
}

// The offset as a whole: every place that is at least the distance away from all contours, on their right side.
void CheckOffset(const TVectorArray& contours, int side, float distance)
{
    CAPTURE(side);
    CAPTURE(distance);
    ErrorCode = 0;
    const auto offset = Offset(contours, side, distance);
    REQUIRE((ErrorCode == 0 || ErrorCode == ErrorNoData));
    CHECK(AllClosed(offset));
    double nearest = 1e9, farthest = 0;
    for (size_t i = 1; i < offset.size(); i++) {
        if (offset[i].kind == KindContour) continue;
        for (const double t : {0.0, 0.5, 0.8}) {
            const double along = DistanceTo(contours, std::lerp(double(offset[i - 1].x), offset[i].x, t), std::lerp(double(offset[i - 1].y), offset[i].y, t));
            nearest = std::min(nearest, along);
            farthest = std::max(farthest, along);
        }
    }
    if (!offset.empty()) CHECK(nearest > distance - 0.001);
    CHECK(farthest < distance * TipOfCorner + 0.001);

    double x1 = 1e9, y1 = 1e9, x2 = -1e9, y2 = -1e9;
    for (const auto& r : contours)
        x1 = std::min(x1, double(r.x)), y1 = std::min(y1, double(r.y)), x2 = std::max(x2, double(r.x)), y2 = std::max(y2, double(r.y));
    std::mt19937 random(7);
    std::uniform_real_distribution<double> x(x1 - 1.5 * distance, x2 + 1.5 * distance), y(y1 - 1.5 * distance, y2 + 1.5 * distance);
    const int inside = side == OffsetLeft, outside = inside - 1;          // windings of the two sides
    int wrong = 0;
    for (int i = 0; i < 300; i++) {
        const double atX = x(random), atY = y(random), away = DistanceTo(contours, atX, atY);
        const bool free = Winding(contours, atX, atY) == (side == OffsetLeft ? 1 : 0);
        if (free && away > distance - 0.001 && away < distance * TipOfCorner + 0.001) continue;
        const int expected = free && away > distance ? inside : outside;
        wrong += Winding(offset, atX, atY) != (side == OffsetLeft ? expected : -expected);
    }
    CHECK(wrong == 0);
}

TVectorArray Letter(const TOutlineFont& font, char32_t character)
{
    TVectorArray records;
    std::vector<std::pair<double, double>> points;
    const auto finish = [&] {
        if (!points.empty()) AddContour(records, points);
        points.clear();
    };
    for (const auto& piece : font.Outline(character)) {
        if (piece.kind == TOutlinePiece::Move) finish();
        const auto from = points.empty() ? std::pair(0.0, 0.0) : points.back();
        if (piece.kind == TOutlinePiece::Quadratic)
            for (double t = 0.1; t < 0.95; t += 0.1)
                points.emplace_back(std::lerp(std::lerp(from.first, piece.x1 / 100, t), std::lerp(piece.x1 / 100, piece.x / 100, t), t),
                                    std::lerp(std::lerp(from.second, piece.y1 / 100, t), std::lerp(piece.y1 / 100, piece.y / 100, t), t));
        points.emplace_back(piece.x / 100, piece.y / 100);
    }
    finish();
    return records;
}

}  // namespace

TEST_CASE("offsets hold their distance to every contour, all the way round")
{
    std::mt19937 random(3);
    const auto cells = Cells(9, 1, [&](int, int) { return random() % 100 < 60; });
    TVectorArray islands, sloping, triangles;
    AddContour(sloping, {{10, 0}, {20, -1}, {20, 8}, {10, 10}});
    AddContour(triangles, {{0, 0}, {36, -1}, {14, 18}});
    AddContour(triangles, {{0, 0}, {-11, 31}, {-20, 1}});
    for (int i = 0; i < 9; i++) islands = islands + Moved(Blob(random, 40, 3.2, 0.2), 0, i % 3 * 9, i / 3 * 9);
    const struct { const char* name; TVectorArray contours; std::vector<float> distances; } cases[] = {
        {"star", Star(random, 25, 3, 20), {0.2f, 1, 5}},
        {"needles", Star(random, 12, 1, 20), {0.1f, 2.5f}},
        {"blob", Blob(random, 300, 10, 1.2), {0.5f, 9}},
        {"spiral", Spiral(4, 3, 1.5), {0.2f, 0.74f, 0.75f, 0.8f}},
        {"cells", cells, {0.1f, 0.5f, 0.6f}},
        {"turned cells", Moved(cells, 0.3, 400, 300), {0.25f, 0.5f}},
        {"islands", islands, {0.3f, 1, 3}},
        {"nested", Rectangle(0, 0, 30, 30) + Turned(Rectangle(4, 4, 26, 26)) + Rectangle(7, 7, 20, 23), {0.5f, 1.5f, 1.9f, 2, 3}},
        {"side by side", Rectangle(0, 0, 10, 10) + Rectangle(10, 0, 20, 10), {1, 4}},
        {"side by side, with a corner between them", Rectangle(0, 0, 10, 10) + sloping, {1, 3}},
        {"side by side but for a rounding", Rectangle(15, 0, 19.800001f, 30) + Rectangle(19.799999f, 0, 32, 20), {0.1f, 2}},
        {"with a corner in common", triangles, {0.5f, 2}},
        {"touching hole", Rectangle(0, 0, 10, 10) + Turned(Rectangle(0, 0, 4, 4)), {1}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        for (const float distance : c.distances) {
            CheckOffset(c.contours, OffsetLeft, distance);
            CheckOffset(c.contours, OffsetRight, distance);
        }
    }
}

TEST_CASE("letters are offset inside and outside")
{
    const auto fonts = InstalledFonts();
    const auto found = std::ranges::find_if(fonts, [](const auto& f) { return f.file.ends_with(".ttf"); });
    REQUIRE(found != fonts.end());
    const TOutlineFont font(found->file, found->face);
    for (const char32_t character : U"AB8&s") {
        const auto letter = Letter(font, character);
        if (letter.empty()) continue;
        CAPTURE(char(character));
        const int inside = Area(letter) > 0 ? OffsetLeft : OffsetRight;      // fonts of two kinds run in two directions
        const auto contours = inside == OffsetLeft ? letter : Turned(letter);
        for (const float distance : {0.1f, 0.5f, 1.5f}) {
            CheckOffset(contours, OffsetLeft, distance);
            CheckOffset(contours, OffsetRight, distance);
        }
    }
}

TEST_CASE("areas of offsets are exact, corners as the rounding angle wants them")
{
    const double degree = M_PI / 180;
    // What facets of a corner cover, all outside the arc: two half ones at the ends and whole ones between.
    const auto corner = [&](double turn, int facets) { return 2 * std::tan(turn * degree / facets / 4) + (facets - 1) * std::tan(turn * degree / facets / 2); };
    const auto square = Rectangle(0, 0, 10, 10);
    const struct { TVectorArray contours; int side; float distance, rounding; double area; size_t records; } cases[] = {
        {square, OffsetLeft, 1, 25, 64, 5},
        {square, OffsetLeft, 4.99f, 25, 0.0004, 5},
        {square, OffsetRight, 2, 91, 196, 5},
        {square, OffsetRight, 2, 90, 180 + 16 * corner(90, 2), 13},
        {square, OffsetRight, 2, 30, 180 + 16 * corner(90, 4), 21},
        {square + square, OffsetRight, 2, 91, 196, 5},                                      // drawn twice
        {square + Rectangle(10, 0, 20, 10), OffsetRight, 1, 91, 22 * 12, 5},
        {square + Turned(Rectangle(3, 3, 7, 7)), OffsetLeft, 1, 91, 64 - 36, 10},
        {AroundCentre(3, [](double) { return 10; }), OffsetRight, 1, 121, 3 * std::sqrt(3) * 36, 4},
    };
    for (const auto& c : cases) {
        CAPTURE(c.area);
        const auto offset = Offset(c.contours, c.side, c.distance, float(c.rounding * degree));
        CHECK(Area(offset) == doctest::Approx(c.area).epsilon(1e-5));
        CHECK(offset.size() == c.records);
    }
}

TEST_CASE("one preparation serves all distances up to its limit, and a narrow place ends at its middle")
{
    const auto inside = Prepare(Rectangle(0, 0, 20, 10), OffsetLeft, 6).value();
    for (const float distance : {0.5f, 4.0f, 2.0f})
        CHECK(Area(OffsetAndJoinContours(inside, distance)) == doctest::Approx((20 - 2 * distance) * (10 - 2 * distance)));
    CHECK(OffsetAndJoinContours(inside, 5).empty());
    CHECK(ErrorCode == ErrorNoData);
    CHECK(OffsetAndJoinContours(inside, 6.1f).empty());
    CHECK(ErrorCode == ErrorNoPath);
    CHECK_FALSE(OffsetAndJoinContours(Prepare(Rectangle(0, 0, 20, 10), OffsetRight, 6).value(), 6).empty());       // the limit itself
}

TEST_CASE("bad contours are refused with the code of their fault")
{
    const auto square = Rectangle(0, 0, 10, 10);
    auto open = square;
    open.back() = {KindPoint, 0, 5};
    TVectorArray eight;
    AddContour(eight, {{0, 0}, {10, 10}, {10, 0}, {0, 10}});
    const struct { TVectorArray contours; int code; } cases[] = {
        {{square.begin(), square.begin() + 3}, ErrorNoData},
        {open, ErrorContourFault},
        {square + Turned(Rectangle(5, 5, 12, 12)), ErrorContoursCross},
        {eight, ErrorContoursCross},
        {Rectangle(0, 0, 0.002, 0.002), ErrorNoData},                       // nothing to go round
        {Rectangle(0, 0, 30, 30) + Rectangle(1.5, 1.5, 20, 20), ErrorPathOpen},     // both outer: one's path ends at the other's back
    };
    for (const auto& c : cases) {
        CAPTURE(c.code);
        ErrorCode = 0;
        CHECK(Offset(c.contours, OffsetRight, 1).empty());
        CHECK(ErrorCode == c.code);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "Esc stops an offset, also behind contours that barely touch")
{
    auto contours = Rectangle(0, 0, 10, 10) + Rectangle(9.9997, 0, 20, 10);
    const auto circle = AroundCentre(500, [](double) { return 10; });
    for (int i = 1; i < 400; i++) Append(contours, Moved(circle, 0, 0, 30 * i));
    PushKey(27);
    Script::PressButton("Ja");
    CHECK_FALSE(Prepare(contours, OffsetRight, 2));
    CHECK(ErrorCode == ErrorAborted);
}

TEST_CASE("contours that overlap in one direction have the offset of their union")
{
    const auto both = Rectangle(0, 0, 10, 10) + Rectangle(5, 5, 15, 15);
    CHECK(Area(Offset(both, OffsetRight, 1)) == doctest::Approx(175 + 60 + 6 * M_PI / 4 - 2).epsilon(0.001));
    CHECK(Area(Offset(Turned(both), OffsetLeft, 1)) == doctest::Approx(-(175 + 60 + 6 * M_PI / 4 - 2)).epsilon(0.001));
}

TEST_CASE("a contour that steps back by a hair has an offset like any other")
{
    auto circle = AroundCentre(130, [](double) { return 3.24; });
    const auto opposite = circle.begin() + 65;
    CHECK(+opposite->x == doctest::Approx(-3.24));
    circle.insert(opposite, {KindPoint, -3.2399979f, -0.0013197f});
    CheckOffset(circle, OffsetLeft, 0.5f);
    CHECK(Area(Offset(circle, OffsetLeft, 0.5f)) == doctest::Approx(M_PI * 2.74 * 2.74).epsilon(0.01));
}

TEST_CASE("a corner that points straight away from an edge is rounded like any other")
{
    TVectorArray triangle;
    AddContour(triangle, {{49, 50}, {51, 50}, {50, 51}});
    CHECK(Area(Offset(triangle, OffsetRight, 4)) == doctest::Approx(1 + 4 * (2 + 2 * M_SQRT2) + 16 * M_PI).epsilon(0.01));
}

TEST_CASE("limit lines run as deep as there is room, into the corners that are sharp enough")
{
    std::mt19937 random(5);
    const auto contours = Star(random, 15, 5, 20) + Moved(Star(random, 9, 8, 12), 0, 50, 0);
    const auto lines = OffsetLevels(Prepare(contours, OffsetLeft, 4, Rounding, 0.6f).value(), 3);
    CHECK(std::ranges::count(lines, KindContour, &TVectorRecord::kind) == 2);
    int corners = 0;
    double worst = 0;
    for (const auto& r : lines) {
        const double away = DistanceTo(contours, r.x, r.y);
        worst = std::max(worst, r.z < 1 ? std::abs(away - 3 * r.z) : std::max(3 - away, away - 3 * TipOfCorner));
        corners += r.z == 0;
    }
    CHECK(worst < 0.001);
    CHECK(corners > 5);

    const auto limits = OffsetLimits(Prepare(contours + Moved(Blob(random, 60, 7, 0.3), 0, 0, 50), OffsetLeft, 4).value());
    CHECK(std::ranges::none_of(limits, [](const auto& r) { return r.z < 0.01f; }));      // gentle corners aren't worth it
}

TEST_CASE("the smaller cutter gets what the larger one left in the corners")
{
    const auto rest = OffsetCornerPieces(Prepare(Rectangle(0, 0, 20, 20), OffsetLeft, 4).value(), 3, 1);
    CHECK(std::ranges::count(rest, KindContour, &TVectorRecord::kind) == 4);
    CHECK(AllClosed(rest));
    CHECK(Area(rest) == doctest::Approx(4 * 2).epsilon(0.001));
}

TEST_CASE("a slot as wide as the larger cutter is left to the smaller one, wherever it lies")
{
    std::mt19937 random(3);
    std::uniform_real_distribution<float> place(0, 80);
    for (int i = 0; i < 50; i++) {
        const double x = i == 0 ? 31.9 : place(random), y = i == 0 ? 30 : place(random);
        CAPTURE(x);
        CAPTURE(y);
        TVectorArray slot;
        AddContour(slot, {{x, y}, {x + 2, y}, {x + 2, y + 20}, {x + 8, y + 20}, {x + 8, y + 28}, {x - 8, y + 28}, {x - 8, y + 20}, {x, y + 20}});
        CHECK(Area(OffsetCornerPieces(Prepare(slot, OffsetLeft, 2).value(), 1, 0.5f)) == doctest::Approx(20).epsilon(0.1));
    }
}
