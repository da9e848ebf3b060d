#include "edit/path_view_3d.h"

#include "edit/user.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"

TEST_CASE_FIXTURE(TDrawingUser, "paths are seen from the side, deeper ones lower")
{
    Restart();
    Run(PathsIn3D, "[OK]");                                            // nothing there
    Restart("11(10 10 0) 12(50 10 0) 11(10 10 0) 12(50 10 2)");
    CHECK_FALSE(ShowPaths3D(ViewCurrentLayer | ViewFixed | ViewRecorded));
    const auto seen = ReadVectorFile("VekAR2.TMP");
    REQUIRE(seen.size() > 4);
    const auto flat = seen[1], deep = seen.back();
    CHECK(std::abs(deep.x - flat.x) < 0.001);
    CHECK(flat.y - deep.y == doctest::Approx(2 * std::sin(Pi / 3)).epsilon(0.001));
    CHECK(StoredViewValid == ViewOfOthers);
}

TEST_CASE_FIXTURE(TDrawingUser, "nothing is cut on the way to another shape")
{
    std::string seen;
    for (const char* layer : {"11(10 10) 12(50 10 1) 11(10 50) 12(50 50 1)", "11(10 10) 12(50 10 1) 27(10 50) 12(50 50 1)",
                              "11(10 10) 12(50 10 1) 10(10 50 -10000) 12(50 50 1)"}) {
        CAPTURE(std::string(layer));
        Restart(layer);
        ShowPaths3D(ViewCurrentLayer | ViewFixed | ViewRecorded);
        const auto lines = Text(ReadVectorFile("VekAR2.TMP"));
        CHECK(lines == (seen.empty() ? lines : seen));
        seen = lines;
    }
}
