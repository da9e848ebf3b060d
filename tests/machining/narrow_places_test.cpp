// Where a cutter just fits, and where it doesn't.
#include "machining/workshop.h"
#include "store/file_contents.h"
#include "store/view_marks.h"
#include "tools/operation_list.h"

TEST_CASE_FIXTURE(TMachinist, "what is as wide as the cutter is cut to its end, and the part beside it stays")
{
    const auto part = Rectangle(10, 10, 70, 50);
    const auto disc = [](double x, double y, double radius) { return Moved(AroundCentre(72, [=](double) { return radius; }), 0, x, y); };
    auto hole = disc(40.267, 25.795, 1);
    for (auto& r : hole) r.x = float(std::round(r.x * 1000) / 1000), r.y = float(std::round(r.y * 1000) / 1000);
    TVectorArray rooms;
    AddContour(rooms, {{15, 20}, {30, 20}, {30, 29}, {38, 29}, {38, 20}, {70, 20}, {70, 40}, {38, 40}, {38, 31}, {30, 31}, {30, 40}, {15, 40}});
    const struct {
        std::string name;
        int side;
        TVectorArray drawing;
        double left, bottom, right, top;      // has to be cut
    } cases[] = {
        {"a slot in a part", SideRaised, part + Rectangle(20, 20, 50, 22), 21, 20.3, 49, 21.7},
        {"a slot wider by a rounding error", SideRaised, part + Rectangle(20, 20.003, 50, 22.004), 21, 20.303, 49, 21.7},
        {"a slot alone", SideRecessed, Rectangle(20, 20, 50, 22), 21, 20.3, 49, 21.7},
        {"a keyway", SideRaised, part + disc(40, 28, 8) + Rectangle(39, 30, 41, 42), 39.3, 35, 40.7, 41},
        {"a round hole from a rounded file", SideRaised, part + hole, 39.9, 25.4, 40.6, 26.1},
        {"a slot that ends a hair beyond the edge", SideRaised, part + Rectangle(30, 30, 32, 50.005), 30.3, 31, 31.7, 49.9},
        {"a wide one that does", SideRaised, part + Rectangle(30, 30, 33.5, 50.04), 30.3, 31, 33.2, 49.9},
        {"between round parts", SideRaised, disc(30, 30, 8) + disc(48, 30, 8), 38.3, 28, 39.7, 32},
        {"between two rooms", SideRecessed, rooms, 30, 29.3, 38, 30.7},
    };
    milling.ClearingMethod = ClearingNone;
    for (const int16_t direction : {ClimbMilling, ConventionalMilling})
        for (const auto& c : cases) {
            CAPTURE(direction);
            CAPTURE(c.name);
            milling.MillingDirection = direction, milling.MachiningSide = int16_t(c.side);
            Draw(c.drawing);
            run(MillSelected, "f1");
            const TBlock block(Paths());
            CHECK(block.where([&](double x, double y) { return x >= c.left && x <= c.right && y >= c.bottom && y <= c.top; }).least == 3);
            const auto stays = [&](double x, double y) {
                int around = 0;
                for (const auto& contour : SplitContours(c.drawing)) around += Winding(contour, x, y) != 0;
                return (around % 2 != 0) == (c.side == SideRaised) && DistanceTo(c.drawing, x, y) > 2 * Hair;
            };
            const bool overlaps = c.name == "a keyway";
            if (!overlaps) CHECK(block.where(stays).most == 0);
            CHECK(GetParam(CrossingMarksBlock).count == 0);
        }
}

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
        {"just as wide as the cutter", rooms(2, 8), 0},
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
            run(MillSelected, "f1");
            const auto marks = GetParam(CrossingMarksBlock);
            CHECK(marks.count == c.marks);
            const TBlock block(Paths());
            for (int i = 0; i < std::min<int>(marks.count, c.marks); i++) {
                CHECK((Winding(c.drawing, marks.x[i], marks.y[i]) != 0 || DistanceTo(c.drawing, marks.x[i], marks.y[i]) < 0.01));
                CHECK(block.at(marks.x[i], marks.y[i]) == 0);
            }
        }
}

TEST_CASE_FIXTURE(TMachinist, "contours without a path are marked, stay in the drawing and don't count as milled")
{
    const auto box = Rectangle(10, 10, 50, 50), narrow = Rectangle(20, 20, 21.5, 40);
    const TVectorArray open{{KindContour, 60, 10}, {KindPoint, 60, 50}, {KindPoint, 70, 50}}, point{{KindContour, 65, 20}, {KindPoint, 65, 20}};
    const TVectorArray centreLines{{KindContour, 30, 5}, {KindPoint, 30, 55}, {KindPoint, 5, 30}, {KindPoint, 55, 30}};
    TVectorArray pieces{{KindContour, 30, 20}, {KindPoint, 40, 20}, {KindPoint, 40, 30}, {KindContour, 40, 30.9f}, {KindPoint, 30, 30.9f}, {KindPoint, 30, 20}};
    const TVectorArray strokes{{KindContour, 30, 30}, {KindPoint, 30.7f, 30}, {KindContour, 30.35f, 29.65f}, {KindPoint, 30.35f, 30.35f}};
    auto group = narrow + Rectangle(25, 20, 28, 40);
    JoinToGroup(group);
    const struct {
        std::string name;
        TVectorArray milled, staying;
        int narrowPlaces = 0;
    } cases[] = {
        {"too narrow", box, narrow, 1},
        {"strokes that cross, with ends so near that they are closed", box, strokes, 2},
        {"open", box, open},
        {"centre lines", box, centreLines},
        {"a place to drill", box, point},
        {"single lines with a gap below 1 mm are an outline", box + pieces, open},
    };
    milling.ClearingMethod = ClearingNone, milling.DeleteOriginals = 'J';
    for (const bool selected : {true, false})
        for (const auto& c : cases) {
            CAPTURE(selected);
            CAPTURE(c.name);
            Draw(c.milled + c.staying, selected);
            run(MillContour, "f1");
            const bool isNarrow = c.narrowPlaces > 0;
            CHECK(GetParam(CrossingMarksBlock).count == std::max(c.narrowPlaces, 1));
            CHECK(Text(Drawing()) == Text(c.staying));
            const auto operation = ReadCamOperation(FindPathOperation(Paths(), 0));
            auto recorded = ReadVectorFile(operation.QueueFile);
            ClearContourStartMarkers(recorded);
            CHECK(Text(recorded) == Text(isNarrow ? c.milled + c.staying : c.milled));
            CHECK((SettingsOf<TPathSettings>(operation).TooNarrow > 0) == isNarrow);
        }
    Draw(box + group);
    run(MillContour, "f1");
    CHECK(Text(Drawing()) == Text(narrow));

    StoreToolRecord(0, {.FEt = 5, .FrS = 1, .FWi = 30, .SnR = 5, .WSt = 1});
    Draw(box + narrow);
    run(BevelledEdges, "#1 f1");              // a bevel
    CHECK(+SettingsOf<TPathSettings>(ReadCamOperation(FindPathOperation(Paths(), 0))).TooNarrow > 0);
}
