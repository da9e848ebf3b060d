// What a cutter leaves standing because it doesn't get in is marked; the corners that it rounds off aren't.
#include "machining/workshop.h"
#include "store/view_marks.h"

TEST_CASE_FIXTURE(TMachinist, "every place that stays uncut is marked, where it is, and ordinary corners are not")
{
    using TPoints = std::vector<std::pair<double, double>>;
    const auto shape = [](const TPoints& points) {
        TVectorArray records;
        AddContour(records, points);
        return records;
    };
    const auto rooms = [&](double width, double length) {           // two, and a passage between them
        const double low = 30 - width / 2, high = 30 + width / 2, left = 30, right = 30 + length;
        return shape({{15, 20}, {left, 20}, {left, low}, {right, low}, {right, 20}, {70, 20},
                      {70, 40}, {right, 40}, {right, high}, {left, high}, {left, 40}, {15, 40}});
    };
    const auto star = [](int tips, double inner) {
        return Moved(AroundCentre(2 * tips, [=, odd = 0](double) mutable { return odd++ % 2 == 0 ? 20 : inner; }), 0, 40, 30);
    };
    const auto disc = [](double x) { return Moved(AroundCentre(180, [](double) { return 8; }), 0, x, 30); };
    const auto saw = [&](double pitch) {                            // with right-angled room beneath
        TPoints points{{20, 40}, {20, 20}, {60, 20}};
        for (double x = 60; x > 20.1; x -= pitch) points.insert(points.end(), {{x, 40}, {x - pitch / 2, 40 + pitch}});
        return shape(points);
    };
    const struct {
        std::string name;
        TVectorArray drawing;
        int marks;
    } cases[] = {
        {"a rectangle", Rectangle(20, 20, 60, 40), 0},
        {"an even triangle", Moved(AroundCentre(3, [](double) { return 20; }), 0, 40, 30), 0},
        {"a star with five tips", star(5, 8), 0},
        {"thin spikes", star(5, 3), 5},
        {"teeth that it hardly gets into", saw(1.6), 25},
        {"and larger ones", saw(5), 0},
        {"an arm that ends", shape({{15, 15}, {60, 15}, {60, 16.8}, {35, 16.8}, {35, 48}, {15, 48}}), 1},
        {"a passage that is too narrow", rooms(1.8, 8), 1},
        {"just as wide as the cutter, which goes through", rooms(2, 8), 0},
        {"and wide enough", rooms(2.1, 8), 0},
        {"a thin wall with a gap that both sides cut through", rooms(1.8, 0.5), 0},
        {"a web between two islands", Rectangle(10, 10, 70, 50) + disc(30) + disc(47.8), 1},
        {"two strokes, one narrower all along", Rectangle(15, 15, 20, 40) + Rectangle(30, 15, 31.9, 40), 1},
        {"a thread between two places", rooms(0.2, 8), 1},
    };
    milling.MachiningSide = SideRecessed;
    for (const int16_t direction : {ClimbMilling, ConventionalMilling})
        for (const auto& c : cases) {
            CAPTURE(direction);
            CAPTURE(c.name);
            milling.MillingDirection = direction;
            Draw(c.drawing);
            run(701, accepted());
            const auto marks = GetParam(CrossingMarksBlock);
            CHECK(marks.count == c.marks);
            const TBlock block(Paths());
            for (int i = 0; i < std::min<int>(marks.count, c.marks); i++) {
                CHECK((Winding(c.drawing, marks.x[i], marks.y[i]) != 0 || DistanceTo(c.drawing, marks.x[i], marks.y[i]) < 0.01));
                CHECK(block.at(marks.x[i], marks.y[i]) == 0);
            }
        }
}

TEST_CASE_FIXTURE(TMachinist, "parts that touch along an edge are marked, as no cutter gets between them")
{
    const auto disc = [](double x) { return Moved(AroundCentre(180, [](double) { return 8; }), 0, x, 30); };
    const auto left = Rectangle(15, 15, 35, 35);
    const struct {
        std::string name;
        TVectorArray drawing;
        int marks;
    } cases[] = {
        {"a common edge", left + Rectangle(35, 15, 55, 35), 1},
        {"a part of one", left + Rectangle(35, 25, 55, 45), 1},
        {"one of another size beside it", left + Rectangle(35, 15, 55, 25), 1},
        {"a hat on its brim", left + Rectangle(5, 5, 45, 15), 0},
        {"three in a row", left + Rectangle(35, 15, 45, 35) + Rectangle(45, 15, 55, 35), 2},
        {"a common corner, which isn't cut either", left + Rectangle(35, 35, 55, 55), 1},
        {"round ones", disc(25) + disc(41), 1},
        {"drawn twice", left + left, 0},
        {"overlapping on purpose", left + Rectangle(30, 15, 55, 35), 0},
        {"two holes of a part", Rectangle(10, 10, 60, 40) + left + Rectangle(35, 15, 55, 35), 0},
    };
    milling.MachiningSide = SideRaised;
    for (const auto& c : cases) {
        CAPTURE(c.name);
        Draw(c.drawing);
        run(701, accepted());
        CHECK(GetParam(CrossingMarksBlock).count == c.marks);
    }
}
