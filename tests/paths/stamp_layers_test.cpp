#include "paths/stamp_layers.h"

#include "paths/cuts.h"
#include "paths/offset_engine.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "store/view_marks.h"

namespace {

constexpr float Tip = 0.5f, Depth = 2, Flank = 45;
const TStampPassRow Row{.Tool = 1, .Color = 5, .Depth = Depth, .TipRadius = Tip, .FlankAngle = Flank, .CuttingRadius = Tip + Depth, .Strategy = '3'};

float DepthOf(const TVectorRecord& r) { return r.kind == KindPoint ? Depth : +r.z; }

// How far the tool's edge at the surface stays away from the contours. Below 0 it cuts into them.
double SmallestClearance(const TVectorArray& path, const TVectorArray& contours)
{
    double smallest = 1e30;
    for (const auto& cut : CutsOf(path))
        for (const double share : {0.0, 0.3, 0.6, 1.0}) {
            const double depth = std::lerp(DepthOf(cut.from), DepthOf(cut.to), share);
            smallest = std::min(smallest, DistanceTo(contours, std::lerp(double(cut.from.x), double(cut.to.x), share),
                                                     std::lerp(double(cut.from.y), double(cut.to.y), share)) - Tip - depth);
        }
    return smallest;
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "the flank of the tool makes the side: it rises in corners and narrow places, and never cuts into the shape")
{
    const TVectorArray wedge{Start(0, 0), P(60, 0), P(0, 30), P(0, 0)};
    const auto contours = wedge + Moved(Rectangle(0, 0, 30, 3), 0, 80, 0);         // no room for the full depth in the second
    const auto offsets = PrepareOffsets(contours, {.side = OffsetLeft, .limit = 3, .cornerLimit = 0.6283185f}).value();
    const auto path = FlankPath(offsets, Row, 0);
    CHECK(SmallestClearance(path, contours) > -0.002);
    CHECK(DeepestOf(path) <= Depth);
    const auto reached = [&](float x, float y) { return DistanceTo(path, x, y); };
    CHECK(reached(0.5f, 0.5f) < 0.01);                       // the tip comes as near as it can
    CHECK(reached(95, 1.5f) < 0.01);

    auto clipped = Row;
    clipped.Strategy = 'A';
    const auto rising = FlankPath(offsets, clipped, 0);
    CHECK(DeepestOf(rising) == doctest::Approx(Depth - 0.02));
    CHECK(SmallestClearance(rising, contours) > -0.002);
    CHECK(std::ranges::none_of(rising, [](const auto& r) { return r.kind == KindPoint; }));
}

TEST_CASE("moves into sharp corners: up along both flanks and back")
{
    const float r = Tip + Depth;
    const auto contour = Rectangle(0, 0, 20, 20), path = Rectangle(r, r, 20 - r, 20 - r);
    TVectorArray cut;
    REQUIRE(AddCornerMoves(cut, path, false, Row));
    CHECK(Text({cut.begin(), cut.begin() + 4}) == "11(2.5 2.5) 10(17.5 2.5 2) 12(19.5 0.5) 12(17.5 2.5 2)");
    CHECK(Text({cut.end() - 3, cut.end()}) == "10(2.5 2.5 2) 12(0.5 0.5) 12(2.5 2.5 2)");
    cut.clear();
    REQUIRE(AddCornerMoves(cut, path, true, Row));           // round the outside of something there are none
    CHECK(cut.size() == path.size());

    const auto corner = [](double degrees) {
        TVectorArray moves;
        AddCornerMoves(moves, {Start(0, 0), P(10, 0), P(float(10 + 10 * std::cos(degrees * M_PI / 180)), float(10 * std::sin(degrees * M_PI / 180)))},
                       false, Row);
        return moves.size() > 3;
    };
    CHECK_FALSE(corner(35.9));
    CHECK(corner(37));
    cut.clear();
    AddCornerMoves(cut, {Start(0, 0), P(10, 0), P(0, 0.1f)}, false, Row);      // these flanks would meet 400 mm away
    CHECK(+cut[2].x == doctest::Approx(10 + 4 * Depth).epsilon(0.001));
    auto flat = Row;
    flat.FlankAngle = 0;
    CHECK_FALSE(AddCornerMoves(cut, path, false, flat));
    CHECK(ErrorCode == 54);
}

TEST_CASE("contours start where it shows least")
{
    const TVectorArray arrow{Start(0, 0), P(20, 0), P(30, 5), P(20, 10), P(0, 10), P(4, 5), P(0, 0)};
    const struct { bool rightTurns; int start; const char* first; } cases[] = {
        {false, StartAsDrawn, "11(0 0)"}, {false, StartAtSharpestCorner, "11(0 0)"}, {true, StartAtSharpestCorner, "11(4 5)"},
        {false, StartInLongestLine, "11(10 0)"},
    };
    for (const auto& c : cases) {
        auto contours = arrow;
        ChooseContourStarts(contours, c.rightTurns, c.start);
        CHECK(Text({contours[0]}) == c.first);
        CHECK(SamePoint(contours.front(), contours.back()));
        CHECK(Area(contours) == doctest::Approx(Area(arrow)));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "in path layers, single lines that lead nowhere go, and are marked")
{
    REQUIRE(WriteWLayerHeader(1, {}));
    const TVectorArray lone{Start(90, 90), Line(90, 90, 1), P(95, 90)}, joined{Start(5, 5), Line(5, 5, 1), P(9, 5)}, path{Start(0, 0), P(0, 5), P(5, 5)};
    AppendVectorFile(WLayerFileName(1), path + joined + lone);
    RemoveIsolatedLines();
    const auto left = ReadVectorFile(WLayerFileName(1));
    CHECK(Text({left.begin() + PathHeaderLength, left.end()}) == Text(path + joined));
    const auto marks = GetParam(CrossingMarksBlock);
    CHECK(+marks.count == 1);
    CHECK(+marks.x[0] == 90);
}
