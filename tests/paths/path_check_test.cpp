#include "paths/path_check.h"

#include "paths/shapes.h"
#include "store/redraw.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

TEST_CASE("closed contours are told from open ones, and end on their start")
{
    const auto found = ClassifyContours({Start(0, 0), P(9, 0), P(9, 9), P(0, 0.0005f), Start(0, 0), P(9, 0), P(9, 9), P(0, 0.002f),
                                         Start(1, 1), Start(5, 5), Line(5, 5, 1), Line(6, 5, 1), Line(6, 6, 1), Line(5, 5, 1), {KindLayer, 3, 0, 0},
                                             Start(8, 8)});
    CHECK(Text(found.closed) == "11(0 0) 10(9 0) 10(9 9) 10(0 0.001) 10(0 0) 11(5 5) 12(5 5 1) 12(6 5 1) 12(6 6 1) 12(5 5 1)");
    CHECK(Text(found.open) == "11(0 0) 10(9 0) 10(9 9) 10(0 0.002)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the area of closed contours, without their holes")
{
    const auto outer = Rectangle(50, 50, 150, 150), hole = Rectangle(80, 80, 120, 120), circle = AroundCentre(720, [](double) { return 40; });
    const struct { TVectorArray contours; double area; } cases[] = {
        {outer, 10000},
        {outer + Turned(hole), 8400},
        {outer + hole, 8400},                                    // as all that is drawn runs
        {Moved(circle, 0.3, 100, 100), 1600 * M_PI},
        {Moved(Rectangle(0, 0, 50, 100), 0, -25, 50), 5000},     // partly beside the view
    };
    for (const auto& c : cases) CHECK(AreaOfClosedContours(c.contours, 0.1f).value() == doctest::Approx(c.area).epsilon(0.001));

    const auto color = [](float x, float y) { return PixelColorIndex(WorldToScreenX(x), WorldToScreenY(y)); };
    RedrawToExtents("", PlateExtents, ModeDrawing);
    ScanClosedContours(outer + hole, 4);
    CHECK(color(60, 60) == 4);
    CHECK(color(100, 100) != 4);
    RedrawToExtents("", {{KindBoxMin, 60, 60}, {KindBoxMax, 70, 70}}, ModeDrawing);
    const auto panel = [] { return PixelColorIndex(WorkRight, (WorkTop + WorkBottom) / 2); };
    const int before = panel();
    ScanClosedContours(outer + hole, 4);
    CHECK(color(65, 65) == 4);
    CHECK(panel() == before);
}
