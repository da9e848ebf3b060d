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
    const struct {
        std::string name;
        TVectorArray drawing;
        int marks;
    } cases[] = {
        {"a rectangle", Rectangle(20, 20, 60, 40), 0},
        {"an even triangle", Moved(AroundCentre(3, [](double) { return 20; }), 0, 40, 30), 0},
        {"a star with five tips", star(5, 8), 0},
        {"thin spikes", star(5, 3), 5},
        {"an arm that ends", shape({{15, 15}, {60, 15}, {60, 16.8}, {35, 16.8}, {35, 48}, {15, 48}}), 1},
        {"a passage that is too narrow", rooms(1.8, 8), 1},
        {"just as wide as the cutter", rooms(2, 8), 1},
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
            run(701, "f1");
            const auto marks = GetParam(CrossingMarksBlock);
            CHECK(marks.count == c.marks);
            const TBlock block(Paths());
            for (int i = 0; i < std::min<int>(marks.count, c.marks); i++) {
                CHECK((Winding(c.drawing, marks.x[i], marks.y[i]) != 0 || DistanceTo(c.drawing, marks.x[i], marks.y[i]) < 0.01));
                CHECK(block.at(marks.x[i], marks.y[i]) == 0);
            }
        }
}
