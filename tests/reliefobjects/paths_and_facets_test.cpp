#include "reliefobjects/kernels/paths_and_facets.h"

#include "reliefobjects/objects.h"
#include "services/whole_files.h"
#include "store/path_header.h"

namespace {

TToolRecord Tool(float tipRadius, float flankAngle, float ballRadius, float depth)
{
    return {.FEt = depth, .FrS = tipRadius, .FWi = flankAngle, .FrK = ballRadius, .SnR = 3, .WSt = 1};
}

TVectorArray Path(const TToolRecord& tool, const TVectorArray& moves)
{
    TVectorArray path;
    const auto start = StartPathHeader(path, 1, tool, 0);
    path = path + moves;
    FinishPathHeader(path, start);
    return path;
}

TReliefGrid Depths(const TVectorArray& paths)
{
    auto grid = AllocReliefGrid(TestHeader());
    CHECK(CutPathsIntoGrid(grid, paths, TToolRecord()));
    return grid;
}

const TVectorArray Straight{Start(10, 10), P(30, 10)};

}  // namespace

TEST_CASE("a path leaves the shape of its tool, at the tool's depth")
{
    const struct { const char* name; TToolRecord tool; float atAxis, at1, at2; } cases[] = {
        {"end mill", Tool(3, 0, 0, 1), 1, 1, 1},
        {"graver", Tool(0.5f, 45, 0, 1), 1, 0.5f, Nothing},
        {"ball", Tool(0, 0, 3, 2), 2, 1.828f, 1.236f},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CheckHeights(Depths(Path(c.tool, Straight)),
                     {{20, 10, c.atAxis}, {20, 11, c.at1}, {20, 8, c.at2}, {9, 10, c.at1}, {31, 10, c.at1}, {20, 13.5f, Nothing}});
    }
}

TEST_CASE("each path has its own tool, lines their own depths, and a lift cuts nothing")
{
    const TVectorArray ramp{Start(10, 20), Line(10, 20, 0), Line(30, 20, 2), {KindPenUp, 30, 27, -1}, Line(30, 27, 1)};
    CheckHeights(Depths(Path(Tool(3, 0, 0, 1), Straight) + Path(Tool(0, 45, 0, 2), ramp)),
                 {{20, 12, 1}, {20, 20, 1}, {30, 21, 1}, {30, 24, Nothing}, {30, 27, 1}, {20, 15, Nothing}});
}

TEST_CASE_FIXTURE(TObjectUser, "the machined plate becomes the relief, unless a path has no tool")
{
    const auto before = ReadWholeFile(ReliefFileName);
    const auto groove = Path(Tool(3, 0, 0, 1.5f), Straight);
    SUBCASE("the one before it can be brought back")
    {
        REQUIRE(WriteVectorFile("paths.TMP", groove));
        CHECK(ComputeReliefFromVectors("paths.TMP", {.resolution = 5, .draw = false}));
        CheckHeights(relief(), {{20, 10, -1.5f}, {38, 28, 0}});
        CHECK(ReadWholeFile(ReliefUndoFile) == before);
    }
    SUBCASE("lines behind a path's end")
    {
        REQUIRE(WriteVectorFile("paths.TMP", groove + Straight));
        acknowledge();
        CHECK(!ComputeReliefFromVectors("paths.TMP", {}));
        CHECK(ReadWholeFile(ReliefFileName) == before);
    }
}
